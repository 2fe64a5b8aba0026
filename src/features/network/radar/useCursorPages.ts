import { useState } from 'react';
import type { Cursor } from './radar.records.ts';

const first = (list: string, revision = 0) => ({ list, cursors: [null] as Cursor[], revision });

/** Pages of which only the next one is known. Another `list` starts at its first. */
export function useCursorPages(list: string) {
  const [stored, store] = useState(() => first(list));
  if (stored.list !== list) store(first(list));
  const state = stored.list === list ? stored : first(list);
  const { cursors, revision } = state;
  return {
    /** Differs whenever another read is due. */
    key: JSON.stringify(state),
    cursor: cursors.at(-1) ?? null,
    /** From 1. */
    page: cursors.length,
    restart: () => store(first(list, revision + 1)),
    /** To the page before, or to the one after with the cursor that leads there. */
    turnTo(page: number, next: Cursor | undefined) {
      if (page < cursors.length) store({ ...state, cursors: cursors.slice(0, Math.max(1, page)) });
      else if (next) store({ ...state, cursors: [...cursors, next] });
    },
  };
}
