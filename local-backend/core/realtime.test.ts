/*
 * Drives the realtime hub through joined frames and a fake clock, and checks who hears what, when,
 * and where its limits lie. The first two tests share `open`, which joins listeners to one real
 * channel and collects their broadcasts; the last two build their own lines to count replies or
 * arrivals. Since bundled hints and departures wait on timers, nothing of them shows until a test
 * advances the clock.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import postActivity from '../channels/postActivity.ts';
import { announce, tellModerators } from '../domain/posts/notices.ts';
import { createRealtime, type Hint } from './realtime.ts';
import type { Account, Channel, HintPayload } from './tools.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** As many people as wanted, each with a feed on screen; the first is a moderator. */
function open(listeners: number) {
  const realtime = createRealtime([postActivity], {
    accountOf: (id) => ({ id, role: id === '0' ? 'admin' : 'authenticated' }) as Account,
    // The channel's own rule decides here, but gets null as its first argument, so it must manage
    // without it.
    mayHear: (channel, account, key) => channel.mayHear(null as never, account, key),
  });
  const heard: HintPayload[][] = [];
  for (let id = 0; id < listeners; id += 1) {
    const hints: HintPayload[] = [];
    const line = {
      send(text: string) {
        // Members four and five of a frame are event and message; the reply to the join also
        // arrives here and is skipped.
        const [, , , event, message] = JSON.parse(text);
        if (event === 'broadcast') hints.push(message.payload);
      },
    };
    const payload = { access_token: String(id), config: { private: true } };
    const frame = ['1', '1', 'realtime:quillorant-post-activity', 'phx_join', payload];
    realtime.receive(line, JSON.stringify(frame));
    heard.push(hints);
  }
  let ids = 0;
  function hint(channel: Hint['channel'], key = '', extra = {}) {
    const id = String((ids += 1));
    realtime.send({ channel, key, payload: { ...extra, changed: true, id } });
    return id;
  }
  return {
    heard,
    realtime,
    like: (post: string) => announce({ hint }, { post_ids: [post] }),
    hint,
  };
}

it('tells everybody of every change, at once in a quiet hour and in few hints in a busy one', () => {
  const { heard, like } = open(100);
  like('first');
  vi.advanceTimersByTime(1000);
  // With 100 listeners the random turn stays below 99 * 40 / 4 = 990 ms, so one second is enough
  // for all.
  expect(heard.every(([hint]) => hint?.post_ids?.toString() === 'first')).toBe(true);

  const posts = Array.from({ length: 50 }, (_, index) => `post ${index}`);
  for (const post of posts) {
    like(post);
    vi.advanceTimersByTime(200);
  }
  // The posts take 50 * 200 ms = 10 s, while a listener rests 100 * 40 ms = 4 s between hints,
  // hence fewer than five. The last wait is under 5 s, so these ten seconds flush everything.
  vi.advanceTimersByTime(10_000);
  for (const [, ...later] of heard) {
    expect(later.length).toBeLessThan(5);
    expect(later.flatMap(({ post_ids }) => post_ids)).toEqual(posts);
    // A bundle counts by its `change_ids`, a hint without them by its one `id`, so no change may
    // be lost or told twice.
    expect(later.flatMap(({ change_ids, id }) => change_ids ?? id)).toHaveLength(posts.length);
  }
});

it('tells only moderators of their queues, and nobody after the end', () => {
  const { heard, hint, like, realtime } = open(3);
  tellModerators({ hint, db: null as never });
  vi.advanceTimersByTime(1000);
  expect(heard.map((hints) => hints.map(({ domain }) => domain))).toEqual([
    ['post_moderation'],
    [],
    [],
  ]);
  like('late');
  // The hint for `late` is still waiting on its timers here; stopping must clear them, or the next
  // second would deliver it.
  realtime.stop();
  vi.advanceTimersByTime(1000);
  expect(heard.flat()).toHaveLength(1);
});

it('opens only so many channels for one connection, until it leaves some, and ends one that never stops asking', () => {
  const { realtime } = open(0);
  const replies: string[] = [];
  const end = vi.fn();
  const line = { end, send: (text: string) => replies.push(text) };
  const send = (event: string, key: number) => {
    const payload = { access_token: '1', config: { private: true } };
    const frame = ['1', '1', `realtime:quillorant-post-activity:${key}`, event, payload];
    realtime.receive(line, JSON.stringify(frame));
    return replies.at(-1)!.includes('"status":"ok"');
  };
  const joined = Array.from({ length: 1000 }, (_, key) => send('phx_join', key));
  expect(joined.filter(Boolean)).toHaveLength(100);
  send('phx_leave', 7);
  // Leaving 7 makes room for 1000 and fills the hundred again, so 1001 is refused. Joining 8 anew
  // replaces its own subscription and needs no room.
  expect([send('phx_join', 1000), send('phx_join', 1001), send('phx_join', 8)]).toEqual([
    true,
    false,
    true,
  ]);

  // Starts a new count of frames: the 1004 sent so far would otherwise add to the 2000 below,
  // which are exactly as many as allowed.
  vi.advanceTimersByTime(61_000);
  for (let turn = 0; turn < 2000; turn += 1) send('phx_join', 8);
  expect(end).not.toHaveBeenCalled();
  const said = replies.length;
  for (let turn = 0; turn < 100_000; turn += 1) send('phx_join', 8);
  expect(end).toHaveBeenCalled();
  // Past the limit a frame ends the line and gets no reply, even though this `end` leaves the line
  // in use.
  expect(replies).toHaveLength(said);
});

it('notes who comes and who stays away, and nothing of a reload or a second tab', () => {
  const room: Channel = { name: 'room', event: 'e', mayHear: () => true, attended: () => {} };
  const attended = vi.fn();
  const accountOf = () => ({}) as Account;
  const realtime = createRealtime([room], { accountOf, mayHear: () => true, attended });
  function enter() {
    const line = { send: () => {} };
    const payload = { config: { private: true } };
    realtime.receive(line, JSON.stringify(['1', '1', 'realtime:room:a', 'phx_join', payload]));
    return () => realtime.close(line);
  }
  const leave = enter();
  leave();
  vi.advanceTimersByTime(1000);
  const [leaveOne, leaveOther] = [enter(), enter()];
  leaveOne();
  vi.advanceTimersByTime(60_000);
  // The return after one second falls within the five seconds of grace, and one tab remains when
  // the other closes, so only the first arrival counts.
  expect(attended.mock.calls).toEqual([[room, 'a']]);
  leaveOther();
  vi.advanceTimersByTime(60_000);
  expect(attended).toHaveBeenCalledTimes(2);
});
