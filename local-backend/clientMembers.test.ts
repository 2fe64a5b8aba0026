import { expect, it } from 'vitest';
import { isRecord, type PlainRecord } from '#core/data/guards.ts';
import { openTestBackend } from './testing.ts';
import { personIn } from './wholeLife/actor.fixtures.ts';

const backend = await openTestBackend();
const people = [
  personIn(backend, 'giulia', 'giulia.ferrero'),
  personIn(backend, 'sara', 'saraconti'),
  personIn(backend, 'marco', 'ferrerolegno'),
];
const { acting: ferrero } = people[2]!;

/**
 * `unsent` names what the reply rightly lacks, by reason. A new member that is missing was forgotten by
 * the procedure: most may be, so nothing else would say it.
 */
const reads: [procedure: string, payload: object, unsent?: Record<string, string>][] = [
  ['get_context_agenda', {}],
  ['get_context_network', {}],
  [
    'get_post_feed',
    { limit: 50, activity_preview: true },
    { older: 'activity_snapshot next_offset success tags url' },
  ],
  [
    'get_public_company_profile',
    ferrero,
    {
      older: '_legacy cover_image_url logo_url',
      saidByOthers: 'verification_badge_status',
      forOwners: 'visibility',
    },
  ],
  [
    'manage_chat_conversations',
    { action: 'list' },
    { older: 'avatar display_name other_is_online photo success' },
  ],
  ['manage_news', { action: 'list' }],
  [
    'manage_notification_inbox',
    { action: 'list', limit: 50, include_archived: true },
    { older: 'success' },
  ],
  ['manage_saved_searches', { action: 'list', search_type: 'jobs' }],
  ['manage_user_digest', { action: 'generate', mutation_id: crypto.randomUUID() }],
  [
    'manage_work_agreements',
    { action: 'list' },
    { ofOneAgreement: 'agreement mutation_id', onceErased: 'redacted' },
  ],
  ['search_public_identities', { opportunity_scope: 'career' }],
];

/** The same record, which tells of every member that a rule looks for. */
function watched(value: unknown, tell: (name: string, isThere: boolean) => void): unknown {
  if (Array.isArray(value)) return value.map((item) => watched(item, tell));
  if (!isRecord(value)) return value;
  const members = Object.entries(value).map(([name, member]) => [name, watched(member, tell)]);
  return new Proxy(Object.fromEntries(members) as PlainRecord, {
    getOwnPropertyDescriptor(record, name) {
      tell(String(name), Object.hasOwn(record, name));
      return Reflect.getOwnPropertyDescriptor(record, name);
    },
  });
}

it.each(reads)('%s says all that the client looks for', async (name, payload, unsent = {}) => {
  const { actor, check } = backend.procedures.get(name)!;
  const [asked, sent] = [new Set<string>(), new Set<string>()];
  for (const { act, look } of people) {
    const ask = actor === 'reader' || actor === 'viewer' ? look : act;
    const reply = watched(await ask(name, payload), (member, isThere) => {
      asked.add(member);
      if (isThere) sent.add(member);
    });
    expect(check(reply)).toBe(true);
  }
  const missing = [...asked].filter((member) => !sent.has(member));
  const expected = Object.values(unsent).flatMap((names) => names.split(' '));
  expect(missing.toSorted()).toEqual(expected.toSorted());
});
