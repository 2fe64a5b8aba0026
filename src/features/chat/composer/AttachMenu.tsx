/*
 * Shows the composer's plus button and, while something can be attached, the menu behind it. The
 * media entries share one hidden file input: the chosen entry sets the input's filter and camera
 * hint and clicks it, and the file comes back through the change event to onFile. The post and job
 * entries go straight to their callbacks. The input stands outside the switch between plain button
 * and menu, so it stays mounted when the menu goes.
 */
import { useRef } from 'react';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { AddIcon, CameraIcon, ImageIcon, JobsIcon, MusicIcon, NewsIcon } from '#ui/icons.ts';
import { Menu, MenuItem } from '#ui/overlays/Menu.tsx';

export interface Attachables {
  mediaAllowed: boolean;
  onPickPost?: (() => void) | undefined;
  onPickJob?: (() => void) | undefined;
}

interface AttachMenuProps extends Attachables {
  disabled: boolean;
  busy: boolean;
  onFile(file: File): void;
}

const choosers = [
  { label: 'Scatta foto', icon: CameraIcon, accept: 'image/*', capture: 'environment' },
  { label: 'Scegli immagine', icon: ImageIcon, accept: 'image/*,.heic,.heif' },
  { label: 'File audio', icon: MusicIcon, accept: 'audio/*,.m4a,.mp3,.wav,.ogg,.opus,.caf,.amr' },
];

export function AttachMenu(props: AttachMenuProps) {
  const { mediaAllowed, onPickPost, onPickJob, busy, onFile } = props;
  const input = useRef<HTMLInputElement>(null);
  // With media off and neither callback given the menu would have no entries, so the plain button
  // is shown disabled instead.
  const isOff = props.disabled || busy || !(mediaAllowed || onPickPost || onPickJob);

  function openChooser({ accept, capture }: (typeof choosers)[number]): void {
    const chooser = input.current!;
    chooser.accept = accept;
    // The shared input keeps the attribute of the last choice: without the removal, Scegli
    // immagine after Scatta foto could still ask for the camera.
    if (capture) chooser.setAttribute('capture', capture);
    else chooser.removeAttribute('capture');
    chooser.click();
  }

  const button = (
    <IconButton
      icon={AddIcon}
      label="Aggiungi allegato"
      variant="soft"
      busy={busy}
      disabled={isOff}
    />
  );
  return (
    <>
      {isOff ? (
        button
      ) : (
        <Menu trigger={button} side="top" align="start" modal={false}>
          {(mediaAllowed ? choosers : []).map((chooser) => (
            <MenuItem key={chooser.label} icon={chooser.icon} onSelect={() => openChooser(chooser)}>
              {chooser.label}
            </MenuItem>
          ))}
          {onPickPost && (
            <MenuItem icon={NewsIcon} onSelect={onPickPost}>
              Condividi un post
            </MenuItem>
          )}
          {onPickJob && (
            <MenuItem icon={JobsIcon} onSelect={onPickJob}>
              Annuncio
            </MenuItem>
          )}
        </Menu>
      )}
      {/* Never disabled: a phone's camera hides the page, and the photo is back before the chat is. */}
      <input
        ref={input}
        type="file"
        hidden
        onChange={({ target }) => {
          const file = target.files?.[0];
          // Cleared only after the file was read, since this empties the file list too. Without
          // it, choosing the same file twice in a row would fire no second change event.
          target.value = '';
          if (file) onFile(file);
        }}
      />
    </>
  );
}
