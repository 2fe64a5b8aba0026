import { having, integer, maybe, opportunityScope, optional, text } from '#core/data/exact.ts';
import { radarPageSize } from '#features/network/radar/radar.records.ts';
import { refuse } from '../../core/refusal.ts';
import { actingMembers } from '../contexts.ts';

export const pathMembers = { ...actingMembers, opportunity_scope: opportunityScope };
export const pagingMembers = {
  limit: optional(integer(1, radarPageSize)),
  cursor: maybe(having({ id: text(1), position: text(1) })),
};

interface Paging {
  limit?: number;
  cursor?: { id: string; position: string } | null;
}

interface Order<T> {
  /** What the cursor repeats: that of one list does not open another. */
  list: Record<string, string | null>;
  idOf(item: T): string;
  /** Items are sorted by this text; the id unless given. */
  positionOf?(item: T): string;
  descending?: true;
}

/**
 * One page of what is left after the consents were applied. The cursor holds a position, so the next
 * page is found also when the last item of this one has disappeared meanwhile.
 */
export function pageOf<T>(all: readonly T[], paging: Paging, order: Order<T>) {
  const { cursor, limit = radarPageSize } = paging;
  const { list, idOf, positionOf = idOf, descending } = order;
  const named: Record<string, unknown> = cursor ?? list;
  if (Object.keys(list).some((name) => named[name] !== list[name])) {
    refuse(400, 'cursor_of_another_list');
  }
  const follows = (one: string, other: string) => (descending ? one < other : one > other);
  const rest = all
    .filter((item) => !cursor || follows(positionOf(item), cursor.position))
    .sort((one, other) => (follows(positionOf(one), positionOf(other)) ? 1 : -1));
  const items = rest.slice(0, limit);
  const last = rest.length > limit ? items.at(-1) : undefined;
  const next_cursor = last ? { ...list, id: idOf(last), position: positionOf(last) } : null;
  return { items, has_more: next_cursor !== null, next_cursor };
}
