/*
 * Checks what the job requests send to the backend and with which code they refuse a command. A
 * row names a request, gives a command and states the outcome, which `expectOutcome` compares with
 * what `outcomeOf` returns. An accepted command is written as an object, with the backend function
 * as key and the payload as value; a refused one is a string of status and code. The constants
 * supply valid members, which a row then overrides or leaves out to reach one rule.
 */
import { describe, expect, it } from 'vitest';
import { asCompany, asWorker as me, outcomeOf, version } from '#backend/operation.fixtures.ts';
import { idOf } from '#features/posts/adapter/replies.fixtures.ts';
import { jobRequests } from './jobRequests.records.ts';

/**
 * The name is tied to the keys of `jobRequests`, so a request renamed there shows up in these rows
 * as a type error.
 */
type Row = [name: keyof typeof jobRequests, command: object, outcome: unknown];

/**
 * What a payload keeps of `me`. Commands spread the fixture, expected payloads spread this.
 */
const context = { context_type: 'worker', context_id: 'w1' };
/**
 * The same for commands that spread `asCompany`.
 */
const company = { context_type: 'company', context_id: 'c1' };
/**
 * Both values lie on the lower bound: revision 0 and an id of fifteen letters are refused below.
 */
const attempt = { expected_revision: 1, mutation_id: 'a'.repeat(16) };
/**
 * The scope has to be a real one; 'all', which some filters know, is refused when applying.
 */
const job = { job_request_id: 'j1', opportunity_scope: 'flash' };
/**
 * The id needs the form of an attempt, so a plain word such as 'first' does not pass.
 */
const submission = { expected_revision: 1, submission_id: idOf(1) };

// An edit is recognised by the mere presence of `edit_job_id`. The row that gives it as undefined
// therefore expects INVALID_JOB_ID, and not a new announcement titled 'Cuoco'.
describe('announcements', () => {
  // Spaces are treated in two ways. `context_id` and `mutation_id` go through `anyId`, which trims
  // them, so ' w1 ' is sent as 'w1'; `publication_id` is checked as it stands and a leading space
  // is refused. Unknown members such as `draft` and `page` are dropped, while a null `location` is
  // kept. An `offset` of 0 is accepted but not sent, and 20 is refused because further pages need
  // a cursor.
  it.each<Row>([
    [
      'create',
      {
        ...me,
        context_id: ' w1 ',
        publication_id: idOf(1),
        title: 'Cuoco',
        location: null,
        draft: 1,
      },
      {
        create_job_request: { ...context, publication_id: idOf(1), title: 'Cuoco', location: null },
      },
    ],
    [
      'create',
      { ...me, edit_job_id: 'j1', ...attempt, mutation_id: ` ${idOf(1)} ` },
      { create_job_request: { ...context, edit_job_id: 'j1', ...attempt, mutation_id: idOf(1) } },
    ],
    ['create', { ...me, edit_job_id: undefined, title: 'Cuoco' }, '400 INVALID_JOB_ID'],
    [
      'create',
      { ...me, edit_job_id: 'j1', publication_id: idOf(1) },
      '400 INVALID_JOB_EDIT_ATTEMPT',
    ],
    [
      'create',
      { ...me, edit_job_id: 'j1', ...attempt, expected_revision: 0 },
      '400 INVALID_JOB_REVISION',
    ],
    [
      'create',
      { ...me, edit_job_id: 'j1', ...attempt, mutation_id: 'a'.repeat(15) },
      '400 INVALID_JOB_MUTATION_ID',
    ],
    [
      'create',
      { ...me, publication_id: idOf(1), mutation_id: idOf(2) },
      '400 INVALID_JOB_PUBLICATION',
    ],
    ['create', { ...me, publication_id: ` ${idOf(1)}` }, '400 INVALID_JOB_PUBLICATION_ID'],
    ['create', { ...me, context_type: 'guest' }, '400 INVALID_JOB_CONTEXT'],
    [
      'manage',
      { ...me, offset: 0, limit: 20, page: 1 },
      { manage_job_request: { action: 'list', ...context, limit: 20 } },
    ],
    ['manage', { ...me, offset: 20 }, '400 JOB_CURSOR_REQUIRED'],
    [
      'manage',
      { ...me, action: 'close', job_id: 'j1', expected_revision: 2 },
      { manage_job_request: { action: 'close', ...context, job_id: 'j1', expected_revision: 2 } },
    ],
    [
      'manage',
      { ...me, action: 'confirm_active', job_id: 'j1', expected_revision: 2 },
      '400 INVALID_JOB_MUTATION_ID',
    ],
    ['manage', { ...me, action: 'get' }, '400 INVALID_JOB_ID'],
    ['manage', { ...me, action: 'delete' }, '400 INVALID_JOB_ACTION'],
    ['hub', {}, '501 JOB_CAPABILITY_NOT_MIGRATED'],
  ])('%s %j', expectOutcome);
});

