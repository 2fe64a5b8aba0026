/*
 * Reads job announcements for sharing, either a page of search results or the single one a message
 * points to. Both go through `checkPage`, which ties the reply to the scope and kind that were
 * asked for before a job is handed on. A reply that does not fit fails with
 * `INVALID_JOB_DISCOVERY`.
 */
import {
  also,
  checkReply,
  anything,
  flag,
  having,
  list,
  oneOf,
  optional,
} from '#core/data/exact.ts';
import { actingAs, type PostScope } from '#core/identity/actingScope.ts';
import { publicJob } from '#features/jobs/announcement/job.records.ts';
import type { JobReference, JobService } from './sharedJob.records.ts';

/**
 * The shape is built anew for each call because its literals come from the request: the context
 * must be the reader's, and a career job does not pass in a search for flash jobs.
 */
function checkPage(reply: unknown, scope: PostScope, kind: JobReference['opportunityScope']) {
  const page = having({
    ok: oneOf(true),
    context_type: oneOf(scope.contextType),
    context_id: oneOf(scope.contextId),
    jobs: list(
      also(publicJob, (job) => job.opportunity_scope === kind),
      20,
    ),
    has_more: flag,
    next_cursor: optional(anything),
  });
  // The page may come bare or wrapped in `data`.
  return checkReply(page, (reply as { data?: unknown }).data ?? reply, 'INVALID_JOB_DISCOVERY');
}

export interface JobSearch {
  opportunity_scope: JobReference['opportunityScope'];
  search: string;
  cursor?: unknown;
}

export async function searchJobs(service: JobService, scope: PostScope, search: JobSearch) {
  // The limit is the same 20 that `checkPage` gives its list, so the two have to change together.
  // It comes last, so `search` cannot override it.
  const reply: unknown = await service.explore({ ...actingAs(scope), ...search, limit: 20 });
  return checkPage(reply, scope, search.opportunity_scope);
}

/** Fails unless the announcement is still open, and visible to this reader. */
export async function readSharedJob(service: JobService, scope: PostScope, job: JobReference) {
  const { id: job_id, opportunityScope: opportunity_scope } = job;
  const reply: unknown = await service.findPublic({
    ...actingAs(scope),
    job_id,
    opportunity_scope,
  });
  const { jobs } = checkPage(reply, scope, opportunity_scope);
  // An empty page means the job cannot be read by this reader, and a single job with another id is
  // no answer either.
  if (jobs.length !== 1 || jobs[0]!.id !== job_id) throw new Error('INVALID_JOB_DISCOVERY');
  return jobs[0]!;
}
