import { useState } from 'react';

export interface OverlayProps {
  /** True by default: what is rendered is open. Keep it mounted and switch this to see it leave. */
  open?: boolean;
  /** Escape, a press beside it and the close button all end here. */
  onClose(): void;
}

/** A press on a toast is no press beside the dialog. */
export function keepOpenForToasts(event: Event): void {
  const { target } = event;
  if (target instanceof Element && target.closest('[data-sonner-toaster]')) event.preventDefault();
}

/** What has the focus now; for an entry of a menu that is about to close, the menu's button. */
function focusOwner(): Element | null {
  const active = document.activeElement;
  return active?.closest('[role=menu]')
    ? document.querySelector('[aria-haspopup=menu][aria-expanded=true]')
    : active;
}

/** Gives the focus back to whoever had it when `open` turned true. */
export function useFocusReturn(open: boolean): (event: Event) => void {
  const [wasOpen, setWasOpen] = useState(false);
  const [opener, setOpener] = useState<Element | null>(null);
  if (open !== wasOpen) {
    setWasOpen(open);
    if (open) setOpener(focusOwner());
  }
  return (event) => {
    event.preventDefault();
    // What was chosen in the layer may have taken the focus on.
    const { activeElement: owner, body } = document;
    if (owner !== body && !(event.target as Element).contains(owner)) return;
    if (!(opener instanceof HTMLElement) || !opener.isConnected) return;
    if (opener.closest('[inert], [hidden], [aria-hidden=true]')) return;
    opener.focus({ preventScroll: true });
  };
}
