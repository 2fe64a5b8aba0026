/*
 * Holds the job, owned-job and agreement calls to the least they may insist on in a reply. The
 * table gives a full reply to demandedOf and compares the paths reported below one prefix with a
 * written list, so a reader that starts to need a further member fails here. The two tests after
 * it call read directly, for applications and for saved searches. The fixtures build on one
 * another, from company through answer and page to hub, so a change near the top reaches many
 * rows.
 */
import { expect, it, vi } from 'vitest';
import type { Call } from '#backend/call.records.ts';
import { demandedOf } from '#backend/mutations.fixtures.ts';
import { version } from '#backend/operation.fixtures.ts';
import { agreementCalls } from '../agreements/agreementCalls.records.ts';
import { jobFixture } from '../announcement/job.fixtures.ts';
import { jobCalls } from './jobCalls.records.ts';
import { ownedJobCalls } from './ownedJobs.records.ts';

/**
 * Merged so that a row can name its call by key. A name held by two of the records would be taken
 * from the later one.
 */
const calls = { ...jobCalls, ...ownedJobCalls, ...agreementCalls };
const company = { context_type: 'company', context_id: 'c1' };
const acting = { ...company, expected_account_id: 'a1' };
const answer = { ...company, ok: true };
const write_access = { can_manage: true, version };
/**
 * Later spreads win over the fixture. Of the members added here, isSaved and saved_revision are
 * demanded by getSavedJobs alone, and the others by no row.
 */
const job = {
  ...jobFixture(),
  ...{ activity_confirmation: { state: 'confirmed', confirmed: true, due_at: '2027-01-01' } },
  ...{ required_skills: ['Legno', { skill_name: 'Tornio' }], specific_requirements: [] },
  ...{ isSaved: true, saved_revision: 1 },
};
const last = { has_more: false, next_cursor: null };
const page = { ...answer, ...last, opportunity_scope: 'career', jobs: [job] };

/**
 * In hub a count is null under both kinds of section: applications may be read, agreements may
 * not.
 */
const right = { supported: true, can_read: true, can_manage: true };
const none = { supported: false, can_read: false, can_manage: false };
const hub = {
  ...page,
  ...{ userProfile: null, activeCompany: { id: 'c1', name: 'Ferrero' }, write_access },
  stats: { own_jobs: 1, applications: null, agreements: null, stored_matches: 0 },
  sections: { jobs: right, applications: right, stored_matches: right, agreements: none },
};

const worker = { context_type: 'worker', context_id: 'w1', name: 'Anna', avatar: 'a.jpg' };
/**
 * The acting company owns the job and w1 sent the application, hence author and applicant are the
 * same and the direction is received. The ids repeat those of worker and company, so they have to
 * change together.
 */
const application = {
  ...{ id: 'p1', revision: 1, opportunity_scope: 'career', status: 'in_attesa' },
  ...{ application_type: 'application', job_request_id: 'j1', message: '' },
  ...{ applicant_context_type: 'worker', applicant_context_id: 'w1' },
  ...{ job_author_context_type: 'company', job_author_context_id: 'c1' },
  ...{ author_context_type: 'worker', author_context_id: 'w1' },
  ...{ actor_is_job_owner: true, direction: 'received', can_decide: true, can_accept: true },
  ...{ chat_available: false, can_open_chat: false },
  ...{ can_create_agreement: false, can_view_agreements: false },
  ...{ job, applicant: worker, job_owner: company, created_date: '2027-01-01T10:00:00' },
};

const agreement = {
  ...{ id: 'g1', revision: 2, status: 'accepted', actions: ['dispute'], redacted: false },
  ...{ worker_context_type: 'worker', worker_context_id: 'w1', role: 'employer' },
  ...{ employer_context_type: 'company', employer_context_id: 'c1', counterpart: worker },
  ...{ title: 'Inventario', opportunity_scope: 'flash', terms: { unit_amount: '12.50' } },
  ...{ document_snapshot: { ccnl: { name: 'Legno' } }, document_sha256: version },
  ...{ events: [{ action: 'create', at: '2027-01-01', revision: 1 }], notes: '' },
};

/**
 * Split at single spaces when compared. The create row cuts ' title' with its leading space, since
 * a space left over would become an empty name in the list.
 */
