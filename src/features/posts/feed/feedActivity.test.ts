/*
 * Runs `invalidateFeedActivity` and `createPostActivityRefresher` against one observed feed query
 * and counts the calls of `read` as re-reads. Before each test the feed is loaded and the count
 * set back to zero, and fake timers decide when the rest of 1000 ms is over. `follow` plays the
 * service and hands the test its listener, so hints, joining and closing are set off by hand.
 * `shown` tells whether the first post's activity is still in the cache.
 */
import { QueryClient, QueryObserver } from '@tanstack/react-query';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { RealtimeHintEvent } from '#backend/hintChannels.records.ts';
import { sendWindowEvent } from '#core/page/windowEvents.ts';
import { idOf, sampleActivity } from '../adapter/replies.fixtures.ts';
import { postOf, scope } from './feed.fixtures.ts';
import { createPostActivityRefresher, invalidateFeedActivity } from './feedActivity.controller.ts';
import { type FeedData, feedQueryKey } from './feedQueries.adapter.ts';

const activity = { version: 1, items: [sampleActivity] };
/**
 * Post 2 carries activity and post 1 none; `shown` looks at post 2, so it can tell a hint about
 * one from a hint about the other.
 */
const data = (): FeedData => ({
  pages: [
    { items: [postOf(2, { activity })], has_more: true },
    { items: [postOf(1)], has_more: false },
  ],
  pageParams: [0, {}],
});
/**
 * Ends in 'rights', 'activity-v1', so a scope with that authority or with none finds this feed,
 * and one with 'earlier rights' does not.
 */
const queryKey = feedQueryKey(scope, 'community', true, 'rights');
const see = (state: DocumentVisibilityState) =>
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(state);
const look = (state: DocumentVisibilityState) => {
  see(state);
  document.dispatchEvent(new Event('visibilitychange'));
};

let client: QueryClient;
let leave: () => void;
const read = vi.fn(async () => data());
const shown = () => client.getQueryData<FeedData>(queryKey)!.pages[0]!.items[0]!.activity;

beforeEach(async () => {
  vi.useFakeTimers();
  see('visible');
  client = new QueryClient();
  read.mockReset().mockImplementation(async () => data());
  // The observer keeps the query active; without it `refetchQueries` with type 'active' would pass
  // it over. With `retry: false` a failed read counts once and leaves its error at once. The
  // client is not mounted, so the library's own refetching on focus or reconnect adds no reads.
  leave = new QueryObserver(client, { queryKey, queryFn: read, retry: false }).subscribe(() => {});
  await vi.advanceTimersByTimeAsync(0);
  read.mockClear();
});
afterEach(() => leave());

it('reads again once for all who ask at the same time, after what is being read', async () => {
  const late = Promise.withResolvers<FeedData>();
  read.mockReturnValueOnce(late.promise);
  void client.refetchQueries({ queryKey });
  // Only the second and third ask lead to a read: the first wants none, the fourth matches no feed
  // and the last is no longer current. Both wait for the pending read, then share one, hence two
  // calls in all.
  const asked = [
    invalidateFeedActivity(client, scope),
    invalidateFeedActivity(client, { ...scope, authority: 'rights' }, { refetch: true }),
    invalidateFeedActivity(client, scope, { refetch: true }),
    invalidateFeedActivity(client, { ...scope, authority: 'earlier rights' }, { refetch: true }),
    invalidateFeedActivity(client, scope, { refetch: true, isCurrent: () => false }),
  ];
  // The activity is taken away before the first await, so it is gone while the old read is still
  // pending.
  expect(shown()).toBeUndefined();
  late.resolve(data());
  await Promise.all(asked);
  expect(read).toHaveBeenCalledTimes(2);
  expect(shown()).toEqual(activity);
});

