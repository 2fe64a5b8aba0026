/*
 * Reads replies about an owner's announcements and refuses those that do not answer the command.
 * Each call first checks the shape of the reply, then compares it with the command through its
 * `where` rules; a rule without a code of its own fails with the general one. `manageOwnedJobs`
 * puts the same readers behind one operation and picks among them by action.
 */
import { call, echoes, type Operations } from '#backend/call.records.ts';
import {
  type Checked,
  contextType,
  distinct,
  flag,
  having,
  maybe,
  nullable,
  oneOf,
  text,
  wholeList,
} from '#core/data/exact.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { validateEditReceipt } from '#features/job-publication/rules/receipts.records.ts';
import { isAuthoredBy, jobRequest, type JobStatus } from '../announcement/job.records.ts';
import type { OpportunityScope } from '../discovery/workPaths.records.ts';
import { publicationRequests } from './publication.records.ts';

/**
 * Also given to the rule for the list in a reply, so changing it changes which pages are accepted.
 */
export const ownedJobsPageSize = 20;

const owner = {
  ok: oneOf(true),
  context_type: contextType,
  context_id: text(1),
  /** Whether the role may publish, edit, close and confirm. */
  can_manage: flag,
  /** A company that pauses publishes nothing, nor anything anew. */
  is_paused: maybe(flag),
};

/**
 * The same job twice makes the page invalid. The cursor repeats the context beside the id, which
 * lets it be compared with the command as well.
 */
export const ownedJobsPage = having({
  ...owner,
  jobs: distinct(wholeList(jobRequest, ownedJobsPageSize), ({ id }) => id),
  has_more: flag,
  next_cursor: nullable(having({ context_type: contextType, context_id: text(1), id: text(1) })),
});
export type OwnedJobsPage = Checked<typeof ownedJobsPage>;

export const ownedJobAnswer = having({ ...owner, job: jobRequest });
export type OwnedJobAnswer = Checked<typeof ownedJobAnswer>;

export interface OwnedJobsFilters {
  status: JobStatus | 'all';
  scope: OpportunityScope | 'all';
  category: string;
  search: string;
}

type ListCommand = ProfileTarget &
  Partial<OwnedJobsFilters> & { limit?: number; cursor?: OwnedJobsPage['next_cursor'] };
type JobCommand = ProfileTarget & { job_id: string };
type ChangeCommand = JobCommand & { expected_revision: number };

const refusal = 'INVALID_OWNED_JOBS';
const sameContext = echoes('context_type', 'context_id');
/**
 * Fixes the action in the request, so callers of these operations do not pass it.
 */
const action = <Command extends object>(name: string) =>
  call<Command>(publicationRequests.manage, { action: name });

/**
 * A job of another author fails with the general code; a job of the right author but with another
 * id fails with `wrongJob`.
 */
const oneJob = <Command extends JobCommand>(name: string, wrongJob: string) =>
  action<Command>(name)
    .replies(ownedJobAnswer, refusal)
    .where((reply, command) => sameContext(reply, command) && isAuthoredBy(reply.job, command))
    .where(({ job }, { job_id }) => job.id === job_id, wrongJob);

/**
 * A page and its cursor must agree. If the last job is j1 and more follow, the cursor has to name
 * j1 in the same context; without a cursor `has_more` must be false. Scope and status are compared
 * only when the command narrows them, as a missing filter counts as 'all'. A close sent at
 * revision 1 is believed only if the job comes back as 'cancellata' at revision 2.
 */
export const ownedJobCalls = {
  listOwned: action<ListCommand>('list')
    .replies(ownedJobsPage, refusal)
    .where(
      (page, command) =>
        sameContext(page, command) && page.jobs.every((job) => isAuthoredBy(job, command)),
    )
    .where(({ jobs, has_more, next_cursor: next }, command) =>
      next ? has_more && sameContext(next, command) && next.id === jobs.at(-1)?.id : !has_more,
    )
    .where(
      ({ jobs }, { scope = 'all' }) =>
        scope === 'all' || jobs.every((job) => job.opportunity_scope === scope),
      'INVALID_OWNED_JOB_SCOPE',
    )
    .where(
      ({ jobs }, { status = 'all' }) =>
        status === 'all' || jobs.every((job) => job.status === status),
      'INVALID_OWNED_JOB_STATUS',
    ),
  getOwned: oneJob('get', 'INVALID_JOB_DETAIL'),
  close: oneJob<ChangeCommand>('close', 'INVALID_JOB_CLOSE').where(
    ({ job }, { expected_revision }) =>
      job.status === 'cancellata' && job.revision === expected_revision + 1,
    'INVALID_JOB_CLOSE',
  ),
  confirmActive: action<ChangeCommand & { mutation_id: string }>('confirm_active').readsWith(
    (data, command) =>
      validateEditReceipt(data, command, {
        id: command.job_id,
        revision: command.expected_revision,
      }),
  ),
};

export type OwnedJobsService = Operations<typeof ownedJobCalls>;

/**
 * The keys are the actions as the backend knows them. A command without an action is read as
 * 'list', which matches the usual action of the request.
 */
const callOfAction = {
  list: ownedJobCalls.listOwned,
  get: ownedJobCalls.getOwned,
  close: ownedJobCalls.close,
  confirm_active: ownedJobCalls.confirmActive,
};

/** The four as the one operation of their capability, which the facade takes apart again. */
export const manageOwnedJobs = call<{ action?: keyof typeof callOfAction }>(
  publicationRequests.manage,
).readsWith((data, command) => callOfAction[command.action ?? 'list'].read(data, command as never));
