/*
 * Turns the service's answer into rows that can each be opened, and merges one page into those
 * before it. An answer that breaks the rules throws, so the read fails as a whole instead of
 * showing part of a page.
 */
import { codeError } from '#core/data/errors.ts';
import {
  cardProfilePath,
  type NetworkIdentityCard,
} from '#features/network/connections/identityCard.records.ts';
import type { PublicConnectionsPage } from '#features/network/connections/networkList.records.ts';

export const pageSize = 30;

export interface PublicConnections {
  rows: (NetworkIdentityCard & { path: string })[];
  total: number;
  /** Null at the end of the list. */
  nextOffset: number | null;
}

export function publicConnectionsOf(page: PublicConnectionsPage): PublicConnections {
  const { connections, connectionCount: total, pagination } = page;
  if (pagination.limit !== pageSize) throw codeError('INVALID_PUBLIC_NETWORK');
  const rows = connections.map((card) => {
    // The path is both where a press leads and what tells two rows apart, so a card without one
    // cannot be listed.
    const path = cardProfilePath(card);
    if (!path) throw codeError('INVALID_PUBLIC_IDENTITY');
    return { ...card, path };
  });
  return { rows, total, nextOffset: pagination.next_offset };
}

/** Whoever comes twice keeps the first place and the newer card. */
export function withNextPage(shown: PublicConnections, next: PublicConnections): PublicConnections {
  // A `Map` keeps a key's first place and takes its last value: a, b followed by a newer a gives
  // the newer a, then b.
  const rows = new Map([...shown.rows, ...next.rows].map((row) => [row.path, row]));
  return { ...next, rows: [...rows.values()] };
}
