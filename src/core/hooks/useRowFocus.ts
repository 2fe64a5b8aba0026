import { type FocusEvent, useLayoutEffect, useRef } from 'react';
import { isFocusLost, moveFocusTo } from '#core/page/focus.ts';

/** Nobody else has the focus. A sheet takes a lost one to itself. */
function isFree(list: Element): boolean {
  const { activeElement } = document;
  return isFocusLost() || activeElement!.contains(list) || list.contains(activeElement);
}

/**
 * A row goes with the very button that was pressed in it. The keyboard goes on from the row that
 * took its place, and after the last one from the page around the list.
 */
export function useRowFocus() {
  const ref = useRef<HTMLUListElement>(null);
  const last = useRef<{ row: Element; place: number }>(null);

  useLayoutEffect(() => {
    const list = ref.current!;
    if (!last.current || last.current.row.isConnected || !isFree(list)) return;
    const next = list.children[Math.min(last.current.place, list.children.length - 1)];
    if (next instanceof HTMLElement) moveFocusTo(next);
  });
  useLayoutEffect(() => {
    const list = ref.current!;
    const around = list.closest<HTMLElement>('[role=dialog], main');
    return () => {
      if (last.current && around && isFree(list)) moveFocusTo(around);
    };
  }, []);

  return {
    ref,
    onFocus({ target, currentTarget }: FocusEvent<HTMLUListElement>) {
      const rows = [...currentTarget.children];
      const place = rows.findIndex((row) => row.contains(target));
      last.current = place < 0 ? null : { row: rows[place]!, place };
    },
    onBlur({ relatedTarget }: FocusEvent<HTMLUListElement>) {
      // The pressed button is disabled before its row goes, and the focus then goes nowhere.
      if (relatedTarget && !relatedTarget.closest('[role=alertdialog]')) last.current = null;
    },
  };
}
