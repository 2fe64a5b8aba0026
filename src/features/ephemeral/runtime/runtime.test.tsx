/*
 * Drives media addresses, list reads, preloading and the retention of an owner's lists through a
 * fake runtime, on a fake clock. `open` builds the services with mocks a test can make fail,
 * `showWith` renders under that runtime, and `pass` moves time on. Expectations therefore hang on
 * seconds counted from the first render, and a changed wait shifts every later one in the same
 * test.
 */
import { QueryClient } from '@tanstack/react-query';
import { act, screen } from '@testing-library/react';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { Services } from '#backend/services.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import { idOf, reelRow, storyRow } from '../adapter/content.fixtures.ts';
import type { ContentRow } from '../adapter/content.records.ts';
import { createWorkerActivityRegistry } from '../lists/activityRegistry.controller.ts';
import { startEphemeralPreload } from '../lists/preload.controller.ts';
import {
  ActivityReaderRegistryContext,
  useActivityListReader,
} from '../lists/useActivityListReader.ts';
import type { ContentRuntime } from './ephemeralRuntime.controller.ts';
import { fakeNetwork, fakeRuntime, showWith, worker } from './ephemeralRuntime.fixtures.tsx';
import { useEphemeralMediaUrl } from './useEphemeralMediaUrl.ts';

beforeEach(() => {
  vi.useFakeTimers();
  // A gated picture is shown only after it is decoded, so this stub lets it through at once.
  HTMLImageElement.prototype.decode = async () => {};
});
afterEach(() => void vi.useRealTimers());

/**
 * Timers, the promises they settle and the renders that follow are all flushed inside `act`.
 * `pass(0)` lets work that is already due finish without moving the clock.
 */
const pass = (seconds: number) => act(() => vi.advanceTimersByTimeAsync(seconds * 1000));

function open(stories: ContentRow[] = [], reels: ContentRow[] = []) {
  let signed = 0;
  // Each answered call gets the next number, so the text on screen tells which signing it came
  // from. A mocked rejection does not reach this body and uses up no number.
  const getMediaUrl = vi.fn(async (_asked: { id: string }) => ({
    signed_url: `address ${++signed}`,
    expires_in: 60,
    mime_type: 'image/png',
  }));
  // Rows are cloned at each read, as a real answer would be: a test may alter its row later, and
  // only the next read shows the change.
  const page = (items: ContentRow[]) =>
    vi.fn(async () => ({
      success: true,
      items: structuredClone(items),
      next_cursor: null,
      server_time: new Date().toISOString(),
    }));
  const storyService = { getMediaUrl, getVisibleStories: page(stories) };
  const reelService = { getMediaUrl, getVisibleFlashReels: page(reels) };
  const services = { ...fakeNetwork().services, storyService, reelService } as unknown as Services;
  return { runtime: fakeRuntime(services) as ContentRuntime, ...storyService, ...reelService };
}

describe('the address of a file', () => {
  // Puts the hook's state into one text: the address, 'failed', or 'none' while there is neither.
  // An `output` has the role status, by which `shown` finds them in order.
  function Shown({ story, gate }: { story: ContentRow; gate?: boolean }) {
    const { url, failed } = useEphemeralMediaUrl(story, { gate });
    return <output>{url ?? (failed ? 'failed' : 'none')}</output>;
  }
  const shown = () => screen.getAllByRole('status').map(({ textContent }) => textContent);

  it('is shared, renewed without a gap, and gone in the background', async () => {
    const { runtime } = open();
    const story = storyRow(1);
    const { show } = showWith(runtime, [
      <Shown key="bubble" story={story} gate />,
      <Shown key="viewer" story={story} />,
    ]);
    // An address lasts 60 seconds. At 54 the first is still in use, and by 56 both readers hold a
    // newer one; the pattern allows them to renew together or each for itself.
    await pass(54);
    expect(shown()).toEqual(['address 1', 'address 1']);
    await pass(2);
    expect(shown().join()).toMatch(/^address [23],address [23]$/);
    // With media disabled the hook's key becomes null, which hides the address in that same
    // render, without waiting for a timer.
    show({ ...runtime, foreground: false, mediaEnabled: false });
    expect(shown()).toEqual(['none', 'none']);
  });

  it('serves through an outage until its end, and comes back with the network', async () => {
    const { runtime, getMediaUrl } = open();
    showWith(runtime, <Shown story={storyRow(1)} />);
    await pass(1);
    getMediaUrl
      .mockRejectedValueOnce(createBackendError())
      .mockRejectedValueOnce(createBackendError());
    // That makes 58 seconds, so the first address still has two to run and stays on screen. Three
    // more pass its end, and only then does the failure show.
    await pass(57);
    expect(shown()).toEqual(['address 1']);
    await pass(3);
    expect(shown()).toEqual(['failed']);
    window.dispatchEvent(new Event('online'));
    await pass(0);
    // The two rejections left the counter at 1, so the first call answered after the outage gives
    // number 2.
    expect(shown()).toEqual(['address 2']);
  });

  it('makes the lists read again once it is refused, all together', async () => {
    const stories = [storyRow(1), storyRow(2)];
    const { runtime, getMediaUrl, getVisibleStories } = open(stories);
    function Bar() {
      const { query } = useActivityListReader({ runtime, kind: 'story' });
      return query.data?.map((story) => <Shown key={story.id} story={story} gate />);
    }
    showWith(runtime, <Bar />);
    await pass(1);
    expect(shown()).toEqual(['address 1', 'address 2']);
    getMediaUrl.mockRejectedValue(createBackendError(404));
    // The slow answer keeps the first story's re-read under way when the second is refused too.
    // `cancelRefetch: false` lets that read stand, so the count is two: the first load and one
    // re-read for both.
    getVisibleStories.mockImplementation(async () => {
      await new Promise((done) => setTimeout(done, 500));
      return { success: true, items: [], next_cursor: null, server_time: '' };
    });
    await pass(60);
    expect(screen.queryByRole('status')).toBeNull();
    expect(getVisibleStories).toHaveBeenCalledTimes(2);
  });

  it('ends in a bar with the story itself', async () => {
    const { runtime, getMediaUrl } = open();
    // The story ends at 20 seconds, long before its address would at 60. It is shown at 19, has
    // failed by 79, and was signed once, so a story that is over gets no renewal.
    const expires_at = new Date(Date.now() + 20_000).toISOString();
    showWith(runtime, <Shown story={storyRow(1, { expires_at })} gate />);
    await pass(19);
    expect(shown()).toEqual(['address 1']);
    await pass(60);
    expect(shown()).toEqual(['failed']);
    expect(getMediaUrl).toHaveBeenCalledOnce();
  });
});

