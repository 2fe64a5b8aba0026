import { type ReactNode, useState } from 'react';
import { focusOwner, placeOf, restFocusAt } from '#core/page/focus.ts';

export interface OverlayProps {
  /** True by default: what is rendered is open. Keep it mounted and switch this to see it leave. */
  open?: boolean;
  /** Escape, a press beside it and the close button all end here. */
  onClose(): void;
}

/** What is asked before something is done. */
export interface Question {
  title: ReactNode;
  text?: ReactNode;
  /** Names the act rather than "OK": "Elimina post". */
  confirm?: string;
  cancel?: string;
  /** Red for what cannot be undone. */
  tone?: 'sky' | 'red';
  /** Must be typed before the act can be confirmed. */
  phrase?: string;
}

/** A press on a toast is no press beside the dialog. */
export function keepOpenForToasts(event: Event): void {
  const { target } = event;
  if (target instanceof Element && target.closest('[data-sonner-toaster]')) event.preventDefault();
}

/** What has the focus now; for an entry of a menu that is about to close, the menu's button. */
function openerNow(): Element | null {
  const active = focusOwner();
  return active?.closest('[role=menu]')
    ? document.querySelector('[aria-haspopup=menu][aria-expanded=true]')
    : active;
}

/** Gives the focus back to whoever had it when `open` turned true, or to what took its place. */
export function useFocusReturn(open: boolean): (event: Event) => void {
  const [wasOpen, setWasOpen] = useState(false);
  const [opener, setOpener] = useState<{ element: Element; findHeir(): HTMLElement | null } | null>(
    null,
  );
  if (open !== wasOpen) {
    setWasOpen(open);
    const element = open && openerNow();
    if (element) setOpener({ element, findHeir: placeOf(element) });
  }
  return (event) => {
    event.preventDefault();
    // What was chosen in the layer may have taken the focus on.
    const { activeElement: owner, body } = document;
    if (owner !== body && !(event.target as Element).contains(owner)) return;
    if (!opener?.element.isConnected) {
      const heir = opener?.findHeir();
      if (heir) restFocusAt(heir);
    } else if (!opener.element.closest('[inert], [hidden], [aria-hidden=true]')) {
      (opener.element as HTMLElement).focus({ preventScroll: true });
    }
  };
}

/** A list of mentions or places closes before the layer around it, which hears the key first. */
export function leaveEscapeToLists(event: KeyboardEvent): void {
  if ((event.target as Element).closest('[data-takes-escape]')) event.preventDefault();
}
