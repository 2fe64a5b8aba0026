/*
 * Runs sample replies through the calls for reading and writing a worker's profile and for tax
 * data. The cases show which members a reply cannot do without, how odd values are mended or
 * dropped, and how a refusal differs from a malformed receipt. The samples share their parts, so a
 * change to one of the lists reaches both the public profile and the editor data.
 */
import { expect, it } from 'vitest';
import type { Call } from '#backend/call.records.ts';
import { demandedOf } from '#backend/mutations.fixtures.ts';
import { taxProfileCalls } from '../fiscal/taxProfile.records.ts';
import { workerReadCalls } from './workerReads.records.ts';
import { workerOwnerCalls } from './workerWrites.records.ts';

const worker = { context_type: 'worker', context_id: 'w1' };
const viewing = { viewer_context_type: 'company', viewer_context_id: 'c1' };

/**
 * Spread into education, certifications and portfolio, so that single and multiple files are tried
 * in each of them.
 */
const documents = { file_url: 'https://a.example/1.pdf', file_urls: ['https://a.example/2.pdf'] };
const lists = {
  technical_skills: [{ name: 'CNC', category: 'Legno', level: 'Esperto', years_experience: 4 }],
  languages: [{ name: 'Greco', level: 'B2' }],
  education: [{ id: 'e', level: 'diploma', start_date: '2010-09', current: false, ...documents }],
  certifications: [{ id: 'c', title: 'Patentino', verified: true, ...documents }],
  work_experiences: [{ id: 'x', title: 'Falegname', company: 'Legno', current: true }],
};
const goals = { desired_role: 'Capo', interest_sectors: ['Legno'], willing_to_relocate: true };
const preferences = {
  preferred_location: 'Bari',
  max_distance_km: 30,
  preferred_time_ranges: [{ from: '08:00', to: '12:00' }],
};
const profile = {
  id: 'w1',
  full_name: 'Sara',
  rating: 4.5,
  career_goals: goals,
  social_links: { website: 'https://sara.example' },
};
/**
 * Here the lists sit under `sections`, while the editor sample below has them directly on the
 * profile.
 */
const publicProfile = {
  ok: true,
  publicView: true,
  isOwner: false,
  viewMode: 'authenticated_visitor',
  previewAsVisitor: false,
  profile,
  sections: { ...lists, portfolio: [{ id: 'p', title: 'Tavolo', ...documents }] },
  sectionAccess: { posts: true, spotify: false },
  availability: { available_for_flash: true, flash_profile: { hourly_rate: 20 }, preferences },
  contactInfo: { email: 'sara@example.it' },
  counts: { connections: 3, radar: null, experiences: 1 },
  presence: { can_view: true, is_online: false },
  reviewsSummary: { count: 1, latest: [{ id: 'r', reviewer_name: 'Edil', rating: 5 }] },
  viewerRelationship: { available: true, is_self: false, connection_status: 'none' },
};
/**
 * `worker` gives the profile the same `context_id` as the context, and `id` is `w1` too; the
 * editor rule refuses the reply if any of the three differs.
 */
const editor = {
  ok: true,
  context: worker,
  profile: { ...profile, ...worker, ...lists, visibility: { posts: 'public' }, preferences },
  permissions: {
    can_edit: true,
    can_manage_media: true,
    can_manage_availability: true,
    can_manage_privacy: true,
  },
};

const calls = { ...workerReadCalls, ...workerOwnerCalls, ...taxProfileCalls };
/**
 * The default command names worker `w1`, since some calls compare the id in the reply with the one
 * asked for. It names a viewer as well, for the public read.
 */
const read = (
  name: keyof typeof calls,
  reply: object,
  command: object = { ...worker, ...viewing },
) => (calls[name] as Call<object, unknown>).read(reply, command);

// The third column lists the paths that are demanded. Members of the sample that are not in it,
// such as `counts` or `contactInfo`, may be missing from a reply.
it.each<[keyof typeof calls, object, string]>([
  [
    'getPublicProfile',
    publicProfile,
    'ok publicView isOwner viewMode profile profile.id sections sectionAccess availability',
  ],
  [
    'getEditorData',
    editor,
    `ok context context.context_type context.context_id
      profile profile.id profile.context_type profile.context_id profile.visibility
      permissions permissions.can_edit permissions.can_manage_media
      permissions.can_manage_availability permissions.can_manage_privacy`,
  ],
  ['updateOwnerSettings', { ok: true, profile: editor.profile }, 'ok profile profile.id'],
  ['updateWorkerAvailability', { profile: { id: 'w1', available: true } }, 'profile profile.id'],
])('%s: says what cannot be missing', (name, reply, members) => {
  const row = calls[name] as Call<object, unknown>;
  expect(read(name, reply)).toBeTruthy();
  // Both sides are sorted, so the order of the paths does not matter; splitting at any run of
  // blanks lets a list go over several lines.
  expect(demandedOf(row, { ...worker, ...viewing }, reply).toSorted()).toEqual(
    members.split(/\s+/).toSorted(),
  );
});

it('gives profiles as they came, and only what makes sense of odd ones', () => {
  // Whole samples are compared, so a member that a check dropped or changed would show.
  expect(read('getPublicProfile', publicProfile)).toEqual(publicProfile);
  expect(read('getEditorData', editor)).toEqual(editor);
  // Tries a null entry, a number where text is expected, and null in place of a list.
  const odd = { education: [null, { grade: 110, file_urls: null }], languages: null };
  // Arrays must match in length even with `toMatchObject`, so the null entry has to be gone and
  // 110 has to have become `'110'`.
  expect(read('getPublicProfile', { ...publicProfile, sections: odd })).toMatchObject({
    sections: { education: [{ grade: '110' }] },
  });
  // An unknown member such as `vat` must survive, a null `categories` must go, and a skill given
  // as bare text must become a record with that name.
  const reply = {
    ...editor,
    profile: {
      ...{ ...editor.profile, ...odd },
      ...{ categories: null, vat: 'kept', technical_skills: ['Intaglio'] },
    },
  };
  const { profile: owned } = read('getEditorData', reply) as typeof editor;
  // Asked separately, because `toMatchObject` would pass over a member that is still there.
  expect(owned).not.toHaveProperty('categories');
  expect(owned).toMatchObject({
    vat: 'kept',
    education: [{ grade: '110' }],
    technical_skills: [{ name: 'Intaglio' }],
  });
});

it('tells a refusal of the tax data from a broken reply', () => {
  // An `error` in the reply becomes a message for the user, whereas a reply that says `ok` but
  // carries nothing else fails with a code of its own.
  expect(() => read('manage', { error: 'INVALID' }, { action: 'save' })).toThrow(/Verifica i dati/);
  expect(() => read('manage', { ok: true }, { action: 'save' })).toThrow(
    expect.objectContaining({ code: 'INVALID_PRIVATE_TAX_RECEIPT' }),
  );
});
