import type { ClipboardEvent } from 'react';
import { splitLines } from '#core/data/writtenLists.ts';

/** For a field of one line: the browser would make a single entry of a list from a document. */
export function pasteList(event: ClipboardEvent): void {
  const entries = splitLines(event.clipboardData.getData('text'));
  if (entries.length < 2) return;
  event.preventDefault();
  // Unlike a new value it can be undone, and goes where the cursor is.
  document.execCommand(
    'insertText',
    false,
    entries.map((entry) => entry.replace(/[,;]$/, '')).join(', '),
  );
}