describe('a feed that is followed', () => {
  function follow() {
    const ready = Promise.withResolvers<void>();
    const channel = {
      hint: (() => {}) as (hint: Partial<RealtimeHintEvent>) => void,
      close: () => {},
      joins: 0,
    };
    const left = vi.fn();
    const refresher = createPostActivityRefresher({
      client,
      scope: { ...scope, authority: 'rights' },
      service: {
        subscribePostActivityEvents(listener, { onClose }) {
          channel.joins += 1;
          channel.close = () => onClose?.(undefined);
          channel.hint = (hint) => listener(hint as RealtimeHintEvent);
          // One function serves as the way to leave and carries `ready`, which the test resolves
          // to say that the channel has joined.
          return Object.assign(left, { ready: ready.promise });
        },
      },
    });
    const reads = async (ms = 0) => {
      await vi.advanceTimersByTimeAsync(ms);
      return read.mock.calls.length;
    };
    return { refresher, channel, ready, left, reads };
  }

  it('is read again when the channel has joined and at every change, at most once a second', async () => {
    const { refresher, channel, ready, reads, left } = follow();
    // Array items are evaluated from left to right: `shown()` is taken before the timers move,
    // here and in the checks below.
    expect([shown(), await reads()]).toEqual([undefined, 0]);
    ready.resolve();
    expect(await reads()).toBe(1);
    for (let n = 0; n < 5; n += 1) channel.hint({ domain: 'post_activity' });
    channel.hint({ domain: 'spotify_activity' });
    channel.hint({ reason: 'online' });
    // The read at joining began the rest of 1000 ms, so at 900 ms the hints have only set `due`.
    // At 1100 ms they are answered together by one read, and 5000 ms more bring none.
    expect([shown(), await reads(900)]).toEqual([undefined, 1]);
    expect(await reads(200)).toBe(2);
    expect([shown(), await reads(5000)]).toEqual([activity, 2]);

    refresher.stop();
    channel.hint({ domain: 'post_activity' });
    expect([shown(), left.mock.calls.length, await reads(5000)]).toEqual([undefined, 1, 2]);
  });

  it('is not read again for a post that it does not hold, and keeps what others did with the rest', async () => {
    const { refresher, channel, ready, reads } = follow();
    ready.resolve();
    await reads(2000);
    const about = (...post_ids: string[]) => channel.hint({ domain: 'post_activity', post_ids });
    about(idOf(9));
    expect([shown(), await reads(2000)]).toEqual([activity, 1]);
    // Post 1 is held, so the feed is read again, but only its activity is dropped and that of post
    // 2 stays.
    about(idOf(9), idOf(1));
    expect([shown(), await reads(2000)]).toEqual([activity, 2]);
    about(idOf(2));
    expect([shown(), await reads(2000)]).toEqual([undefined, 3]);
    // `has_new` counts as news even though post 9 is not held; nothing on screen loses its
    // activity.
    channel.hint({ domain: 'post_activity', post_ids: [idOf(9)], has_new: true });
    expect([shown(), await reads(2000)]).toEqual([activity, 4]);
    refresher.stop();
  });

  it('rests while nobody looks, and catches up with what was missed or has failed', async () => {
    const { refresher, channel, ready, reads } = follow();
    ready.resolve();
    await reads(2000);
    look('hidden');
    look('visible');
    // Coming back alone is no reason to read: nothing was due and the feed has no error.
    expect(await reads(2000)).toBe(1);
    look('hidden');
    channel.hint({ domain: 'post_activity' });
    expect(await reads(2000)).toBe(1);
    sendWindowEvent('vesk:native-app-state-change', { isActive: false });
    look('visible');
    // The page is visible again but the application is still away, and both are needed.
    expect(await reads(2000)).toBe(1);
    read.mockRejectedValueOnce(new Error('offline'));
    sendWindowEvent('vesk:native-app-state-change', { isActive: true });
    expect(await reads(2000)).toBe(2);
    // The failed read had cleared `due`; it is the error state of the active feed that makes
    // `recover` read once more.
    window.dispatchEvent(new Event('online'));
    expect(await reads(2000)).toBe(3);
    refresher.stop();
  });

  it('catches up when the page was hidden while it waited for another read', async () => {
    const { refresher, channel, reads } = follow();
    const late = Promise.withResolvers<FeedData>();
    read.mockReturnValueOnce(late.promise);
    void client.refetchQueries({ queryKey });
    channel.hint({ domain: 'post_activity' });
    look('hidden');
    late.resolve(data());
    // The refresher was waiting for the pending read when the page was hidden.
    // `invalidateFeedActivity` then returns false and `due` is set again, so the hint is not lost
    // and the second read follows once the page is visible.
    expect(await reads(2000)).toBe(1);
    look('visible');
    expect(await reads(5000)).toBe(2);
    refresher.stop();
  });

  it.each(['online', 'focus', 'pullToRefresh'])('joins a closed channel again at %s', (name) => {
    const { refresher, channel } = follow();
    window.dispatchEvent(new Event(name));
    // Joining while the channel is open does not subscribe a second time.
    expect(channel.joins).toBe(1);
    channel.close();
    window.dispatchEvent(new Event(name));
    expect(channel.joins).toBe(2);
    refresher.stop();
  });
});
