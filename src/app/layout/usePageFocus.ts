import { type RefObject, useEffect, useRef } from 'react';
import { canTakeFocus, isFocusLost, moveFocusTo } from '#core/page/focus.ts';

/**
 * When a navigation takes the focused control away, the focus goes to where it last was on the new
 * page, or else to the beginning of that page.
 */
export function usePageFocus(mainRef: RefObject<HTMLElement | null>, pageKey: string): void {
  const lastFocused = useRef(new Map<string, WeakRef<HTMLElement>>());
  const shownKey = useRef(pageKey);

  useEffect(() => {
    const main = mainRef.current;
    if (!main) return;
    const known = lastFocused.current;
    if (shownKey.current !== pageKey && (isFocusLost() || document.activeElement === main)) {
      const last = known.get(pageKey)?.deref();
      moveFocusTo(last && canTakeFocus(last) ? last : main);
    }
    shownKey.current = pageKey;

    const remember = ({ target }: Event) => {
      // Focused again, a field would open the phone's keyboard.
      const isControl = target instanceof HTMLElement && !target.matches('input, textarea');
      if (isControl) known.set(pageKey, new WeakRef(target));
      else known.delete(pageKey);
    };
    main.addEventListener('focusin', remember);
    return () => main.removeEventListener('focusin', remember);
  }, [mainRef, pageKey]);
}
