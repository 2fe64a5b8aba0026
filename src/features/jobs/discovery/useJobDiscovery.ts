/*
 * Runs the job search: it holds the filters and the page, reads the list, opens one job and keeps
 * a saved copy for when the list cannot be read. `useSearch` settles the filters, from which the
 * key `generation` is built; that key drives both the list and the detail, so a new search
 * replaces the one and closes the other. Refreshing, turning a page and searching all pass through
 * `step`. Losing access while a single job is read withholds the whole list as well.
 */
import { useState } from 'react';
import { isAccessLost, isDefinitiveError } from '#core/data/refusals.ts';
import { useCursorPages } from '#core/hooks/useCursorPages.ts';
import { useForParts } from '#core/hooks/useForParts.ts';
import { useLinked } from '#core/hooks/useLinked.ts';
import { useOnChange } from '#core/hooks/useOnChange.ts';
import { useParkable } from '#core/hooks/useParkable.ts';
import { useResource } from '#core/hooks/useResource.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type { ScopeBinding } from '#core/identity/scope.ts';
import type { ParkRef, PresentationLease } from '#core/identity/screenRuntime.ts';
import { useSecondaryPresentation } from '#storage/presentation/useSecondaryPresentation.ts';
import {
  completeFilters,
  defaultDiscoveryFilters,
  type DiscoveryFilters,
  discoveryPageSize,
  type DiscoveryService,
  type JobCursor,
  restoreDiscoveryFilters,
  validateJobDiscoveryReceipt,
} from './discovery.records.ts';
import { useJobDetail } from './useJobDetail.ts';
import { savedDiscovery } from './savedDiscovery.records.ts';

export interface JobDiscoveryOptions extends ScopeBinding {
  acting: Acting;
  accountId: string;
  authGeneration: number;
  service: DiscoveryService;
  /** The `discoverySearch` of the navigation entry, and that entry's key. */
  initialSearch?: unknown;
  initialSearchKey?: string;
  foreground?: boolean;
  routeActive?: boolean;
  keepSessionView?(): boolean;
  presentationCache?: PresentationLease | null;
  canParkRef?: ParkRef;
  isInteractive?(): boolean;
}

/** Each navigation entry that carries a search sets it once; any other leaves the current one. */
function useSearch(options: JobDiscoveryOptions, origin: string) {
  const { accountId, authGeneration, scope, initialSearch, routeActive = true } = options;
  // Without a key the text of the search itself identifies the entry.
  const entry = options.initialSearchKey ?? JSON.stringify(initialSearch ?? null);
  const seed = useForParts<{ origin: string; entry?: string; filters: DiscoveryFilters }>(
    [origin, entry, routeActive],
    (last) => {
      // Another acting identity starts again from the defaults and forgets the entry that was
      // applied.
      const kept = last?.origin === origin ? last : { origin, filters: defaultDiscoveryFilters };
      const filters = restoreDiscoveryFilters(initialSearch, accountId, scope, authGeneration);
      // The comparison by identity means that there was something to restore. An entry that was
      // applied already is not new, so coming back to it does not overwrite the seed.
      const isNew = routeActive && filters !== defaultDiscoveryFilters && kept.entry !== entry;
      // Returning `kept` itself matters: the person's own filters are tied to the seed object and
      // would be lost with a copy.
      return isNew ? { origin, entry, filters } : kept;
    },
  );
  const pages = useCursorPages<JobCursor>(JSON.stringify(seed));
  const [stepped, setStepped] = useState<{ seed: object; filters: DiscoveryFilters } | null>(null);
  // Filters set by hand count only for the seed they were set on. A new seed makes them stale at
  // once, without an effect to clear them.
  const hasStepped = stepped?.seed === seed;
  const { filters } = hasStepped ? stepped : seed;
  function step(turn: () => void, next = filters): void {
    // Compared with false because `isInteractive` is optional: without it the step goes ahead.
    if (!routeActive || options.isInteractive?.() === false) return;
    // Recorded for a refresh or a page turn too, with unchanged filters, so that `hasStepped`
    // becomes true.
    setStepped({ seed, filters: next });
    turn();
  }
  return { pages, filters, entry: seed.entry, hasStepped, step };
}

