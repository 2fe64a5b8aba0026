/*
 * Builds the requests for applying to a job, offering one, reading and deciding applications, and
 * opening a conversation. Small lists of parts for the job, the attempt and the submission are
 * spread into the requests, so a rule changed in one list changes each request built from it. The
 * conversation has a backend function of its own; the other requests share one and differ by the
 * action they send.
 */
import { anyId, passed } from '#backend/commandParts.records.ts';
import {
  always,
  check,
  needed,
  type OperationChoice,
  type Part,
  rpc,
} from '#backend/operation.records.ts';
import { attemptId, oneOf, opportunityScope } from '#core/data/exact.ts';
import { jobContext, revision } from './jobParts.records.ts';

const refusal = 'INVALID_APPLICATION_PAYLOAD';

const request = (action: string, ...parts: readonly Part[]) =>
  rpc('manage_job_applications', refusal, [
    always({ action }),
    ...jobContext('INVALID_APPLICATION_CONTEXT', refusal),
    ...parts,
  ]);

const job = [
  anyId('job_request_id', 'INVALID_JOB_ID'),
  needed('opportunity_scope', opportunityScope, 'INVALID_APPLICATION_SCOPE'),
];
/** Companies offer one of their jobs to a worker. */
const offered = [
  check(({ context_type }) => context_type === 'company', 'COMPANY_OFFER_REQUIRED'),
  anyId('worker_profile_id', 'INVALID_OFFER_RECIPIENT'),
  ...job,
];
/**
 * The id goes by another name in each use, `submission_id` or `mutation_id`, but its form and the
 * lowest revision, 1, stay the same.
 */
const attempt = (name: string) => [
  revision('INVALID_APPLICATION_REVISION'),
  needed(name, attemptId, 'INVALID_APPLICATION_ATTEMPT'),
];
const submission = [...attempt('submission_id'), passed('message')];
const applicationId = anyId('application_id', 'INVALID_APPLICATION_ID');

const get = request('get', applicationId);
const list = request(
  'list',
  passed('job_request_id', 'opportunity_scope', 'direction', 'limit', 'cursor'),
);

export const applicationRequests = {
  apply: request('apply', ...job, ...submission),
  offer: request('offer', ...offered, ...submission),
  existingApplication: request('existing', ...job),
  existingOffer: request('existing_offer', ...offered),
  // The choice falls before the parts are checked. With `application_id` 'p1' the `get` request
  // applies, which has no part for `limit`, so the two together are refused.
  applications: ({ application_id }) => (application_id ? get : list),
  applicationsForJob: list,
  updateApplication: request(
    'decide',
    applicationId,
    ...attempt('mutation_id'),
    needed('status', oneOf('accettata', 'rifiutata'), 'INVALID_APPLICATION_STATUS'),
  ),
  applicationConversation: rpc('start_application_conversation', 'INVALID_APPLICATION_CHAT', [
    ...jobContext('INVALID_APPLICATION_CONTEXT', 'INVALID_APPLICATION_CHAT'),
    applicationId,
  ]),
} satisfies Record<string, OperationChoice>;
