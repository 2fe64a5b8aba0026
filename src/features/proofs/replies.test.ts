/*
 * Checks how strictly replies about proofs are read. The table test sends a sample reply through
 * each call and compares the members it insists on with an exact list, so a new demand fails as
 * surely as a dropped one. Two further tests cover the participation reply and what a visitor may
 * see of a reference's author. All of them build on the sample objects at the top, which they
 * spread and override without changing them.
 */
import { expect, it, vi } from 'vitest';
import type { Call } from '#backend/call.records.ts';
import { demandedOf } from '#backend/mutations.fixtures.ts';
import { version } from '#backend/operation.fixtures.ts';
import {
  everyKey,
  participationOf,
  radarConsentCalls,
  radarMatchingKeys,
} from '#features/network/consent/radarConsent.records.ts';
import { evidenceCalls } from './evidence/evidenceCommands.records.ts';
import { practicalTestCalls } from './practical/testCalls.records.ts';
import { referenceCalls } from './references/referenceCommands.records.ts';

/**
 * One record, so that a table row can name its call by key and the type checks that name.
 */
const calls = {
  ...evidenceCalls,
  ...radarConsentCalls,
  getReferences: referenceCalls.getData,
  getCompanyManagement: practicalTestCalls.getCompanyManagement,
  manageTest: practicalTestCalls.manage,
};
const worker = { context_type: 'worker', context_id: 'w1' } as const;
const consent = { visibility: 'public', use_for_matching: true };
const author = { ...worker, name: 'Sara', avatar: 'sara.jpg' };
/**
 * Still a request, hence the empty text and `is_public: false`; the visitors' test below overrides
 * these.
 */
const reference = {
  ...{ id: 'r1', revision: 1, status: 'requested', is_public: false, reference_text: '' },
  ...{ independent_skill_verification: false, is_verified_relationship: true, author },
  ...{ highlighted_skills: ['HACCP'], target_name: 'Luca' },
};
/**
 * An owner's reply: the context and the author of the row to write are both the worker `w1`, as
 * `ownerReferences` requires. Two table rows share it and look at different lists.
 */
const references = {
  ...{ ok: true, source_scope: 'connections', context: worker, is_owner: true },
  ...{ received: [], to_write: [reference], coverage: { connections: true, agreements: false } },
  eligible_authors: [
    { ...author, reference_revision: 0, relationship_source: 'connection', reference_status: '?' },
  ],
};
const preference = {
  ...{ ...worker, participation: 'paused', consent_version: 'a later one' },
  matching_permissions: everyKey(radarMatchingKeys, true),
};

