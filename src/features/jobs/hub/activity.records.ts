/*
 * Defines the reads and commands for saved jobs and interest marks, and ties each reply to what
 * was asked. The schemas fix the shape of a reply, and the conditions in activityCalls compare it
 * with its query or command. A command carries the revision and write version of an earlier read,
 * and its acknowledgement has to fit both.
 */
import { call, echoes, type Operations } from '#backend/call.records.ts';
import {
  also,
  type Checked,
  contextType,
  count,
  distinct,
  exact,
  flag,
  hash,
  having,
  integer,
  mapOf,
  nullable,
  oneOf,
  type Rule,
  text,
  uuidString,
  whole,
  wholeList,
} from '#core/data/exact.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { isSameContext } from '#core/routing/paths.ts';
import { activityRequests } from '../adapter/activity.records.ts';
import { type ListedJob, listedJob } from '../announcement/job.records.ts';
import type { OpportunityScope } from '../discovery/workPaths.records.ts';

/** `version` is what the next command names as `expected_write_version`. */
export const jobWriteAccess = exact({ can_manage: flag, version: hash });

const answer = {
  ok: oneOf(true),
  context_type: contextType,
  context_id: text(1),
  write_access: jobWriteAccess,
};

const savedMark = having({ isSaved: oneOf(true), saved_revision: integer(1) });
/**
 * The cast only adds the two fields of the mark to the type; it is the combined rule that checks
 * them at run time.
 */
const savedJob = also(listedJob, savedMark) as Rule<ListedJob & Checked<typeof savedMark>>;

export const savedJobsPage = exact({
  ...answer,
  jobs: distinct(wholeList(savedJob, 50), ({ id }) => id),
  has_more: flag,
  next_cursor: nullable(text(1)),
});
export type SavedJobsPage = Checked<typeof savedJobsPage>;

/** Saving and interest share one revision. */
const jobInterest = exact({
  hasInterested: flag,
  isSaved: flag,
  revision: count,
  interestCount: count,
});
export const jobInterestMap = exact({ ...answer, map: whole(mapOf(jobInterest)) });
export type JobInterestMap = Checked<typeof jobInterestMap>;

const ack = {
  ...answer,
  job_id: text(1),
  state: flag,
  revision: integer(1),
  mutation_id: uuidString,
  already_applied: flag,
};
export const savedAck = exact({ ...ack, saved: flag });
export const interestAck = exact({ ...ack, interested: flag });

/**
 * The revision belongs to the marks of one job, the write version to the rights of the context.
 * The mutation id names this one command and must come back in its acknowledgement.
 */
interface Mark extends Acting {
  job_id: string;
  expected_revision: number;
  expected_write_version: string;
  mutation_id: string;
}
type SaveCommand = Mark & { saved: boolean };
type InterestCommand = Mark & {
  interested: boolean;
  source: 'feed' | 'search' | 'modal' | 'recommendation';
};
/**
 * The sender tells the two apart by the presence of the saved key, so an interest command must not
 * carry one.
 */
export type JobActivityCommand = SaveCommand | InterestCommand;

type SavedQuery = Acting & {
  limit?: number;
  cursor?: string | null;
  opportunity_scope?: OpportunityScope;
};

function isSavedPageOf(page: SavedJobsPage, query: SavedQuery): boolean {
  const { jobs, has_more, next_cursor } = page;
  // The 20 applies only when the query names no limit. A query for 30 accepts up to 30 jobs.
  const { limit = 20, cursor, opportunity_scope: scope } = query;
  // A page that promises more must hold a job and name a cursor other than the one it was asked
  // with, or reading on could return to the same page without end. A last page must name no
  // cursor.
  const leadsOn = jobs.length > 0 && next_cursor !== null && next_cursor !== cursor;
  return (
    isSameContext(page, query) &&
    jobs.length <= limit &&
    jobs.every((job) => !scope || job.opportunity_scope === scope) &&
    (has_more ? leadsOn : next_cursor === null)
  );
}

/**
 * A command that expects revision 4 is acknowledged only by revision 5, under the same write
 * version and with the right to manage still held. The already_applied flag is not examined, so a
 * repeated command has to meet the same numbers.
 */
const acknowledges = (reply: Omit<Checked<typeof savedAck>, 'saved'>, command: Mark) =>
  echoes('context_type', 'context_id', 'job_id', 'mutation_id')(reply, command) &&
  reply.revision === command.expected_revision + 1 &&
  reply.write_access.can_manage &&
  reply.write_access.version === command.expected_write_version;

/**
 * The interest map may lack a job that was asked for but may not contain one that was not. A
 * lacking job has no entry in useJobActivity and therefore cannot be marked.
 */
export const activityCalls = {
  getSavedJobs: call<SavedQuery>(activityRequests.getSavedJobs)
    .replies(savedJobsPage, 'INVALID_JOB_ACTIVITY_RECEIPT')
    .where(isSavedPageOf),
  getJobInterests: call<Acting & { job_ids: string[] }>(activityRequests.getJobInterests)
    .replies(jobInterestMap, 'INVALID_JOB_ACTIVITY_RECEIPT')
    .where(isSameContext)
    .where(({ map }, { job_ids }) => Object.keys(map).every((id) => job_ids.includes(id))),
  setSavedJob: call<SaveCommand>(activityRequests.setSavedJob)
    .replies(savedAck, 'INVALID_JOB_ACTIVITY_ACK')
    .where(acknowledges)
    .where((reply, { saved }) => reply.saved === saved && reply.state === saved),
  setJobInterest: call<InterestCommand>(activityRequests.setJobInterest)
    .replies(interestAck, 'INVALID_JOB_ACTIVITY_ACK')
    .where(acknowledges)
    .where(
      (reply, { interested }) => reply.interested === interested && reply.state === interested,
    ),
};
export type JobActivityService = Operations<typeof activityCalls>;
