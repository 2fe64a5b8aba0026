/*
 * Defines what a job search may ask for and which answers are accepted. Filters are checked,
 * completed with defaults, and restored from navigation state only for the same account, session
 * and context. An answer first has to fit the shape of a page; then `isPageOf` ties the page, its
 * jobs and its cursor to the reader and the path asked for. `explore` runs this check on every
 * reply, so its callers receive only pages that passed.
 */
import { call, type Operations } from '#backend/call.records.ts';
import {
  also,
  anything,
  type Checked,
  checkReply,
  contextType,
  distinct,
  flag,
  having,
  maybe,
  nullable,
  oneOf,
  opportunityScope,
  optional,
  text,
  wholeList,
} from '#core/data/exact.ts';
import { isRecord } from '#core/data/guards.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type { ContextType, ScopeRef } from '#core/identity/scope.ts';
import { isSameContext } from '#core/routing/paths.ts';
import { discoveryRequests } from '../adapter/discovery.records.ts';
import { listedJob, publicJob } from '../announcement/job.records.ts';
import { findWorkPath, matchesWorkPath, workPaths } from './workPaths.records.ts';

export const discoveryPageSize = 20;

export const careerAccess = oneOf('all', 'junior', 'career_switcher', 'accessible');
export const workPathId = oneOf(...workPaths.map(({ id }) => id));

/**
 * A work path belongs to one scope, so the two must agree: `internship` together with the scope
 * `flash` is refused.
 */
const discoveryFilters = also(
  having({
    opportunity_scope: opportunityScope,
    category: text(0, 100),
    search: text(0, 200),
    location: text(0, 160),
    career_access: careerAccess,
    work_path: optional(workPathId),
  }),
  ({ work_path, opportunity_scope }) =>
    !work_path || findWorkPath(work_path)?.scope === opportunity_scope,
);
export type DiscoveryFilters = Checked<typeof discoveryFilters>;

/**
 * Also serves as a marker: callers compare by identity with this very object to learn that nothing
 * was restored. It is shared, hence frozen.
 */
export const defaultDiscoveryFilters: DiscoveryFilters = Object.freeze({
  opportunity_scope: 'flash',
  category: 'all',
  search: '',
  location: '',
  career_access: 'all',
});

/** Only the members of a search, with the defaults for those that are left out. */
export function completeFilters(given: Partial<DiscoveryFilters>): DiscoveryFilters {
  const usual = defaultDiscoveryFilters;
  // The scope is settled first because `career_access` below depends on it.
  const { opportunity_scope = usual.opportunity_scope, work_path } = given;
  // `??` keeps an empty string, so a cleared search stays cleared. Career access survives only in
  // the scope `career`: `flash` with `junior` gives `all`. `work_path` is left out altogether when
  // there is none, which keeps the serialised filters equal for equal searches.
  return {
    opportunity_scope,
    category: given.category ?? usual.category,
    search: given.search ?? usual.search,
    location: given.location ?? usual.location,
    career_access: (opportunity_scope === 'career' && given.career_access) || 'all',
    ...(work_path && { work_path }),
  };
}

/** The navigation state that opens /Esplora with a search, for this person and session alone. */
export interface DiscoverySearch {
  accountId: string;
  authGeneration: number;
  contextType: ContextType | null;
  contextId: string | null;
  filters: DiscoveryFilters;
}

/** Gives `defaultDiscoveryFilters` itself when there is nothing to restore. */
export function restoreDiscoveryFilters(
  state: unknown,
  accountId: string,
  scope: ScopeRef,
  authGeneration: number,
): DiscoveryFilters {
  // `oneOf` with a single value demands equality. A state left by another account, an earlier
  // session or another context therefore fails as a whole.
  const ownSearch = having({
    accountId: oneOf(accountId),
    authGeneration: oneOf(authGeneration),
    contextType: oneOf(scope.context_type),
    contextId: oneOf(scope.context_id),
    filters: discoveryFilters,
  });
  // `completeFilters` builds a new object, so even a restored search that equals the defaults
  // differs from them by identity.
  return ownSearch(state) ? completeFilters(state.filters) : defaultDiscoveryFilters;
}

/** Sent back as it came to read the next page. */
const jobCursor = having({
  context_type: contextType,
  context_id: text(1),
  id: text(1),
  opportunity_scope: optional(anything),
  criteria: optional(anything),
  account_id: optional(anything),
});
export type JobCursor = Checked<typeof jobCursor>;

