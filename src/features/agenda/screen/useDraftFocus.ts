import { useEffect, useRef } from 'react';
import { focusOwner, isFocusLost, moveFocusTo, placeOf } from '#core/page/focus.ts';

/**
 * When a draft closes, the keyboard goes on from the button that opened it, and the page shows that
 * place again. A deleted event took its button along: the one that follows has its place.
 */
export function useDraftFocus(isOpen: boolean) {
  const opener = useRef<{ button: HTMLElement; findHeir(): HTMLElement | null }>(null);

  useEffect(() => {
    const left = opener.current;
    if (isOpen || !left) return;
    opener.current = null;
    if (!isFocusLost()) return;
    if (left.button.isConnected) return left.button.focus();
    const heir = left.findHeir();
    if (heir) moveFocusTo(heir);
  }, [isOpen]);

  return () => {
    const button = focusOwner();
    opener.current = button instanceof HTMLElement ? { button, findHeir: placeOf(button) } : null;
  };
}
