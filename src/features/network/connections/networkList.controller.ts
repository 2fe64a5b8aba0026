/*
 * Reads the list of connections page by page and writes the outcome into the snapshot it shares
 * with the store. Each load takes a turn, and a read whose turn has passed returns false without
 * touching the state. The cursor for the next page and the read under way are kept here; the store
 * looks at the latter to decide whether a command can begin or must wait.
 */
import { createLatest, type IsCurrent } from '#core/data/currency.ts';
import { hasStatus, isDefinitiveError } from '#core/data/refusals.ts';
import type { Snapshot } from '#core/data/snapshot.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type { NetworkConnection } from './networkList.records.ts';
import {
  emptyList,
  type NetworkStoreOptions,
  type NetworkStoreSnapshot,
  noMutation,
} from './networkStore.records.ts';

export const isForbidden = hasStatus(401, 403, 404);

/** `retained` and `quiet` leave the rows on screen; `quiet` also leaves them usable. */
type Reading = 'fresh' | 'retained' | 'quiet' | 'more';

interface Owner {
  service: NetworkStoreOptions['service'];
  acting: Acting;
  state: Snapshot<NetworkStoreSnapshot>;
  isCurrent: IsCurrent;
  onForbidden(error: unknown): void;
}

/** The reading half of the network store. A new read takes the place of the one under way. */
export function createNetworkList({ service, acting, state, isCurrent, onForbidden }: Owner) {
  const latest = createLatest(isCurrent);
  let cursor: string | null = null;
  let flight: { how: Reading; done: Promise<boolean> } | null = null;

  async function readOn(rows: readonly NetworkConnection[], after: string | null) {
    const { view, search } = state.getSnapshot();
    const question = { view, search, limit: 30, cursor: after, include_summary: after === null };
    const page = await withWriteTimeout(() =>
      service.getNetworkCommands({ ...acting, ...question }),
    );
    // Rows can move between pages while they are read. One that comes twice fails the whole read,
    // so ids stay unique in the list, as submitRow needs when it looks one up.
    const known = new Set(rows.map(({ id }) => id));
    if (page.items.some(({ id }) => known.has(id))) throw new Error('INVALID_NETWORK_PAGE');
    return { ...page, items: [...rows, ...page.items] };
  }

  async function read(how: Reading, isMine: IsCurrent): Promise<boolean> {
    const shown = state.getSnapshot();
    try {
      let page = await (how === 'more' ? readOn(shown.items, cursor) : readOn([], null));
      // Only the first page is asked for the summary, so it is kept before the loop replaces
      // `page`.
      const { counts, counts_exact, insights } = page;
      // As far as was on screen, or the list would shrink under whoever has scrolled down.
      while (isMine() && page.pagination.has_more && page.items.length < shown.items.length) {
        // With 70 rows on screen and full pages, the list grows from 30 to 60 and stops at 90.
        page = await readOn(page.items, page.pagination.next_cursor);
      }
      if (!isMine()) return false;
      flight = null;
      cursor = page.pagination.next_cursor;
      const { error } = state.getSnapshot();
      // A conflict, or a refusal for a closed session, ends with the first read that succeeds; a
      // refusal for other reasons stays.
      state.patch({
        status: 'ready',
        error: error === 'NETWORK_UNAVAILABLE' ? null : error,
        loadingMore: false,
        items: page.items,
        has_more: page.pagination.has_more,
        write_access: page.write_access,
        summary: how === 'more' ? shown.summary : { counts, counts_exact, insights },
        ...((shown.mutation_status === 'conflict' || shown.isSessionClosed) && noMutation),
        isSessionClosed: false,
      });
      return true;
    } catch (error) {
      if (!isMine()) return false;
      flight = null;
      // Old rows go when the read was a fresh one or the error is definitive; otherwise they stay,
      // and a quiet read fails without a word.
      if (isForbidden(error)) onForbidden(error);
      else if (how === 'fresh' || isDefinitiveError(error)) {
        state.patch({ ...emptyList, status: 'error', error: 'NETWORK_UNAVAILABLE' });
      } else if (how !== 'quiet') {
        state.patch({ status: 'ready', loadingMore: false, error: 'NETWORK_UNAVAILABLE' });
      }
      return false;
    }
  }

  return {
    get flight() {
      return flight;
    },
    load(how: Reading): Promise<boolean> {
      const isMine = latest.begin();
      if (how === 'fresh') state.patch({ ...emptyList, status: 'loading', error: null });
      if (how === 'retained')
        state.patch({ status: 'refreshing', loadingMore: false, error: null });
      if (how === 'more') state.patch({ loadingMore: true, error: null });
      flight = { how, done: read(how, isMine) };
      return flight.done;
    },
    abandon(): void {
      // The retired read stops before it clears `flight`, so that is done here.
      latest.retire();
      flight = null;
    },
  };
}
