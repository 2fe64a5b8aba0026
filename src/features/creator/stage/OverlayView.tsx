/*
 * Draws one overlay as a button that can be dragged, or moved, edited, selected and deleted by
 * key, and the bin shown during a drag. Pointer events go to a gesture object, keys straight to
 * the actions; neither changes the overlay here, so a new position comes back through the props.
 */
import { type KeyboardEvent, useState } from 'react';
import {
  overlayPlacement,
  storyTextLook,
} from '#features/ephemeral/presentation/storyText.records.ts';
import { cx } from '#ui/cx.ts';
import { DeleteIcon } from '#ui/icons.ts';
import {
  type BinState,
  createOverlayGesture,
  type OverlayActions,
} from './overlayGesture.controller.ts';
import { type EditorOverlay, placeOverlay } from './overlays.records.ts';

interface OverlayViewProps {
  overlay: EditorOverlay;
  selected: boolean;
  actions: OverlayActions;
}

/**
 * Offsets for one key press, with y growing downwards: ArrowDown at y 0.5 asks placeOverlay for
 * 0.53.
 */
const arrowSteps: Record<string, [x: number, y: number]> = {
  ArrowLeft: [-0.03, 0],
  ArrowRight: [0.03, 0],
  ArrowUp: [0, -0.03],
  ArrowDown: [0, 0.03],
};

/** A text or sticker on the stage, drawn as it will be published. */
export function OverlayView({ overlay, selected, actions }: OverlayViewProps) {
  // Built once, with the actions of the first render, so those must keep working for as long as
  // the overlay is mounted.
  const [gesture] = useState(() => createOverlayGesture(actions));
  const { id, x, y } = overlay;

  function onKeyDown(event: KeyboardEvent): void {
    const step = arrowSteps[event.key];
    if (step) actions.updateOverlay(id, placeOverlay(overlay, x + step[0], y + step[1]));
    else if (event.key === 'Delete' || event.key === 'Backspace') actions.deleteOverlay(id);
    else if (event.key === 'Enter' && overlay.type === 'text') actions.requestEditText(id);
    else if (event.key === ' ') actions.select(id);
    else return;
    // Only handled keys get here, so arrows do not scroll the page while Tab still moves the
    // focus.
    event.preventDefault();
  }

  return (
    <button
      type="button"
      aria-pressed={selected}
      className="ql-ephemeral-overlay"
      style={overlayPlacement(overlay)}
      onKeyDown={onKeyDown}
      onPointerDown={(event) => {
        if (event.button !== 0) return;
        // The stage clears the selection on a press that reaches it.
        event.stopPropagation();
        // Moves and the release keep coming to this button after the pointer has left it.
        event.currentTarget.setPointerCapture(event.pointerId);
        // The stage is measured at each press, so a resize between two drags is taken into
        // account.
        const stage = event.currentTarget.closest('[data-story-stage]') ?? document.body;
        gesture.down(event, overlay, stage.getBoundingClientRect());
      }}
      onPointerMove={gesture.move}
      onPointerUp={gesture.up}
      onPointerCancel={gesture.cancel}
    >
      {overlay.type === 'sticker' ? (
        <span className="ql-ephemeral-sticker block p-3">{overlay.content}</span>
      ) : (
        <p {...storyTextLook(overlay)}>{overlay.content}</p>
      )}
    </button>
  );
}

export function OverlayTrashZone({ bin }: { bin: BinState }) {
  const active = bin === 'active';
  return (
    <div aria-hidden={bin === 'hidden'} data-active={active} className="ql-creator-bin">
      <span
        className={cx(
          'grid size-11 place-items-center rounded-full transition',
          active ? '-rotate-8 bg-danger-fill' : 'bg-white/15',
        )}
      >
        <DeleteIcon />
      </span>
      <p>
        <span className="block font-semibold">
          {active ? 'Rilascia per eliminare' : 'Trascina qui per eliminare'}
        </span>
        <span className="block text-xs opacity-80">
          {active ? 'Elemento pronto per essere rimosso' : 'Sposta il testo sopra il cestino'}
        </span>
      </p>
    </div>
  );
}