// Columns are the case's name, the call, the command, a reply, the path prefix to look under and
// the members expected there. Members such as `title`, `skill_name` or `target_name` are in the
// replies but not in the lists, which shows that a reply may do without them.
it.each<[string, keyof typeof calls, object, object, string, string]>([
  [
    'a changed link',
    'manageEvidence',
    { action: 'update', source_scope: 'profile', link_id: 'l1' },
    { ok: true, source_scope: 'profile', link: { id: 'l1', skill_key: 'haccp', ...consent } },
    'link.',
    'id',
  ],
  [
    'a link taken back',
    'manageEvidence',
    { action: 'unlink', source_scope: 'profile', link_id: 'l1' },
    {
      ...{ ok: true, source_scope: 'profile' },
      link: {
        ...{ id: 'l1', verification_status: 'revoked', visibility: 'private' },
        ...{ use_for_matching: false, skill_name: 'HACCP' },
      },
    },
    'link.',
    'id verification_status visibility use_for_matching',
  ],
  [
    'the consent to a test',
    'manageTest',
    { action: 'consent_matching', practical_test_id: 't1', expected_revision: 3, ...consent },
    {
      success: true,
      item: {
        ...{ id: 't1', worker_context_type: 'worker', worker_context_id: 'w1', ...consent },
        ...{ revision: 4, status: 'verified', title: 'Menu' },
      },
    },
    'item.',
    'id worker_context_type worker_context_id visibility use_for_matching revision',
  ],
  [
    'the right to a company’s tests',
    'getCompanyManagement',
    { companyId: 'c1' },
    {
      ...{ ok: true, company: { id: 'c1', name: 'Edilnord' } },
      permissions: { role: 'recruiter', can_view: true, can_edit_profile: false },
    },
    '',
    'ok company company.id permissions permissions.role permissions.can_view',
  ],
  [
    'a reference to write',
    'getReferences',
    { source_scope: 'connections' },
    references,
    'to_write.0.',
    'id revision status is_public reference_text independent_skill_verification is_verified_relationship author author.context_type author.context_id author.name highlighted_skills highlighted_skills.0',
  ],
  [
    'somebody to ask for a reference',
    'getReferences',
    { source_scope: 'connections' },
    references,
    'eligible_authors.0.',
    'context_type context_id name reference_revision relationship_source',
  ],
  [
    'the participation',
    'manageRadarPreferences',
    { action: 'update', participation: 'paused' },
    { ok: true, preference, consent_history: [{}] },
    'preference.',
    'context_type context_id participation',
  ],
])('%s: demands no more than it needs', (_what, name, command, reply, place, members) => {
  // The calls have different question and reply types, so the row is widened to one that takes any
  // object.
  const row = calls[name] as Call<object, unknown>;
  // The worker's context is spread first and completes each command. Paths outside the prefix are
  // dropped and the prefix is cut off: under `to_write.0.`, the path `to_write.0.author.name`
  // becomes `author.name`.
  const demanded = demandedOf(row, { ...worker, ...command }, reply)
    .filter((path) => path.startsWith(place))
    .map((path) => path.slice(place.length));
  // Both sides are sorted, so the order of the members in the table has no meaning.
  expect(demanded.toSorted()).toEqual(members.split(' ').toSorted());
});

it('offers the participation to a worker who may change it, whatever else is missing', () => {
  // Keeps warnings raised while reading out of the test's output.
  vi.spyOn(console, 'warn').mockReturnValue();
  const reply = { ok: true, can_manage: true, preference_revision: version, preference };
  // `toBe` asks for the very same object: the reply is handed back, not rebuilt.
  expect(participationOf(reply)).toBe(reply);
  const refused = expect.objectContaining({ code: 'INVALID_SETTINGS_RADAR_RECEIPT' });
  // The same reply with `can_manage` turned off must throw, so the right to change decides here,
  // not the shape of the rest.
  expect(() => participationOf({ ...reply, can_manage: false })).toThrow(refused);
});

it('shows visitors a reference whose author comes without a portrait, and none that has one', () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  // Overrides what the visitors' rule looks at: accepted, public, backed by a connection and about
  // `w1`. The sentence has 30 characters with its final space, so four of them make 120, above the
  // minimum of 80.
  const said = {
    ...{ ...reference, status: 'accepted', is_public: true, verification_source: 'connection' },
    ...{ target_context_type: 'worker', target_context_id: 'w1' },
    reference_text: 'Ha tenuto la cucina con cura. '.repeat(4),
  };
  // `by` adds to the author or overrides it, and everything else stays fit for visitors, so the
  // portrait alone decides. The two lists are emptied because a visitor's reply may not fill them,
  // and `view_mode` selects that rule.
  const read = (by: object) =>
    referenceCalls.getData.read(
      {
        ...{ ...references, is_owner: false, to_write: [], eligible_authors: [] },
        received: [{ ...said, author: { ...worker, name: 'Sara', ...by } }],
      },
      { ...worker, source_scope: 'connections', view_mode: 'authenticated_visitor' },
    );
  expect(read({}).received).toHaveLength(1);
  // A null portrait counts as left out, just like a missing one.
  expect(read({ avatar: null }).received).toHaveLength(1);
  const refused = expect.objectContaining({ code: 'INVALID_REFERENCE_RECEIPT' });
  // One portrait refuses the entire reply; the reference is not merely dropped from the list.
  expect(() => read({ avatar: 'sara.jpg' })).toThrow(refused);
});
