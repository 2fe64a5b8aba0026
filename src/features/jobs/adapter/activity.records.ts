/*
 * Describes the commands for saved jobs, interests and hubs, all sent to one backend function.
 * Each request fixes its action, then adds the parts for the acting profile and its own, and the
 * parts name the error code for a bad value.
 */
import { actor, passed, unchanged } from '#backend/commandParts.records.ts';
import {
  always,
  check,
  given,
  needed,
  type Operation,
  type Part,
  part,
  rpc,
} from '#backend/operation.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import {
  contextIdText,
  flag,
  integer,
  list,
  oneOf,
  opportunityScope,
  record,
  type Rule,
  text,
} from '#core/data/exact.ts';

const request = (action: string, ...parts: readonly Part[]) =>
  rpc('manage_job_activity', 'INVALID_JOB_ACTIVITY', [
    always({ action }),
    ...actor('INVALID_JOB_ACTIVITY'),
    ...parts,
  ]);

/**
 * A constant tuple, so that it can be spread as the arguments of either `given` or `needed`.
 */
const scope = ['opportunity_scope', opportunityScope, 'INVALID_JOB_ACTIVITY_SCOPE'] as const;

/** Null asks for the first page, as does none. */
const page = (cursor: Rule<unknown>) => [
  given('limit', integer(1, 50), 'INVALID_JOB_ACTIVITY_LIMIT'),
  part(['cursor'], (command) => {
    if (command.cursor === undefined || command.cursor === null) return {};
    // The form of a cursor depends on the list: a text for saved jobs, a record for the work hub.
    if (!cursor(command.cursor)) throw createBackendError(400, 'INVALID_JOB_ACTIVITY_CURSOR');
    return { cursor: command.cursor };
  }),
];

/**
 * One code for all that a change must carry: job, expected state, wanted flag and, for an
 * interest, its source.
 */
const stale = 'INVALID_JOB_ACTIVITY_CAS';
/** Every command names the state that is wanted. */
const mark = (wanted: string) => [
  needed('job_id', contextIdText, stale),
  ...unchanged(stale, integer(0, Number.MAX_SAFE_INTEGER - 1)),
  needed(wanted, flag, stale),
];

/**
 * The scope is optional for saved jobs but required for the work hub.
 */
export const activityRequests = {
  getSavedJobs: request('list_saved', given(...scope), ...page(text())),
  getJobInterests: request(
    'interests',
    needed('job_ids', list(contextIdText, 100), 'INVALID_JOB_ACTIVITY_IDS'),
  ),
  setSavedJob: request('save', ...mark('saved')),
  setJobInterest: request(
    'interest',
    ...mark('interested'),
    needed('source', oneOf('feed', 'search', 'modal', 'recommendation'), stale),
  ),
  getWorkHub: request('hub', needed(...scope), ...page(record), passed('work_path')),
  getCompanyHub: request(
    'company_hub',
    check(({ context_type }) => context_type === 'company', 'COMPANY_CONTEXT_REQUIRED'),
  ),
} satisfies Record<string, Operation>;
