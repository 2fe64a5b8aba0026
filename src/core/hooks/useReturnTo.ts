import { type RefObject, useLayoutEffect, useRef } from 'react';
import { isFocusLost, moveFocusTo } from '../page/focus.ts';

/**
 * For a button that goes while the list around it is read again, such as a pager: call `leave` as it
 * is pressed. Once the element with the `ref` is back it is brought into sight, and the keyboard goes
 * on from there. Otherwise a turned page would be read from its end.
 */
export function useReturnTo<T extends HTMLElement>(): { ref: RefObject<T | null>; leave(): void } {
  const ref = useRef<T>(null);
  const left = useRef<T>(null);
  useLayoutEffect(() => {
    const { current } = ref;
    if (!left.current || !current || current === left.current) return;
    left.current = null;
    current.scrollIntoView?.({ block: 'nearest' });
    if (isFocusLost()) moveFocusTo(current);
  });
  return {
    ref,
    leave() {
      left.current = ref.current;
    },
  };
}