const wholeJob = 'id revision status opportunity_scope author_context_type author_context_id title';

// A row holds the call, what its command adds to acting, the reply, the prefix to look below, and
// the names demanded there. An empty prefix, as for catalog, compares every path of the reply.
it.each<[keyof typeof calls, object, object, string, string]>([
  [
    'explore',
    { opportunity_scope: 'career' },
    { ...page, applications_available: true },
    'jobs.0.',
    `${wholeJob} _author _author.context_type _author.context_id _author.name`,
  ],
  ['listOwned', {}, { ...page, can_manage: true }, 'jobs.0.', wholeJob],
  ['getOwned', { job_id: 'j1' }, { ...answer, can_manage: true, job }, 'job.', wholeJob],
  ['create', {}, { ok: true, replayed: false, job }, 'job.', wholeJob.replace(' title', '')],
  [
    'getWorkHub',
    { opportunity_scope: 'career' },
    hub,
    'jobs.0.',
    'id revision opportunity_scope title',
  ],
  [
    'getSavedJobs',
    {},
    { ...answer, ...last, jobs: [job], write_access },
    'jobs.0.',
    'id revision opportunity_scope title isSaved saved_revision',
  ],
  ['applications', { application_id: 'p1' }, { ...answer, application }, 'application.job.', 'id'],
  [
    'catalog',
    {},
    {
      ...{ ok: true, has_more: false, next_cursor: null },
      agreements: [{ id: 'k1', name: 'Legno', company_link: { company_id: 'c1' } }],
      levels_by_agreement: { k1: [{ id: 'l1', minimum_monthly_gross: '1654.41' }] },
    },
    '',
    'ok has_more agreements agreements.0 agreements.0.id',
  ],
  [
    'manageAgreements',
    { action: 'get', agreement_id: 'g1' },
    { ...answer, agreement },
    'agreement.',
    'id revision status actions actions.0 redacted worker_context_type worker_context_id role employer_context_type employer_context_id title opportunity_scope terms document_snapshot document_sha256 events',
  ],
])('%s: demands no more than it needs', (name, command, reply, place, members) => {
  const row = calls[name] as Call<object, unknown>;
  // With the prefix 'jobs.0.' the path 'jobs.0.id' becomes 'id', while 'ok' is dropped and so not
  // compared in that row.
  const demanded = demandedOf(row, { ...acting, ...command }, reply)
    .filter((path) => path.startsWith(place))
    .map((path) => path.slice(place.length));
  // Both sides are sorted, so order does not count, but a missing, extra or repeated name does.
  expect(demanded.toSorted()).toEqual(members.split(' ').toSorted());
});

/**
 * Matches on the code alone; the wording of the error may change freely.
 */
const refused = expect.objectContaining({ code: 'INVALID_APPLICATION_RESPONSE' });

// The row above reads one application that has a message. Here the same item comes in a list,
// where it must have none.
it('keeps apart what a list and a detail of applications say', () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { message: _none, ...listed } = application;
  const read = (item: object) =>
    jobCalls.applications.read({ ...answer, ...last, items: [item] }, { ...acting } as never);
  expect(read({ ...listed, job: { id: 'j1' } }).items).toHaveLength(1);
  // Even empty text is refused, so it is the presence of a message that counts, not what it says.
  for (const message of ['', null, 5]) expect(() => read({ ...listed, message })).toThrow(refused);
});

it('takes saved searches that say more than is known here', () => {
  const owner = { ...company, search_type: 'workers' };
  const stamps = { created_date: '2027-01-01T10:00:00Z', updated_date: '2027-01-01T10:00:00Z' };
  const search = { ...owner, ...stamps, id: 's1', name: 'Legno', status: 'active', revision: 1 };
  // The empty filters would not do for using the search, yet they must not keep the inventory from
  // being read.
  const inventory = {
    ...{ ...owner, ok: true, function_version: 'supabase-saved-searches-v3', write_access },
    ...{ inventory_revision: 1, searches: [{ ...search, filters: {}, matches_count: 3 }] },
  };
  const command = { ...acting, ...owner, action: 'list' } as never;
  // toBe asks for the very object that came in, so members not known to the reader, such as
  // matches_count, are still on it.
  expect(jobCalls.manageSavedSearches.read(inventory, command)).toBe(inventory);
});
