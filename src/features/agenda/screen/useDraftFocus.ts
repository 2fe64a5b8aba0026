import { useEffect, useRef } from 'react';
import { isFocusLost, moveFocusTo } from '#core/page/focus.ts';

/**
 * When a draft closes, the keyboard goes on from the button that opened it, and the page shows that
 * place again. A deleted event took its button along: the one that follows has its place.
 */
export function useDraftFocus(isOpen: boolean) {
  const opener = useRef<HTMLElement>(null);
  const place = useRef<{ list: Element; index: number }>(null);

  useEffect(() => {
    const button = opener.current;
    if (isOpen || !button) return;
    opener.current = null;
    if (!isFocusLost()) return;
    if (button.isConnected) return button.focus();
    const { list, index } = place.current ?? {};
    const next = list?.children[Math.min(index!, list.children.length - 1)];
    if (next instanceof HTMLElement) moveFocusTo(next);
  }, [isOpen]);

  return () => {
    const { activeElement } = document;
    opener.current = activeElement instanceof HTMLElement ? activeElement : null;
    const row = activeElement?.closest('li');
    const list = row?.parentElement;
    place.current = row && list ? { list, index: [...list.children].indexOf(row) } : null;
  };
}