/** Others' open jobs, a page at a time, and the detail of one of them. */
export function useJobDiscovery(options: JobDiscoveryOptions) {
  const { acting, accountId, authGeneration, scope, service } = options;
  const { foreground = true, routeActive = true, keepSessionView = () => false } = options;
  const live = foreground && routeActive;
  const { pages, step, ...search } = useSearch(options, JSON.stringify(acting));
  const { filters } = search;
  // Everything that makes one read differ from another is in this text, the session included.
  const generation = JSON.stringify([acting, authGeneration, filters, pages.key]);

  // While the scope is not ready the key is null, and the phase below reads `waiting`.
  const found = useResource({
    key: scope.isReady ? generation : null,
    active: live,
    read: (assertCurrent) =>
      service.explore(
        { ...acting, ...filters, cursor: pages.cursor, limit: discoveryPageSize },
        { assertCurrent },
      ),
    // What could not be verified is shown only as the saved copy, where nothing can be pressed.
    isPassing: () => false,
  });
  useOnChange(live, () => {
    // On coming back into view a list that was already read is refreshed, unless the session view
    // is to be kept.
    if (live && found.value && !keepSessionView()) void found.refresh();
  });

  const detail = useJobDetail({ service, acting, key: generation, routeActive });
  // A linked job opens only after the list has been read. It need not be on the page, as it is
  // read by its id.
  useLinked('flash_id', live && found.value !== null, (id) => {
    void detail.open({ id, opportunity_scope: 'flash' });
  });
  const isShutOut = isAccessLost(detail.selected?.error);
  const data = isShutOut ? null : found.value;
  const hasFailed = isShutOut || found.status === 'error';
  // Only a definitive refusal or lost access denies the saved copy; after any other failure it may
  // still be shown.
  const cacheDenied = isShutOut || (hasFailed && isDefinitiveError(found.error));
  // Data comes first: with a value at hand the phase stays `ready` even if the status is an error.
  const reading = data ? 'ready' : hasFailed ? 'error' : 'loading';

  const savedPresentation = useSecondaryPresentation({
    lease: options.presentationCache,
    results: savedDiscovery,
    accountId,
    authGeneration,
    scope,
    foreground: live,
    filters: { ...filters, page: pages.page },
    response: data,
    ready: data !== null,
    denied: cacheDenied,
    // A saved answer has to pass the same check as a live page, against the present scope and
    // filters.
    validateCanonical: (answer) => validateJobDiscoveryReceipt(answer, scope, filters),
  });
  useParkable(options.canParkRef, () => data !== null && (live || keepSessionView()));

  return {
    phase: scope.isReady ? reading : 'waiting',
    data,
    cacheDenied,
    savedPresentation,
    selected: detail.selected,
    live,
    /** Another text for every read: a key for the controls of one job. */
    generation,
    filters,
    page: pages.page,
    /** The person searched, refreshed or turned a page here… */
    hasStepped: search.hasStepped,
    /** …or came with a search. */
    hasArrived: search.entry !== undefined,
    // Goes back to the first page, since a cursor belongs to the filters it was made with.
    search: (given: Partial<DiscoveryFilters>) => step(pages.restart, completeFilters(given)),
    isReading: found.status === 'loading' || found.refreshing,
    refresh: () =>
      step(() => {
        // Closing clears the error behind `isShutOut`, but the constant of this render keeps its
        // value for the next line.
        detail.close();
        if (isShutOut) pages.restart();
        else pages.refresh(found);
      }),
    // The cursor comes from the page on screen; without data there is none to pass on.
    turnTo: (page: number) => step(() => pages.turnTo(page, data?.next_cursor)),
    /** Without an id it closes the detail. */
    async choose(id?: string | null) {
      // Only a job of the current page can be chosen. An id that is not on it does nothing, while
      // a missing id closes the detail.
      const job = data?.jobs.find((one) => one.id === id);
      if (job) await detail.open(job);
      else if (!id) detail.close();
    },
  } as const;
}

export type JobDiscovery = ReturnType<typeof useJobDiscovery>;
