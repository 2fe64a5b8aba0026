/*
 * Draws the selected crop of a photo on a canvas and changes it by dragging or with three sliders.
 * The selection belongs to the parent: both inputs report a new one through onChange, and the
 * canvas is redrawn once it comes back as a prop. A drag lives in a ref from the press until
 * pointer capture is lost.
 */
import { type PointerEvent, useLayoutEffect, useRef } from 'react';
import { type DecodedPhoto, drawCroppedImage } from './photo.adapter.ts';
import { type CropSelection, dragCrop } from './photo.records.ts';

interface CropStageProps {
  /** Null until it is decoded. */
  photo: DecodedPhoto | null;
  hasFailed: boolean;
  selection: CropSelection;
  disabled: boolean;
  onChange(selection: CropSelection): void;
}

/**
 * The drawing resolution, with the same 4:3 ratio as the box (800 / 600); CSS scales the canvas to
 * the displayed size.
 */
const size = { width: 800, height: 600 };
/**
 * Each name is also a key of CropSelection, through which the slider reads and writes its value.
 */
const sliders = [
  { name: 'zoom', label: 'Zoom', min: 1, max: 3 },
  { name: 'x', label: 'Orizzontale', min: 0, max: 1 },
  { name: 'y', label: 'Verticale', min: 0, max: 1 },
] as const;

/** What will be published of a photo, moved by dragging or by sliders. */
export function CropStage({ photo, hasFailed, selection, disabled, onChange }: CropStageProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const drag = useRef<{ pointer: number; x: number; y: number; start: CropSelection }>(null);

  // Drawing before the browser paints keeps the canvas from showing blank in the frame where it
  // stops being hidden.
  useLayoutEffect(() => {
    const context = canvas.current?.getContext('2d', { alpha: false });
    if (photo && context) drawCroppedImage(context, photo, selection, size.width, size.height);
  }, [photo, selection]);

  function press({ currentTarget, pointerId, clientX, clientY }: PointerEvent): void {
    if (disabled) return;
    // Capture keeps the moves coming when the pointer leaves the box. Losing it, on release or
    // cancel, ends the drag.
    currentTarget.setPointerCapture(pointerId);
    drag.current = { pointer: pointerId, x: clientX, y: clientY, start: selection };
  }

  function move({ currentTarget, pointerId, clientX, clientY }: PointerEvent): void {
    const from = drag.current;
    // Without a press the ref is null and no pointer id matches, so plain hovering does nothing; a
    // second finger is ignored too.
    if (!photo || disabled || from?.pointer !== pointerId) return;
    // Measured from the press, not from the previous event: pressed at x 100 and now at 130 gives
    // 30, applied to the selection held at the press. Small errors therefore don't add up.
    const moved = { x: clientX - from.x, y: clientY - from.y };
    // Pointer distances are in CSS pixels, so the displayed width is passed rather than the canvas
    // width of 800.
    onChange(dragCrop(photo, from.start, moved, currentTarget.clientWidth));
  }

  return (
    <>
      <div
        role="img"
        aria-label="Anteprima della foto che verrà pubblicata"
        // Whole on a phone held sideways too, with room beside it to scroll to the sliders.
        className="mx-auto grid aspect-4/3 max-w-[calc((100dvh-13rem)*4/3)] cursor-grab touch-none place-items-center overflow-hidden rounded-md bg-sunken select-none active:cursor-grabbing"
        onPointerDown={press}
        onPointerMove={move}
        onLostPointerCapture={() => (drag.current = null)}
      >
        <canvas ref={canvas} {...size} hidden={!photo} className="size-full" />
        {!photo && !hasFailed && <output className="text-muted">Preparazione foto…</output>}
      </div>
      <div className="mt-2">
        {sliders.map(({ name, label, min, max }) => (
          <label key={name} className="flex items-center gap-3">
            <span className="w-20 shrink-0 text-xs font-semibold text-muted">{label}</span>
            <input
              type="range"
              {...{ min, max, disabled }}
              step={0.01}
              value={selection[name]}
              className="h-11 min-w-0 grow accent-accent"
              onChange={({ target }) => onChange({ ...selection, [name]: target.valueAsNumber })}
            />
          </label>
        ))}
      </div>
    </>
  );
}
