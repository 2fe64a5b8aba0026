/*
 * Checks a reply about public connections and turns it into rows that can be shown and opened. The
 * shape is tested first, then whether the page fits the requested offset, then each card; one
 * failure throws and no part of the page is used. A separate merge joins a further page to the
 * rows already shown, with the path as a row's identity.
 */
import { codeError } from '#core/data/errors.ts';
import { count, flag, having, list, nullable, oneOf, record } from '#core/data/exact.ts';
import type { PlainRecord } from '#core/data/guards.ts';
import { unwrapDataOrEmpty } from '#core/identity/identity.ts';
import { type ContextType, isContextType } from '#core/identity/scope.ts';
import { profilePath } from '#core/routing/paths.ts';

/**
 * One number serves as the requested limit, the longest list accepted and the limit the reply must
 * repeat, so the three cannot drift apart.
 */
export const pageSize = 30;

export interface PublicConnection {
  context_type: ContextType;
  context_id: string;
  name: string;
  alias: string | null;
  avatar: string | null;
  avatar_asset_id: string | null;
  path: string;
}

export interface PublicConnections {
  rows: PublicConnection[];
  total: number;
  /** Null at the end of the list. */
  nextOffset: number | null;
}

const page = having({
  count_exact: oneOf(true),
  connectionCount: count,
  connections: list(record, pageSize),
  pagination: having({
    has_more: flag,
    limit: oneOf(pageSize),
    offset: count,
    next_offset: nullable(count),
  }),
});

export function parsePublicConnections(reply: unknown, offset: number): PublicConnections {
  const found: unknown = unwrapDataOrEmpty(reply);
  if (!page(found)) throw codeError('INVALID_PUBLIC_NETWORK');
  const { connections, connectionCount: total, pagination } = found;
  // The next offset is worked out here and then compared with the reply's own. Two rows at offset
  // 0 with has_more give 2; one row with a next_offset of 2 would skip somebody and is refused.
  const nextOffset = pagination.has_more ? offset + connections.length : null;
  // The last condition refuses an empty page that claims to have more: its next offset would equal
  // the current one and loading would never advance.
  const fits =
    connections.length <= total &&
    pagination.offset === offset &&
    pagination.next_offset === nextOffset &&
    nextOffset !== offset;
  if (!fits) throw codeError('INVALID_PUBLIC_NETWORK');
  return { rows: connections.map(rowOf), total, nextOffset };
}

const hiddenModes: readonly unknown[] = ['anonymous', 'private', 'masked', 'hidden'];
/**
 * An empty string becomes null, so a card with a blank name or id is refused below like one
 * without it.
 */
const textOf = (value: unknown) => (typeof value === 'string' && value ? value : null);

/** A list of public connections that names somebody hidden is wrong as a whole. */
function rowOf(card: PlainRecord): PublicConnection {
  const context_type = card.context_type ?? card.type;
  const context_id = textOf(card.context_id ?? card.id);
  const name = textOf(card.name);
  const isHidden =
    card.is_private ||
    card.is_anonymous ||
    card.identity_limited ||
    card.private_label ||
    hiddenModes.includes(card.identity_mode);
  // False for an unknown context type, which then fails the check on the next line.
  const path = isContextType(context_type) && profilePath({ context_type, context_id });
  if (isHidden || !path || !context_id || !name) throw codeError('INVALID_PUBLIC_IDENTITY');
  const [alias, avatar] = [textOf(card.alias), textOf(card.avatar)];
  const avatar_asset_id = textOf(card.avatar_asset_id);
  return { context_type, context_id, name, alias, avatar, avatar_asset_id, path };
}

/** Whoever comes twice keeps the first place and the newer card. */
export function withNextPage(shown: PublicConnections, next: PublicConnections): PublicConnections {
  // Setting a key that a Map already holds replaces the value but keeps its place: Anna, Bruno
  // followed by a newer Anna gives the newer Anna, then Bruno. The total and nextOffset come from
  // the later page.
  const rows = new Map([...shown.rows, ...next.rows].map((row) => [row.path, row]));
  return { ...next, rows: [...rows.values()] };
}
