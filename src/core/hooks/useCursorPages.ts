import { useState } from 'react';
import { atFirstPage, type Cursors, turnedTo } from '../data/cursorPages.ts';

interface Pages<Cursor> {
  list: string;
  cursors: Cursors<Cursor>;
  revision: number;
}

/** Pages of which only the next one is known. Another `list` starts at its first. */
export function useCursorPages<Cursor>(list: string) {
  const first = (revision: number) => ({ list, cursors: atFirstPage, revision });
  const [stored, store] = useState<Pages<Cursor>>(() => first(0));
  const state = stored.list === list ? stored : first(0);
  if (state !== stored) store(state);
  const { cursors, revision } = state;
  const restart = () => store(first(revision + 1));
  return {
    /** Differs whenever another read is due. */
    key: JSON.stringify(state),
    cursor: cursors.at(-1) ?? null,
    /** From 1. */
    page: cursors.length,
    restart,
    /** The same for a button that reads again: a first page that never came says so until it does. */
    refresh(shown: { status: string; refresh(): unknown }) {
      if (cursors.length === 1 && shown.status === 'error') void shown.refresh();
      else restart();
    },
    /** To a page before, or to the one after with the cursor that leads there. */
    turnTo(page: number, next: Cursor | null | undefined) {
      const turned = turnedTo(cursors, page, next);
      if (turned) store({ ...state, cursors: turned });
    },
  };
}
