/*
 * Shows one chat image on the whole screen, with zoom gestures, a bar of two buttons and an
 * information panel. One state, shown, decides what lies over the picture: nothing, the bar, or
 * the bar with the panel. A click on the picture or the space bar switches between nothing and the
 * bar, and the info button between the bar and the panel. Closing and load errors are left to the
 * caller through its callbacks.
 */
import { Dialog } from 'radix-ui';
import { type KeyboardEvent, useState } from 'react';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { CloseIcon, InfoIcon } from '#ui/icons.ts';
import { OverlayPanel } from '#ui/overlays/OverlayPanel.tsx';
import { useImageZoom } from '#ui/overlays/useImageZoom.ts';
import { protectedImageAttributes } from '#ui/surfaces/protectedImageAttributes.ts';
import { describeSharedImage } from './sharedImage.records.ts';

interface ViewerProps {
  src: string;
  onClose(): void;
  onError(): void;
}

export function ChatImageViewer({ src, onClose, onError }: ViewerProps) {
  // One value instead of two flags, so the panel can never be open while the bar is hidden.
  const [shown, setShown] = useState<'nothing' | 'controls' | 'info'>('controls');
  // Empty until the picture has loaded, then natural width and height. Spread into
  // describeSharedImage, the empty list passes no dimensions at all, not zeros.
  const [size, setSize] = useState<number[]>([]);
  // Not by its address, which is renewed while somebody looks.
  const { gestures, style } = useImageZoom('');
  // From info this leads to nothing, so one press clears bar and panel together; the next brings
  // back only the bar.
  const toggleControls = () => setShown(shown === 'nothing' ? 'controls' : 'nothing');

  function onKeyDown(event: KeyboardEvent): void {
    if (event.key !== ' ') return;
    // The key may come from a focused button of the bar, which Space would press as well. Key down
    // and key up are both stopped, since browsers press a button on release; Enter still works
    // there.
    event.preventDefault();
    toggleControls();
  }

  return (
    <OverlayPanel
      onClose={onClose}
      onKeyDown={onKeyDown}
      onKeyUp={(event) => event.key === ' ' && event.preventDefault()}
      className="ql-viewer ql-chat-viewer dark inset-0 bg-black text-text"
    >
      <Dialog.Title className="sr-only">Immagine a schermo intero</Dialog.Title>
      <div
        {...gestures}
        role="presentation"
        className="size-full touch-none overflow-hidden"
        onClick={toggleControls}
      >
        <img
          {...protectedImageAttributes}
          src={src.split('#')[0]}
          alt="Anteprima"
          draggable={false}
          className="size-full object-contain"
          style={{ ...protectedImageAttributes.style, ...style }}
          onLoad={({ currentTarget: image }) => setSize([image.naturalWidth, image.naturalHeight])}
          onError={onError}
        />
      </div>
      <div data-hidden={shown === 'nothing'} className="ql-chat-viewer-bar">
        <IconButton
          icon={InfoIcon}
          label="Informazioni immagine"
          variant="glass"
          aria-expanded={shown === 'info'}
          onClick={() => setShown(shown === 'info' ? 'controls' : 'info')}
        />
        <IconButton icon={CloseIcon} label="Chiudi immagine" variant="glass" onClick={onClose} />
      </div>
      {shown === 'info' && (
        <section className="absolute inset-x-3 bottom-8 mx-auto max-w-sm rounded-lg bg-raised p-4">
          <h3 className="mb-2 font-semibold">Informazioni immagine</h3>
          <dl>
            {Object.entries(describeSharedImage(src, ...size)).map(([name, value]) => (
              <div key={name} className="flex justify-between gap-4 py-1">
                <dt className="text-muted">{name}</dt>
                <dd>{value}</dd>
              </div>
            ))}
          </dl>
        </section>
      )}
    </OverlayPanel>
  );
}
