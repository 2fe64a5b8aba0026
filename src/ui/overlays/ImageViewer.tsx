/*
 * Shows one picture of a list at a time inside an overlay panel. `ImageViewerDialog` cleans the
 * input and decides whether there is anything to open, and `Viewer` keeps the current position.
 * Gestures, arrow keys and the two step buttons all change that position through `show`.
 */
import { Dialog } from 'radix-ui';
import { type KeyboardEvent, useEffect, useState } from 'react';
import { CloseIcon } from '#ui/icons.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { OverlayPanel } from './OverlayPanel.tsx';
import { useImageZoom, within } from './useImageZoom.ts';

interface ImageViewerDialogProps {
  images?: readonly string[];
  /** One image, where there is no list. */
  imageUrl?: string | null;
  initialIndex?: number;
  open?: boolean;
  onOpenChange?(open: boolean): void;
}

/**
 * `single` counts only when the list is empty; a list of nothing but blank entries does not fall
 * back to it. The result is then empty, and the panel stays closed.
 */
function shownImages(images: readonly unknown[], single: unknown): string[] {
  const given = images.length > 0 ? images : [single];
  return given.filter((url): url is string => typeof url === 'string' && url.trim() !== '');
}

/** Pictures over the whole window: swipe, arrows, pinch, double tap, wheel; a pull downwards closes. */
export function ImageViewerDialog(props: ImageViewerDialogProps) {
  const { images = [], imageUrl, initialIndex = 0, open = false, onOpenChange } = props;
  const urls = shownImages(images, imageUrl);
  // 2.5, NaN and -3 all become 0. A number past the end is kept here and brought back by `Viewer`.
  // As `start` is also the key, a new one mounts a new `Viewer` at that picture.
  const start = Number.isInteger(initialIndex) ? Math.max(0, initialIndex) : 0;
  return (
    <OverlayPanel
      open={open && urls.length > 0}
      onClose={() => onOpenChange?.(false)}
      className="ql-viewer dark inset-0 touch-none text-text"
    >
      <Viewer key={start} urls={urls} start={start} onClose={() => onOpenChange?.(false)} />
    </OverlayPanel>
  );
}

interface ViewerProps {
  urls: readonly string[];
  start: number;
  onClose(): void;
}

function Viewer({ urls, start, onClose }: ViewerProps) {
  const [wanted, setWanted] = useState(start);
  // With `wanted` at 4 and the list cut to three pictures, the index becomes 2 and `wanted`
  // follows.
  const index = Math.min(wanted, urls.length - 1);
  // Pictures that come back later must not move the one on screen.
  if (index !== wanted) setWanted(index);
  const source = urls[index] ?? '';
  // The larger direction wins: 130 down and 40 across closes, -100 across and 20 down shows the
  // next picture. 100 down and 90 across does nothing.
  const { gestures, style } = useImageZoom(source, (across, down) => {
    if (down > 120 && down > Math.abs(across)) onClose();
    else if (Math.abs(across) > 80 && Math.abs(across) > Math.abs(down)) {
      show(index + (across < 0 ? 1 : -1));
    }
  });

  // Loads the neighbours ahead, so that a step finds its picture already fetched. Past either end
  // the entry is undefined and skipped.
  useEffect(() => {
    for (const url of [urls[index - 1], urls[index + 1]]) if (url) new Image().src = url;
  }, [urls, index]);

  // A swipe or an arrow key can ask for one step beyond either end, so the bounds are applied here
  // and not by each caller.
  function show(next: number): void {
    setWanted(within(next, 0, urls.length - 1));
  }

  function onKeyDown(event: KeyboardEvent): void {
    // Other keys give undefined and pass on untouched to whatever listens further up.
    const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
    if (!step) return;
    event.preventDefault();
    event.stopPropagation();
    show(index + step);
  }

  const several = urls.length > 1;
  return (
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions
    <div
      // Else a click gives the focus to the dialog around it, from where no key comes here.
      tabIndex={-1}
      className="relative flex size-full items-center justify-center outline-none"
      {...gestures}
      onKeyDown={onKeyDown}
    >
      <Dialog.Title className="sr-only">Visualizzazione immagini</Dialog.Title>
      <img
        src={source}
        alt={several ? `Immagine ${index + 1} di ${urls.length}` : 'Immagine del post'}
        draggable={false}
        className="ql-viewer-image"
        style={style}
      />
      <div className="ql-viewer-close absolute">
        <IconButton icon={CloseIcon} label="Chiudi immagini" variant="glass" onClick={onClose} />
      </div>
      {several && (
        <>
          <p aria-live="polite" aria-atomic className="ql-viewer-count absolute">
            {index + 1} / {urls.length}
          </p>
          <nav aria-label="Navigazione accessibile delle immagini">
            <button
              type="button"
              aria-label="Immagine precedente"
              disabled={index === 0}
              className="ql-viewer-step"
              onClick={() => show(index - 1)}
            >
              Foto precedente
            </button>
            <button
              type="button"
              aria-label="Immagine successiva"
              disabled={index === urls.length - 1}
              className="ql-viewer-step"
              onClick={() => show(index + 1)}
            >
              Foto successiva
            </button>
          </nav>
        </>
      )}
    </div>
  );
}
