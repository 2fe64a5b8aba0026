/*
 * Draws the head of a dialog: title, optional description and a close button. Its Radix parts read
 * the surrounding dialog's context, so it must be rendered inside a dialog root; the title and
 * description then name and describe that dialog.
 */
import { Dialog } from 'radix-ui';
import type { ReactNode } from 'react';
import { CloseIcon } from './icons.ts';
import { IconButton } from './IconButton.tsx';

export interface OverlayText {
  title: ReactNode;
  /** The title is read but not shown. */
  hideTitle?: boolean;
  description?: ReactNode;
}

interface OverlayHeaderProps extends OverlayText {
  closeLabel?: string;
}

/**
 * `hideTitle` hides the description along with the title. The text block then no longer grows, and
 * `ml-auto` keeps the close button at the far end.
 */
export function OverlayHeader({ title, hideTitle, description, closeLabel }: OverlayHeaderProps) {
  return (
    <header className="flex shrink-0 items-start gap-3 py-2 pr-2 pl-4">
      <div className={hideTitle ? 'sr-only' : 'min-w-0 grow py-2.5'}>
        <Dialog.Title className="text-lg font-semibold text-balance">{title}</Dialog.Title>
        {description && (
          <Dialog.Description className="mt-1 text-muted">{description}</Dialog.Description>
        )}
      </div>
      <Dialog.Close asChild>
        <IconButton icon={CloseIcon} label={closeLabel ?? 'Chiudi'} className="ml-auto" />
      </Dialog.Close>
    </header>
  );
}
