import { useEffect, useRef } from 'react';
import { isFocusLost } from '#core/page/focus.ts';

/**
 * A disabled field loses the focus, and whoever sent it with Enter could not go on typing. To be told
 * the form whenever it is submitted; the focus comes back once `busy` ends.
 */
export function useSentFocus(busy: boolean) {
  const sentFrom = useRef<HTMLElement>(null);
  useEffect(() => {
    if (busy) return;
    if (isFocusLost()) sentFrom.current?.focus({ preventScroll: true });
    sentFrom.current = null;
  }, [busy]);
  return (form: HTMLFormElement): void => {
    sentFrom.current = form.querySelector<HTMLElement>(':focus');
  };
}
