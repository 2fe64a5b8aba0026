/** What led to every page up to the shown one. Nothing leads to the first. */
export type Cursors<Cursor> = readonly (Cursor | null)[];

export const atFirstPage: readonly null[] = [null];

/**
 * Any page before the shown one, or the one after it with the cursor that leads there. Null where
 * there is none.
 */
export function turnedTo<Cursor>(
  cursors: Cursors<Cursor>,
  page: number,
  next: Cursor | null | undefined,
): Cursors<Cursor> | null {
  if (page < 1 || page === cursors.length) return null;
  if (page < cursors.length) return cursors.slice(0, page);
  return next ? [...cursors, next] : null;
}
