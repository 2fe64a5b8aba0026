/*
 * Builds the requests that publish, edit and manage announcements. Publishing and editing send the
 * same fields to the same backend function and differ in the parts that identify the attempt.
 * Managing picks its parts by action and lists when none is given.
 */
import { anyId, passed } from '#backend/commandParts.records.ts';
import {
  byAction,
  given,
  needed,
  type OperationChoice,
  type Part,
  refused,
  rpc,
  unsent,
} from '#backend/operation.records.ts';
import { attemptId, oneOf } from '#core/data/exact.ts';
import { jobContext, jobRevisionAttempt, revision } from './jobParts.records.ts';

/** Of an announcement; the form checks them. */
export const jobPublicationFields = [
  'title',
  'description',
  'category',
  'location',
  'date',
  'date_end',
  'time_start',
  'time_end',
  'opportunity_scope',
  'contract_type',
  'employment_regime',
  'conditions',
  'specific_requirements',
  'required_skills',
  'workers_needed',
  'compensation_min',
  'compensation_max',
  'compensation_period',
  'collective_agreement_id',
  'collective_agreement_level_id',
  'expected_agreement_revision',
  'expected_level_revision',
  'expected_company_link_revision',
  'ccnl_not_applicable_reason',
  'superminimum_monthly',
  'superminimum_absorbable',
  'variable_compensation_note',
  'experience_requirement',
  'min_experience_years',
  'training_provided',
  'open_to_junior',
  'open_to_career_switcher',
  'urgency',
  'latitude',
  'longitude',
  'location_coordinates_confirmed',
] as const;

/** Members that say nothing to the backend are left out. */
const request = (name: string, refusal: string, ...parts: readonly Part[]) =>
  rpc(name, refusal, [...jobContext('INVALID_JOB_CONTEXT'), ...parts], { members: 'any' });

const publication = (...attempt: readonly Part[]) =>
  request(
    'create_job_request',
    'INVALID_JOB_PUBLICATION',
    ...attempt,
    passed(...jobPublicationFields),
  );
/**
 * Unknown members are dropped silently, so members of an edit have to be refused by name;
 * otherwise a half-formed edit would go out as a new announcement.
 */
const publish = publication(
  refused(['mutation_id', 'expected_revision'], 'INVALID_JOB_PUBLICATION'),
  needed('publication_id', attemptId, 'INVALID_JOB_PUBLICATION_ID'),
);
/**
 * The revision and the mutation id tie the edit to the announcement as it was read. A
 * `publication_id` is refused, as it would give one command two attempt ids.
 */
const edit = publication(
  refused(['publication_id', 'expected_updated_date'], 'INVALID_JOB_EDIT_ATTEMPT'),
  anyId('edit_job_id', 'INVALID_JOB_ID'),
  ...jobRevisionAttempt,
);

/**
 * No action is set here; `byAction` adds the one it has chosen.
 */
const own = (...parts: readonly Part[]) =>
  request('manage_job_request', 'INVALID_JOB_ACTION', ...parts);
const jobId = anyId('job_id', 'INVALID_JOB_ID');

/**
 * Pages follow a cursor. An `offset` of 0 means the first page and is accepted without being sent,
 * while 20 is refused with JOB_CURSOR_REQUIRED. Closing needs just the revision, but confirming
 * also needs a mutation id.
 */
export const publicationRequests = {
  // An edit whose id got lost must not become a second announcement.
  create: (command) => (Object.hasOwn(command, 'edit_job_id') ? edit : publish),
  manage: byAction(
    {
      list: own(
        passed('limit', 'cursor', 'status', 'scope', 'category', 'search'),
        unsent(given('offset', oneOf(0), 'JOB_CURSOR_REQUIRED')),
      ),
      get: own(jobId),
      close: own(jobId, revision('INVALID_JOB_REVISION')),
      confirm_active: own(jobId, ...jobRevisionAttempt),
    },
    'INVALID_JOB_ACTION',
    { usual: 'list' },
  ),
} satisfies Record<string, OperationChoice>;
