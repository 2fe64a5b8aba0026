import type { Cursors } from '#core/data/cursorPages.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type { JobTarget } from '#features/job-publication/rules/attempt.records.ts';
import type {
  OwnedJobAnswer,
  OwnedJobsFilters,
  OwnedJobsPage,
} from '#features/jobs/adapter/ownedJobs.records.ts';

export const ownedJobsDefaultFilters: OwnedJobsFilters = {
  status: 'all',
  scope: 'all',
  category: 'all',
  search: '',
};

/** Stored before it is sent, and sent unchanged until the backend has said yes or no. */
export interface JobConfirmAttempt {
  readonly id: string;
  readonly payload: {
    target: JobTarget;
    request: Acting & { job_id: string; expected_revision: number; mutation_id: string };
  };
}

export interface OpenedJob extends OwnedJobAnswer {
  phase: 'ready' | 'closing' | 'confirming';
  pendingConfirmation: JobConfirmAttempt | null;
  /** What the device has stored can never be sent: only discarding it leads on. */
  isStuck?: boolean;
  needsReload?: boolean;
  actionError?: string;
}

export type OwnedJobSelection = { phase: 'loading'; id: string } | OpenedJob;

export interface OwnedJobsState {
  phase: 'waiting' | 'loading' | 'ready' | 'error';
  /** A page, or the one job that was asked for. A page outlives a refresh, also one that failed. */
  data: OwnedJobsPage | OwnedJobAnswer | null;
  /** Outlives the page, so that the buttons do not come and go with every search. */
  canManage: boolean;
  /** The error follows a close that may have been carried out. */
  uncertain: boolean;
  /** Another number for every read. */
  generation: number;
  filters: OwnedJobsFilters;
  cursors: Cursors<OwnedJobsPage['next_cursor']>;
  selected: OwnedJobSelection | null;
  notice: string | null;
}

export const openedJob = ({ selected }: Pick<OwnedJobsState, 'selected'>) =>
  selected?.phase === 'loading' ? null : selected;

export const isActing = ({ selected }: Pick<OwnedJobsState, 'selected'>) =>
  selected?.phase === 'closing' || selected?.phase === 'confirming';

/** Whether it may be edited, closed or confirmed anew. */
export const canAct = (opened: OpenedJob | null): boolean =>
  opened?.phase === 'ready' &&
  opened.can_manage &&
  opened.job.status === 'aperta' &&
  !opened.pendingConfirmation &&
  !opened.isStuck &&
  !opened.needsReload;

/** The search is not counted. */
export const activeFilterCount = ({ status, scope, category }: OwnedJobsFilters) =>
  [status, scope, category].filter((value) => value !== 'all').length;