it('preloads two pictures of each kind, once, and one list also when the other fails', async () => {
  // The video is not preloaded, and of the three pictures behind it two are taken. The second run
  // shares the runtime and the query client and adds no call, not even for the Reel list that
  // failed.
  const stories = [storyRow(1, { media_type: 'video' }), storyRow(2), storyRow(3), storyRow(4)];
  const { runtime, getMediaUrl, getVisibleFlashReels } = open(stories, [reelRow(5)]);
  getVisibleFlashReels.mockRejectedValueOnce(createBackendError());
  const queryClient = new QueryClient();
  await startEphemeralPreload({ runtime, queryClient }).ready;
  await startEphemeralPreload({ runtime, queryClient }).ready;
  expect(getMediaUrl.mock.calls.map(([{ id }]) => id)).toEqual([idOf(102), idOf(103)]);
  expect(getVisibleFlashReels).toHaveBeenCalledOnce();
});

describe('an owner’s activity that is kept while the application is away', () => {
  // Mounts three lists of one owner, lets them load and suspends them. Before the first reads are
  // in, the registry has nothing it can retain, hence the false ahead of `pass(1)`.
  async function leave(stories: ContentRow[]) {
    const { runtime } = open(stories, [reelRow(9)]);
    const yes = () => true;
    const registry = createWorkerActivityRegistry({
      identity: null,
      isCurrent: yes,
      canIdle: yes,
      onSuspend() {},
      onRetired() {},
    });
    function Lists() {
      const target = worker('me');
      useActivityListReader({ runtime, kind: 'story', target });
      useActivityListReader({ runtime, kind: 'story', target, highlights: true });
      useActivityListReader({ runtime, kind: 'reel', target });
      return null;
    }
    showWith(
      runtime,
      <ActivityReaderRegistryContext value={registry}>
        <Lists />
      </ActivityReaderRegistryContext>,
    );
    expect(registry.canRetain()).toBe(false);
    await pass(1);
    expect(await act(async () => registry.suspend())).not.toBeNull();
    return registry;
  }

  it('returns when the backend gives the same, and ends when a story expires', async () => {
    const expires_at = new Date(Date.now() + 30_000).toISOString();
    const registry = await leave([storyRow(1, { expires_at })]);
    expect(await act(() => registry.revalidate())).toBe(true);
    // The order matters, and array items are evaluated from left to right: `accept` comes first,
    // then `resumed`.
    expect(await act(async () => [registry.accept(), registry.resumed()])).toEqual([true, true]);
    // One second went by in `leave`, so this reaches 29 of the story's 30 seconds and the next
    // wait 31, past its end.
    await pass(28);
    expect(registry.getSnapshot()).toBe('idle');
    await pass(2);
    expect(registry.getSnapshot()).toBe('retired');
  });

  it('is given up when anything changed', async () => {
    const story = storyRow(1);
    const registry = await leave([story]);
    // The lists hold a clone from before this change, so the next read differs from it by the view
    // count alone, and that is enough to retire them.
    story.views_count = 1;
    expect(await act(() => registry.revalidate())).toBe(false);
    expect(registry.getSnapshot()).toBe('retired');
  });
});
