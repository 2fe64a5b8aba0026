/*
 * Checks three rules behind shared references: which text counts as a link to an announcement, how
 * cards share a read, and which cursors may continue the pinned messages. The functions are called
 * directly, with no component rendered.
 */
import { expect, it, vi } from 'vitest';
import { chat } from '../conversation/conversation.fixtures.ts';
import { isPinnedCursorOf } from './messageActions.records.ts';
import { buildSharedJobLink, parseSharedJobLink, withoutAddress } from './sharedJob.records.ts';
import { readSharedReference } from './sharedReference.controller.ts';

it('knows a link to an announcement only as the last line, exactly as it was written', () => {
  // The id contains & and =, which would split the query if they were not encoded, so getting it
  // back whole shows that both directions agree.
  const link = buildSharedJobLink('a&b=c', 'career');
  expect(parseSharedJobLink(`Guarda\n${link}`)).toEqual({
    id: 'a&b=c',
    opportunityScope: 'career',
  });
  expect([link, `Guarda\n${link}`, 'Ciao'].map(withoutAddress)).toEqual([
    'Annuncio condiviso',
    'Guarda',
    'Ciao',
  ]);
  const foreign = link.replace(location.origin, 'https://other.test');
  // In turn: text after the link, an added parameter, a fragment, another origin, and the bare
  // marker, which is no address at all.
  for (const content of [
    `${link}\nciao`,
    `${link}&x=1`,
    `${link}#top`,
    foreign,
    'quillorantJob=',
  ]) {
    expect(parseSharedJobLink(content)).toBeNull();
  }
  // One character over the limit of 160, a trailing space and a control character.
  for (const id of ['a'.repeat(161), 'a ', 'a\tb']) {
    expect(() => buildSharedJobLink(id, 'flash')).toThrow('INVALID_SHARED_JOB');
  }
});

it('cards share one read, which outlives the card that began it', async () => {
  const service = {};
  const read = vi.fn(async (assertCurrent: () => void) => {
    assertCurrent();
    return 'post';
  });
  let isThere = true;
  const first = readSharedReference(service, 'p1', () => isThere, read);
  const second = readSharedReference(service, 'p1', () => true, read);
  // The read has not started yet, as it waits for a microtask. When it does, the first card is
  // gone and only the second keeps `assertCurrent` from throwing. The first call still rejects,
  // although the read succeeds.
  isThere = false;
  await expect(first).rejects.toMatchObject({ code: 'CHAT_REFERENCE_RETIRED' });
  expect(await second).toBe('post');
  expect(read).toHaveBeenCalledOnce();
  // The flight ended with the read, so the same key reads anew.
  await readSharedReference(service, 'p1', () => true, read);
  expect(read).toHaveBeenCalledTimes(2);
});

it.each([
  [{}, true],
  [{ position: '0' }, false],
  [{ position: '9223372036854775808' }, false],
  [{ account_id: 'a2' }, false],
  [{ conversation_id: 'v2' }, false],
])('a cursor of pinned messages with %j: %s', (change, isValid) => {
  // The untouched position is 2^63 - 1, the highest allowed, and the row one above it is refused.
  // `change` comes last so that it can replace any field.
  const cursor = { ...chat, account_id: 'a1', position: '9223372036854775807', ...change };
  expect(isPinnedCursorOf(cursor, chat, 'a1')).toBe(isValid);
});
