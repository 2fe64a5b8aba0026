import { expect, it } from 'vitest';
import { isRecord, type PlainRecord } from '#core/data/guards.ts';
import { openTestBackend } from './testing.ts';
import { personIn } from './wholeLife/actor.fixtures.ts';

/**
 * `unsent` is what only the hosted backend sends, or once did. A new member that is missing was forgotten
 * by the procedure: most may be, so nothing else would say it.
 */
const reads: [procedure: string, payload: object, unsent: string][] = [
  ['get_context_agenda', {}, ''],
  ['get_context_network', {}, ''],
  ['get_post_feed', { limit: 50 }, 'activity activity_snapshot next_offset success tags url'],
  [
    'manage_chat_conversations',
    { action: 'list' },
    'avatar display_name other_is_online photo success',
  ],
  ['manage_news', { action: 'list' }, ''],
  ['search_public_identities', { opportunity_scope: 'career' }, ''],
];

const backend = await openTestBackend();
const people = [
  personIn(backend, 'giulia', 'giulia.ferrero'),
  personIn(backend, 'sara', 'saraconti'),
  personIn(backend, 'marco', 'ferrerolegno'),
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

it.each(reads)('%s says all that the client looks for', async (name, payload, unsent) => {
  const [asked, sent] = [new Set<string>(), new Set<string>()];
  for (const { act, look } of people) {
    const ask = name === 'get_post_feed' ? look : act;
    const reply = watched(await ask(name, payload), (member, isThere) => {
      asked.add(member);
      if (isThere) sent.add(member);
    });
    expect(backend.procedures.get(name)!.check(reply)).toBe(true);
  }
  const missing = [...asked].filter((member) => !sent.has(member));
  expect(missing.toSorted().join(' ')).toBe(unsent);
});