// Unlike the announcements above, these requests refuse members they do not know: `radius` when
// exploring, `match_id` when listing matches, `context_type` in the catalog.
describe('discovery, matches and collective agreements', () => {
  // A blank `context_id` gets the code of the context, while a missing scope gets the general code
  // of discovery. In the catalog, `query` and `search` agree and become one filter, `companyId` is
  // sent as `company_id`, and `expected_account_id` is accepted without becoming part of the
  // payload.
  it.each<Row>([
    [
      'explore',
      { ...me, opportunity_scope: 'flash', job_id: 'j1' },
      { get_explore_jobs: { ...context, opportunity_scope: 'flash', job_id: 'j1' } },
    ],
    ['explore', me, '400 INVALID_JOB_DISCOVERY'],
    ['explore', { ...me, opportunity_scope: 'flash', radius: 5 }, '400 INVALID_JOB_DISCOVERY'],
    ['explore', { ...me, opportunity_scope: 'flash', context_id: ' ' }, '400 INVALID_JOB_CONTEXT'],
    [
      'instantMatches',
      { ...me, action: 'interest', match_id: 'm1' },
      { manage_instant_matches: { action: 'interest', ...context, match_id: 'm1' } },
    ],
    ['instantMatches', { ...me, action: 'confirm' }, '400 INVALID_MATCH_ID'],
    ['instantMatches', { ...me, action: 'list', match_id: 'm1' }, '400 INVALID_MATCH_PAYLOAD'],
    [
      'catalog',
      {
        query: 'edili',
        search: 'edili',
        companyId: 'c1',
        company_only: true,
        expected_account_id: 'a1',
      },
      {
        get_collective_agreement_catalog: { search: 'edili', company_id: 'c1', company_only: true },
      },
    ],
    ['catalog', { query: 'edili', search: 'legno' }, '400 CONFLICTING_CATALOG_FILTER'],
    ['catalog', { company_id: ' ' }, '400 INVALID_COMPANY_CONTEXT'],
    ['catalog', { company_only: true }, '400 COMPANY_SCOPE_REQUIRED'],
    ['catalog', { context_type: 'worker' }, '400 INVALID_CATALOG_PAYLOAD'],
  ])('%s %j', expectOutcome);
});

// The order of the parts decides which code a command with several faults gets. A worker's offer
// lacks the recipient and the job too, yet is told COMPANY_OFFER_REQUIRED, because that check
// stands first.
describe('applications', () => {
  // A null `cursor` is passed on as null here, whereas the list of saved jobs leaves it out.
  // Starting a conversation takes the context and the application id alone, so even an empty
  // `text` is refused. The status row keeps a valid attempt, which leaves 'in_attesa' as the sole
  // reason for its refusal.
  it.each<Row>([
    [
      'apply',
      { ...me, ...job, ...submission, message: 'Ciao' },
      {
        manage_job_applications: {
          action: 'apply',
          ...context,
          ...job,
          ...submission,
          message: 'Ciao',
        },
      },
    ],
    [
      'apply',
      { ...me, ...job, ...submission, submission_id: 'first' },
      '400 INVALID_APPLICATION_ATTEMPT',
    ],
    [
      'apply',
      { ...me, ...job, ...submission, expected_revision: 0 },
      '400 INVALID_APPLICATION_REVISION',
    ],
    ['apply', { ...me, ...job, opportunity_scope: 'all' }, '400 INVALID_APPLICATION_SCOPE'],
    ['offer', { ...me, ...submission }, '400 COMPANY_OFFER_REQUIRED'],
    ['offer', { ...asCompany, ...job, ...submission }, '400 INVALID_OFFER_RECIPIENT'],
    [
      'existingOffer',
      { ...asCompany, ...job, worker_profile_id: 'w1' },
      {
        manage_job_applications: {
          action: 'existing_offer',
          ...company,
          ...job,
          worker_profile_id: 'w1',
        },
      },
    ],
    [
      'applications',
      { ...me, application_id: 'p1' },
      { manage_job_applications: { action: 'get', ...context, application_id: 'p1' } },
    ],
    ['applications', { ...me, application_id: 'p1', limit: 20 }, '400 INVALID_APPLICATION_PAYLOAD'],
    [
      'applications',
      { ...me, direction: 'all', cursor: null },
      { manage_job_applications: { action: 'list', ...context, direction: 'all', cursor: null } },
    ],
    [
      'updateApplication',
      { ...me, application_id: 'p1', ...attempt, status: 'in_attesa' },
      '400 INVALID_APPLICATION_STATUS',
    ],
    [
      'applicationConversation',
      { ...me, application_id: 'p1', text: '' },
      '400 INVALID_APPLICATION_CHAT',
    ],
    ['applicationConversation', { ...me, application_id: '' }, '400 INVALID_APPLICATION_ID'],
  ])('%s %j', expectOutcome);
});

