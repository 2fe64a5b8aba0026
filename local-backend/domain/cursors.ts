import { isDeepStrictEqual } from 'node:util';
import { type Checked, exact, maybe, record, text, timestamp } from '#core/data/exact.ts';
import { parseJson } from '#core/data/guards.ts';
import type { Database, Value } from '../core/database.ts';
import { refuse } from '../core/refusal.ts';

interface Entry {
  id: string;
  created_at: string;
}

/** Clients send the last page's `next_cursor` back as it came. */
export const pageCursor = maybe(exact({ scope: record, created_date: timestamp, id: text(1) }));

interface Asked {
  cursor: Checked<typeof pageCursor> | undefined;
  limit: number;
  /** What the list was asked for: the cursor of one list does not open another. */
  scope: object;
}

/**
 * A page of entries, newest first. It begins behind the last one of the page before, so that entries
 * which arrive meanwhile neither repeat nor hide any. The query's last three parameters, after
 * `values`, are the time and id before which entries count, and how many are read.
 */
export function readPage<T extends Entry>(
  db: Database,
  sql: string,
  values: readonly Value[],
  { cursor, limit, scope }: Asked,
) {
  const asked = plain(scope);
  if (cursor && !isDeepStrictEqual(cursor.scope, asked)) refuse(400, 'cursor_of_another_list');
  const start = cursor ? [cursor.created_date, cursor.id] : ['9', ''];
  // One more than asked for shows whether others follow.
  const rows = db.all<T>(sql, ...values, ...start, limit + 1);
  const items = rows.slice(0, limit);
  const last = items.at(-1);
  const has_more = rows.length > limit;
  const next_cursor =
    has_more && last ? { scope: asked, created_date: last.created_at, id: last.id } : null;
  return { items, has_more, next_cursor };
}

/** The same for clients that expect a text as cursor. Adds order and limit to the query itself. */
export function readTextPage<T extends Entry>(
  db: Database,
  sql: string,
  values: readonly Value[],
  asked: { cursor: string | null | undefined; limit: number; scope: object },
) {
  const cursor = asked.cursor ? parseJson(Buffer.from(asked.cursor, 'base64url').toString()) : null;
  if (!pageCursor(cursor) || (asked.cursor && !cursor)) refuse(400, 'invalid_cursor');
  const [time, id, most] = [1, 2, 3].map((place) => `?${values.length + place}`);
  const paged = `SELECT * FROM (${sql}) WHERE (created_at, id) < (${time}, ${id})
    ORDER BY created_at DESC, id DESC LIMIT ${most}`;
  const { next_cursor: next, ...page } = readPage<T>(db, paged, values, { ...asked, cursor });
  return { ...page, next_cursor: next && Buffer.from(JSON.stringify(next)).toString('base64url') };
}

const plain = (scope: object): object => JSON.parse(JSON.stringify(scope));
