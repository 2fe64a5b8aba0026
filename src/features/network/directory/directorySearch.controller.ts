/*
 * Runs directory searches and publishes their progress as a snapshot that a screen can subscribe
 * to. A search checks and trims the filters, asks the service, removes the viewer's own identities
 * and publishes either the rows or an error. Visible searches and quiet repeats share one read
 * path and one marker of the latest request, so an answer that has been overtaken or cleared is
 * dropped. The filters last asked are remembered, which is what a repeat uses.
 */
import { createLatest } from '#core/data/currency.ts';
import { isDefinitiveError } from '#core/data/refusals.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import { actingOf } from '#core/identity/actingScope.ts';
import type { ScopeBinding, ScopeRef } from '#core/identity/scope.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type { NetworkService } from '../connections/networkStore.records.ts';
import { type DirectoryFilters, directoryFilters } from './directory.records.ts';
import { selfIdentityKey, withoutOwnIdentities } from './directoryRow.records.ts';
import type { PublicIdentitySearchResult } from './publicSearch.records.ts';

export interface DirectorySearchSnapshot {
  readonly status: 'idle' | 'loading' | 'ready' | 'error';
  readonly data: PublicIdentitySearchResult | null;
  readonly error: 'DIRECTORY_UNAVAILABLE' | null;
  /** The failure is no passing one: a saved copy of the page must go too. */
  readonly cacheDenied?: boolean;
}

interface DirectorySearchOptions extends ScopeBinding<ScopeRef> {
  service: Pick<NetworkService, 'searchPublicIdentities'>;
  selfIdentities?: readonly ProfileTarget[];
}

/**
 * Also the base of the loading state, so starting a visible search drops the earlier rows and
 * error at once.
 */
const idle = { status: 'idle', data: null, error: null } as const;

/** One search for people and companies at a time. Nobody finds themselves or their companies. */
export function createDirectorySearchStore(options: DirectorySearchOptions) {
  const { service, scope } = options;
  // Worked out once for the life of the store; identities that change later need a new store.
  const selfKey = selfIdentityKey(scope, options.selfIdentities);
  const state = createSnapshot<DirectorySearchSnapshot>(idle);
  let isDisposed = false;
  let asked: DirectoryFilters | null = null;
  const latest = createLatest(() => !isDisposed);

  async function find(filters: DirectoryFilters): Promise<PublicIdentitySearchResult> {
    // Throws inside the `try` of `read`, so for a visible search bad filters end as an `error`
    // snapshot and not as a rejected promise.
    if (!scope.isReady || !directoryFilters(filters)) {
      throw new Error('INVALID_DIRECTORY_SEARCH');
    }
    const found = await service.searchPublicIdentities({
      ...actingOf(options),
      query: filters.query.trim(),
      category: filters.category.trim(),
      industry: filters.industry.trim(),
      opportunity_scope: filters.opportunity_scope,
      limit: 20,
    });
    const workers = withoutOwnIdentities(found.workers, selfKey);
    const companies = withoutOwnIdentities(found.companies, selfKey);
    // Counted again after the removal: 20 workers of which one is the viewer give 19 rows and a
    // count of 19. The saved copy insists that count and rows agree. `has_more` is left as the
    // service sent it.
    const counts = { workers: workers.length, companies: companies.length };
    return { ...found, workers, companies, counts };
  }

  async function read(filters: DirectoryFilters, isQuiet = false): Promise<boolean> {
    // Starting a read makes it the latest. If a visible search begins while a quiet one is still
    // running, the quiet answer finds `isMine()` false and is not published.
    const isMine = latest.begin();
    if (!isQuiet) state.publish({ ...idle, status: 'loading' });
    try {
      const data = await withWriteTimeout(() => find(filters));
      if (isMine()) state.publish({ status: 'ready', data, error: null });
      // Asked again after publishing, since a subscriber may have cleared or replaced the search
      // in the meantime.
      return isMine();
    } catch (failure) {
      if (!isMine()) return false;
      const cacheDenied = isDefinitiveError(failure);
      // A passing failure of a quiet repeat leaves the shown results alone. A definitive one goes
      // on to replace them with the error, and `cacheDenied` tells the screen about the saved
      // copy.
      if (isQuiet && !cacheDenied) return false;
      state.publish({ status: 'error', data: null, error: 'DIRECTORY_UNAVAILABLE', cacheDenied });
      return false;
    }
  }

  async function search(filters: DirectoryFilters): Promise<boolean> {
    // Returns false without asking while a visible search is loading, so a double submit sends one
    // request.
    if (isDisposed || state.getSnapshot().status === 'loading') return false;
    asked = filters;
    return read(filters);
  }

  /** Asks the same again behind the results, which stay on screen meanwhile. */
  async function sync(): Promise<void> {
    // Needs the status `ready`: after an edit, an error or during loading there are no results to
    // refresh.
    if (asked && state.getSnapshot().status === 'ready') await read(asked, true);
  }

  function clear(): void {
    // Retire first, then publish: otherwise a request still under way could fill the emptied
    // snapshot again.
    latest.retire();
    state.publish(idle);
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    search,
    sync,
    clear,
    dispose() {
      // Set before the rest, because both `search` and the latest marker consult it; from here on
      // no new search starts and no running one counts as current.
      isDisposed = true;
      state.clear();
      clear();
    },
  });
}

export type DirectorySearchStore = ReturnType<typeof createDirectorySearchStore>;
