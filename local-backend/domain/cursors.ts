import { isDeepStrictEqual } from 'node:util';
import { type Checked, exact, maybe, record, text, timestamp } from '#core/exact.ts';
import { refuse } from '../core/refusal.ts';

interface Entry {
  id: string;
  created_at: string;
}

/** Clients send the last page's `next_cursor` back as it came. */
export const pageCursor = maybe(exact({ scope: record, created_date: timestamp, id: text(1) }));

/**
 * Where a page of entries, newest first, begins: behind the last one of the page before, so that
 * entries which arrive meanwhile neither repeat nor hide any. `scope` is what the list was asked
 * for; the cursor of one list does not open another.
 */
export function pageStart(
  cursor: Checked<typeof pageCursor> | undefined,
  scope: object,
): [string, string] {
  if (!cursor) return ['9', ''];
  if (!isDeepStrictEqual(cursor.scope, plain(scope))) refuse(400, 'cursor_of_another_list');
  return [cursor.created_date, cursor.id];
}

/** Takes the rows of a query for one more than `limit`, which shows whether others follow. */
export function pageOf<T extends Entry>(rows: readonly T[], limit: number, scope: object) {
  const items = rows.slice(0, limit);
  const last = items.at(-1);
  const has_more = rows.length > limit;
  const next_cursor =
    has_more && last ? { scope: plain(scope), created_date: last.created_at, id: last.id } : null;
  return { items, has_more, next_cursor };
}

const plain = (scope: object): object => JSON.parse(JSON.stringify(scope));
