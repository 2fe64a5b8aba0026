/*
 * Sample identities and answers for the snapshot tests, with `mutantsOf` to derive altered copies
 * from a value. The samples share ids such as g1 for the worker and e1 for the company, so they
 * can be combined.
 */
import type { PlainRecord } from '#core/data/guards.ts';
import { workerActiveContext } from '#core/identity/identity.ts';

/**
 * `uuidOf(1)` ends in 000000000001; the number is padded to the last group's twelve digits.
 */
export const uuidOf = (n: number) => `00000000-0000-4000-8000-${String(n).padStart(12, '0')}`;

/**
 * The version is set after the spread so that it wins, and has the 64 hex digits that
 * `secondaryAuthorityProof` demands.
 */
export const worker = {
  ...workerActiveContext('giulia', { id: 'g1', full_name: 'Giulia Ferrero' }, 'owner'),
  authority_version: 'a'.repeat(64),
};

export const postOf = (n: number, more: PlainRecord = {}): PlainRecord => ({
  id: uuidOf(n),
  revision: 2,
  content: `Post ${n}`,
  created_date: '2026-03-05T14:05:00Z',
  privacy: 'public',
  _author: {
    context_type: 'worker',
    context_id: 'm1',
    name: 'Marco',
    avatar_asset_id: uuidOf(900),
  },
  likes_count: 3,
  ...more,
});

export const conversation = {
  id: 'c1',
  otherIdentity: { context_type: 'company', context_id: 'e1', name: 'Edilnord' },
  last_message: 'A domani',
  unreadCount: 2,
  last_message_sender_context_type: 'company',
  last_message_sender_context_id: 'e1',
  last_message_status: 'read',
};

export const ownProfile = {
  profile: {
    id: 'g1',
    full_name: 'Giulia Ferrero',
    bio: ' ',
    job_title: 'Falegname',
    professional_label: 'Artigiana',
    email: 'giulia@example.com',
    profile_image_asset_id: uuidOf(901),
  },
  sections: { technical_skills: [{ name: 'Incastri', years: 12, secret: 'x' }, 'niente', {}] },
};

export const workAnswer = {
  context_type: 'worker',
  context_id: 'g1',
  work_path: 'internship',
  opportunity_scope: 'career',
  jobs: [
    { id: 'j1', title: 'Restauro', opportunity_scope: 'career', city: 'Torino', pay: 12 },
    { id: 'j2', opportunity_scope: 'altro' },
  ],
  sections: { jobs: { can_read: true }, stored_matches: { can_read: false } },
};

/** Copies that differ from `value` in one place: a member more, another order, another type. */
export function mutantsOf(value: unknown): unknown[] {
  if (Array.isArray(value)) {
    // Recursion changes one item and `with` copies the array around it. `[1]` gives `[{ other: 1
    // }]`, `[1, { id: 'x' }]` and null.
    const inner = value.flatMap((item, at) => mutantsOf(item).map((one) => value.with(at, one)));
    return [...inner, [...value, { id: 'x' }], null];
  }
  if (typeof value !== 'object' || value === null) return [{ other: value }];
  const entries = Object.entries(value);
  const inner = entries.flatMap(([name, member]) =>
    mutantsOf(member).map((one) => ({ ...value, [name]: one })),
  );
  // Turning a single member round would give the same object, so it takes two or more.
  const turned = entries.length > 1 ? [Object.fromEntries(entries.toReversed())] : [];
  return [...inner, ...turned, { ...value, more: 1 }];
}
