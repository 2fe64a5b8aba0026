/*
 * Checks the labels and groups of the message list, and how older pages join the latest window.
 * Dates are built in local time around noon on Tuesday 10 March 2026, so that day borders fall
 * alike in different time zones.
 */
import { describe, expect, it } from 'vitest';
import { chat, messageOf } from './conversation.fixtures.ts';
import { historyOf, messagesOf, withLatest, withPage } from './history.records.ts';
import {
  chatDayLabel,
  firstUnreadId,
  groupByDay,
  presenceLabel,
  unreadSince,
} from './messageList.records.ts';

const now = new Date(2026, 2, 10, 12);
const local = (...time: [number, number, number, number?, number?]) =>
  new Date(...time).toISOString();

// 11 March is a day ahead and gets its weekday. 3 March is exactly seven days back, where weekdays
// end and dates begin.
it.each([
  [local(2026, 2, 10), 'Oggi'],
  [local(2026, 2, 9, 23, 59), 'Ieri'],
  [local(2026, 2, 11), 'mercoledì'],
  [local(2026, 2, 3), '3 marzo'],
  [local(2024, 2, 3), '3 marzo 2024'],
  ['never', ''],
])('calls the day of %s "%s"', (date, label) => {
  expect(chatDayLabel(date, now)).toBe(label);
});

it('groups an author within five minutes of one day', () => {
  // 23:48 to 23:53 is exactly five minutes and stays together; 23:59 is six minutes on and starts
  // a run. 00:01 follows two minutes later, but on a new day.
  const times = [local(2026, 2, 9, 23, 48), local(2026, 2, 9, 23, 53), local(2026, 2, 9, 23, 59)];
  const list = [...times, local(2026, 2, 10, 0, 1)].map((at) =>
    messageOf(at, { created_date: at }),
  );
  const starts = groupByDay(list).map(({ entries }) => entries.map((one) => one.isFirstInGroup));
  expect(starts).toEqual([[true, false, true], [true]]);
});

it('puts the divider before the first unread message of the other party', () => {
  const created_date = '2026-03-04T10:00:00Z';
  // Only the last one qualifies: the first is no newer than the read mark, the second is newer but
  // one's own.
  const list = [
    messageOf('read'),
    messageOf('mine', { created_date, is_mine: true }),
    messageOf('new', { created_date }),
  ];
  const me = { ...chat, unread_count: 1, last_read_message_date: '2026-03-03 10:00:00' };
  expect(firstUnreadId(list, unreadSince(me))).toBe('new');
  expect(firstUnreadId(list, unreadSince({ ...me, unread_count: 0 }))).toBeNull();
});

it('says when somebody was last there', () => {
  const seen = [local(2026, 2, 10, 9, 5), local(2026, 2, 9), 'never'];
  expect(seen.map((last_seen) => presenceLabel({ last_seen }, now))).toEqual([
    'Ultimo accesso alle 09:05',
    'Ultimo accesso 09 mar',
    'Offline',
  ]);
});

describe('older pages', () => {
  // One letter is one message, oldest first, and the cursor is the first of them.
  const page = (ids: string, hasMore = true) => ({
    messages: ids.split('').map((id) => messageOf(id)),
    hasMore,
    nextCursor: ids[0] ?? null,
  });
  const reading = withPage(historyOf({ ...page('def'), can_message: true }), 'd', page('bc'));

  // Starting from bcdef, efg joins at e and keeps bcd; cdf joins at c, keeps b and loses the
  // hidden e. hij joins nowhere, so the older messages go.
  it.each([
    ['a new message', page('efg'), 'bcdefg'],
    ['a hidden one', page('cdf'), 'bcdf'],
    ['a gap', page('hij'), 'hij'],
    ['a deleted chat', page('', false), ''],
    ['the end of the connection', { ...page('def'), can_message: false }, 'def'],
  ])('after %s', (_, latest, expected) => {
    const ids = messagesOf(withLatest(reading, latest)).map(({ id }) => id);
    expect(ids.join('')).toBe(expected);
  });

  // The first page repeats b, the second promises more but has no message to continue from, and
  // the third has a cursor that is not its first message.
  it.each([page('ab'), page(''), { ...page('a'), nextCursor: 'b' }])('refuse %j', (broken) => {
    expect(withPage(reading, 'b', broken)).toEqual({ ...reading, status: 'error' });
  });

  it('drop a page that no longer joins on', () => {
    // The window now starts at h, so a page asked for with d is dropped without an error.
    expect(withPage(historyOf(page('hij')), 'd', page('bc')).older).toEqual([]);
  });
});