/** What the search and the work hub both answer. */
export const jobPageMembers = {
  ok: oneOf(true),
  context_type: contextType,
  context_id: text(1),
  opportunity_scope: opportunityScope,
  work_path: maybe(text()),
  has_more: flag,
  next_cursor: nullable(jobCursor),
};
/**
 * Looser than the page below in its jobs, and without `applications_available`. `isPageOf` asks
 * for no more than this.
 */
const jobPage = having({ ...jobPageMembers, jobs: wholeList(listedJob) });

/**
 * Job ids must be distinct; the lists use them as keys and `choose` looks a job up by its id.
 */
export const jobDiscoveryPage = having({
  ...jobPageMembers,
  jobs: distinct(wholeList(publicJob, discoveryPageSize), ({ id }) => id),
  applications_available: oneOf(true),
});
export type JobDiscoveryPage = Checked<typeof jobDiscoveryPage>;

type Context = Pick<ScopeRef, 'context_type' | 'context_id'>;
type Path = Pick<DiscoveryFilters, 'opportunity_scope' | 'work_path'>;

/** The page, its jobs and its cursor belong to this reader and to the path that was asked for. */
export function isPageOf(page: Checked<typeof jobPage>, reader: Context, asked: Path): boolean {
  const { opportunity_scope: scope, work_path: path } = asked;
  const { jobs, next_cursor: cursor } = page;
  if (!isSameContext(page, reader) || page.opportunity_scope !== scope) return false;
  if (jobs.some((job) => job.opportunity_scope !== scope)) return false;
  // The path is compared only if one was asked for. Then the page must name it and each job must
  // match it.
  if (path && (page.work_path !== path || !jobs.every((job) => matchesWorkPath(job, path))))
    return false;
  // `has_more` and the cursor go together: both present continues below, both absent is a valid
  // last page, and one without the other is refused.
  if (!page.has_more || !cursor) return !page.has_more && !cursor;
  // The cursor must point at the last job of this page. An empty page that claims to have more
  // fails here, as it has no last job.
  if (!isSameContext(cursor, reader) || cursor.id !== jobs.at(-1)?.id) return false;
  return !path || (criteriaOf(cursor).work_path === path && scopeOf(cursor) === scope);
}

/**
 * The cursor's criteria are accepted unchecked, so anything that is not a record is read as empty.
 */
const criteriaOf = ({ criteria }: JobCursor) => (isRecord(criteria) ? criteria : {});
/**
 * The scope inside the criteria comes first; the one on the cursor itself is the fallback.
 */
export const scopeOf = (cursor: JobCursor) =>
  criteriaOf(cursor).opportunity_scope ?? cursor.opportunity_scope;

/** With `jobId` the answer must be that one job, on whichever work path of its scope. */
export function validateJobDiscoveryReceipt(
  answer: unknown,
  reader: Context,
  asked: Path,
  jobId?: string,
): JobDiscoveryPage {
  // For a single job the work path is dropped from the question, and `has_more` must be false,
  // which by `isPageOf` also rules out a cursor. The length is checked before the first job is
  // read.
  const rule = also(jobDiscoveryPage, (page) =>
    jobId === undefined
      ? isPageOf(page, reader, asked)
      : isPageOf(page, reader, { opportunity_scope: asked.opportunity_scope }) &&
        !page.has_more &&
        page.jobs.length === 1 &&
        page.jobs[0]!.id === jobId,
  );
  // Gives back the answer itself and not a copy; a refused one throws with this code.
  return checkReply(rule, answer, 'INVALID_JOB_DISCOVERY');
}

type ExploreCommand = Acting &
  Path &
  Partial<DiscoveryFilters> & { job_id?: string; limit?: number; cursor?: unknown };

/**
 * The command is passed twice, since it carries both the reader's context and the path asked for.
 * A `job_id` in it switches to the rule for a single job.
 */
export const discoveryCalls = {
  explore: call<ExploreCommand>(discoveryRequests.explore).readsWith((data, command) =>
    validateJobDiscoveryReceipt(data, command, command, command.job_id),
  ),
};

export interface DiscoveryService extends Operations<typeof discoveryCalls> {
  /** A page of that one job; 404 once it is no longer open. */
  findPublic(
    command: Acting & Pick<Path, 'opportunity_scope'> & { job_id: string },
  ): Promise<JobDiscoveryPage>;
}