// These rows pin the bounds of job activity, whose rules stand apart from those of announcements
// and applications.
describe('saved jobs, interests and hubs', () => {
  // Revision 0 is valid here, whereas an edit or an application starts at 1.
  const mark = {
    job_id: 'j1',
    mutation_id: idOf(1),
    expected_write_version: version,
    expected_revision: 0,
  };
  // An empty list of job ids is a valid question, but 101 ids are too many, as is a limit of 51. A
  // cursor may be null, which sends none, but not an empty object. A hub needs its scope, and the
  // company hub refuses a worker. An id of 36 capital letters has the length of a UUID but not its
  // form, so length alone is not enough.
  it.each<Row>([
    [
      'setSavedJob',
      { ...me, ...mark, saved: true },
      { manage_job_activity: { action: 'save', ...context, ...mark, saved: true } },
    ],
    [
      'setSavedJob',
      { ...me, ...mark, mutation_id: 'A'.repeat(36), saved: true },
      '400 INVALID_JOB_ACTIVITY_CAS',
    ],
    [
      'setJobInterest',
      { ...me, ...mark, interested: true, source: 'mail' },
      '400 INVALID_JOB_ACTIVITY_CAS',
    ],
    [
      'getJobInterests',
      { ...me, job_ids: [] },
      { manage_job_activity: { action: 'interests', ...context, job_ids: [] } },
    ],
    [
      'getJobInterests',
      { ...me, job_ids: Array.from({ length: 101 }, String) },
      '400 INVALID_JOB_ACTIVITY_IDS',
    ],
    [
      'getSavedJobs',
      { ...me, cursor: null },
      { manage_job_activity: { action: 'list_saved', ...context } },
    ],
    ['getSavedJobs', { ...me, cursor: {} }, '400 INVALID_JOB_ACTIVITY_CURSOR'],
    ['getSavedJobs', { ...me, limit: 51 }, '400 INVALID_JOB_ACTIVITY_LIMIT'],
    ['getSavedJobs', { ...me, expected_account_id: undefined }, '400 INVALID_JOB_ACTIVITY'],
    ['getWorkHub', me, '400 INVALID_JOB_ACTIVITY_SCOPE'],
    [
      'getWorkHub',
      { ...me, opportunity_scope: 'career', cursor: { id: 'j1' }, work_path: 'internship' },
      {
        manage_job_activity: {
          action: 'hub',
          ...context,
          opportunity_scope: 'career',
          cursor: { id: 'j1' },
          work_path: 'internship',
        },
      },
    ],
    ['getCompanyHub', me, '400 COMPANY_CONTEXT_REQUIRED'],
  ])('%s %j', expectOutcome);
});

/**
 * Declared as a function so that it is hoisted: the tables above use it before this line is
 * reached.
 */
function expectOutcome(name: keyof typeof jobRequests, command: object, outcome: unknown) {
  // `toEqual` treats a member that is undefined like an absent one, so these rows do not tell the
  // two apart.
  expect(outcomeOf(jobRequests[name], command)).toEqual(outcome);
}
