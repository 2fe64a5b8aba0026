/*
 * Holds the state behind the owner's list and the reads that fill it. Filter, page and refresh
 * actions pass through navigate into read, which raises the generation, asks the service and
 * patches the outcome; createSelection adds the actions on one announcement over the same state.
 * start sets off the first read, and dispose makes late answers count for nothing.
 */
import { createLatest } from '#core/data/currency.ts';
import { atFirstPage, turnedTo } from '#core/data/cursorPages.ts';
import { isRefusedRead } from '#core/data/refusals.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import {
  type OwnedJobsFilters,
  ownedJobsPageSize,
  type OwnedJobsService,
} from '#features/jobs/adapter/ownedJobs.records.ts';
import { createSelection } from './selection.controller.ts';
import { isActing, type OwnedJobsState } from './ownedState.records.ts';

interface OwnedJobsOptions {
  service: OwnedJobsService;
  /** Null while no context is ready: nothing is read. */
  owner: Acting | null;
  /** Reads this one announcement instead of pages. */
  jobId: string | null;
  initialFilters: OwnedJobsFilters;
}

/** The announcements of one context, page by page. */
export function createOwnedJobs({ service, owner, jobId, initialFilters }: OwnedJobsOptions) {
  const state = createSnapshot<OwnedJobsState>({
    phase: owner ? 'loading' : 'waiting',
    data: null,
    canManage: false,
    uncertain: false,
    generation: 0,
    filters: initialFilters,
    cursors: atFirstPage,
    selected: null,
    notice: null,
  });
  const now = state.getSnapshot;
  let isOver = false;
  const isLive = () => !isOver;
  const reads = createLatest(isLive);

  /** What is on screen stays, unless it may no longer be seen or no longer be true. */
  function fail(error: unknown, uncertain = false): void {
    // A refused read or an uncertain outcome clears the data; after any other failure the page
    // stays visible under the error, though without the right to manage it.
    const data = uncertain || isRefusedRead(error) ? null : now().data;
    state.patch({ phase: 'error', data, canManage: false, selected: null, uncertain });
  }

  // With a jobId the filters and cursors play no part. Otherwise the last cursor on the stack
  // marks the page to fetch.
  function ask(by: Acting): Promise<NonNullable<OwnedJobsState['data']>> {
    const { filters, cursors } = now();
    return withWriteTimeout<NonNullable<OwnedJobsState['data']>>(() =>
      jobId
        ? service.getOwned({ ...by, job_id: jobId })
        : service.listOwned({
            ...by,
            ...filters,
            cursor: cursors.at(-1),
            limit: ownedJobsPageSize,
          }),
    );
  }

  // `change` is spread last so that it can override the defaults: refresh passes the present data
  // and so keeps the cards, while a new filter leaves data at null.
  async function read(change: Partial<OwnedJobsState> = {}): Promise<void> {
    if (!owner || isOver) return;
    // Taken before the request, so an answer overtaken by a later read, or arriving after dispose,
    // is dropped in both branches.
    const isCurrent = reads.begin();
    state.patch({
      phase: 'loading',
      data: null,
      uncertain: false,
      selected: null,
      generation: now().generation + 1,
      ...change,
    });
    try {
      const data = await ask(owner);
      if (isCurrent()) state.patch({ phase: 'ready', data, canManage: data.can_manage });
    } catch (error) {
      if (isCurrent()) fail(error);
    }
  }

  /** A read would close what is open and begin the form anew: only what may be done with it changes. */
  async function followRights(): Promise<void> {
    const { data, uncertain, generation } = now();
    if (!owner || uncertain) return;
    if (!data) return read();
    // This check does not raise the generation, so a read begun meanwhile makes its answer stale.
    const isCurrent = () => !isOver && now().generation === generation;
    try {
      const { can_manage } = await ask(owner);
      if (!isCurrent()) return;
      // Read again after the wait, as the selection may have changed; writing back the earlier
      // copy would undo that.
      const { data: shown, selected } = now();
      state.patch({
        canManage: can_manage,
        data: shown && { ...shown, can_manage },
        selected: selected && 'job' in selected ? { ...selected, can_manage } : selected,
      });
    } catch (error) {
      // Failures other than a refusal leave the screen and the known rights as they were.
      if (isCurrent() && isRefusedRead(error)) fail(error);
    }
  }

  // Ignored while an action on an announcement is running, since read would reset the selection
  // under it.
  function navigate(change: Partial<OwnedJobsState>): void {
    if (!isActing(now())) void read(change);
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    dispose() {
      isOver = true;
    },
    start() {
      // Generation 0 means nothing was read yet, so repeated calls start one read.
      if (now().generation === 0) void read();
    },
    followRights,
    isAt: (generation: number) => !isOver && now().generation === generation,
    setFilter<K extends keyof OwnedJobsFilters>(key: K, value: OwnedJobsFilters[K]) {
      // Cursors belong to the filters they were fetched with, hence the return to the first page.
      navigate({ filters: { ...now().filters, [key]: value }, cursors: atFirstPage });
    },
    resetFilters: () => navigate({ filters: initialFilters, cursors: atFirstPage }),
    refresh() {
      if (now().phase !== 'loading') navigate({ data: jobId ? null : now().data });
    },
    turnTo(page: number) {
      const { phase, data } = now();
      // The next cursor counts only from a ready page of a list; a single announcement has none.
      // If turnedTo yields no cursors, the call does nothing.
      const next = phase === 'ready' && data && 'jobs' in data ? data.next_cursor : null;
      const cursors = turnedTo(now().cursors, page, next);
      if (cursors) navigate({ cursors });
    },
    // Without an owner there is never a page to choose from.
    ...createSelection({
      service,
      owner: owner!,
      state,
      isLive,
      fail,
      // Goes to read directly, so it is not held back by navigate's check. Leaving out the notice
      // keeps the present one; passing null clears it.
      onChanged: (notice = now().notice) => void read({ cursors: atFirstPage, notice }),
    }),
  });
}
