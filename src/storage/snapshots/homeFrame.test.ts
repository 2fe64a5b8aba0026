/*
 * Checks the saved frame of Home from the query cache to the names of its pictures. `build` puts a
 * story list and a Reel list into a fresh cache under the keys of one runtime, then builds the
 * frame at a fixed `now`. The cases follow a good frame as it ages, then the inputs for which no
 * frame may be made.
 */
import { QueryClient } from '@tanstack/react-query';
import { beforeEach, expect, it } from 'vitest';
import type { PlainRecord } from '#core/data/guards.ts';
import { ephemeralListKey } from '#features/ephemeral/lists/ephemeralLists.records.ts';
import { homeFrameAt, homeFrameImages, validateHomeFrame } from './home.records.ts';
import { buildHomeFrame } from './homeFrame.ts';
import { uuidOf, worker } from './snapshots.fixtures.ts';

/**
 * One reading serves the whole file, so expected times can be compared exactly.
 */
const now = Date.now();
const hour = 3_600_000;
const at = (hours: number) => new Date(now + hours * hour).toISOString();
const runtime = {
  binding: { accountId: 'giulia', scope: worker },
  lifetimeKey: 'one',
  canCreate: true,
};
const author = { context_type: 'worker', context_id: 'm1', avatar_asset_id: uuidOf(1) };
const story = {
  id: 's1',
  author_context_type: 'worker',
  author_context_id: 'm1',
  _author: author,
  creator_name: 'Marco',
  expires_at: at(2),
};
/**
 * The second media id is the cover; with one id alone the Reel has none.
 */
const reel = {
  id: uuidOf(2),
  privacy: 'public',
  state: 'published',
  author,
  media_ids: [uuidOf(3), uuidOf(4)],
  revision: 3,
  lifetime: 'permanent',
};

let queryClient: QueryClient;
// A new client for each test keeps lists and their invalidation from leaking into the next.
beforeEach(() => {
  queryClient = new QueryClient();
});

/**
 * `options` is spread last, so a test can replace any of the defaults, such as the account.
 */
function build(stories: PlainRecord[], reels: PlainRecord[], options = {}) {
  queryClient.setQueryData(ephemeralListKey(runtime, 'story'), stories);
  queryClient.setQueryData(ephemeralListKey(runtime, 'reel'), reels);
  return buildHomeFrame({
    queryClient,
    ephemeralRuntime: runtime,
    ephemeralEnabled: true,
    accountId: 'giulia',
    scope: worker,
    composer: { name: 'Giulia' },
    now,
    ...options,
  });
}

it('holds the strips, names their pictures as the live page does and ages with them', () => {
  // Two stories of one author, ending after two hours and after one, become a single entry that
  // ends with the earlier.
  const frame = build([story, { ...story, id: 's2', expires_at: at(1) }], [reel]);
  // `toBe` holds because validation hands back the same object.
  expect(validateHomeFrame(frame, now)).toBe(frame);
  expect(frame?.stories).toMatchObject({ state: 'ready', items: [{ expiresAt: now + hour }] });
  expect(
    homeFrameImages(frame, now).map(({ name, resource }) => [name, resource.revision]),
  ).toEqual([
    ['frame:story:worker:m1', undefined],
    [`frame:reel-author:${reel.id}`, undefined],
    [`frame:reel-poster:${reel.id}`, 3],
  ]);
  // After an hour and a half the one story entry, which ended at one hour, is gone, while the Reel
  // remains.
  const later = homeFrameAt(frame, now + 1.5 * hour);
  expect([later?.stories.state, later?.reels.state]).toEqual(['expired', 'ready']);
  // The frame lasts exactly 24 hours and must end after `now`, so at hour 24 it is refused.
  expect(homeFrameAt(frame, now + 24 * hour)).toBeNull();
});

it.each([
  ['a story that nobody knows the end of', [{ ...story, expires_at: null }], [reel]],
  ['a private Reel', [story], [{ ...reel, privacy: 'private' }]],
  ['a Reel without a cover', [story], [{ ...reel, media_ids: [uuidOf(3)] }]],
])('is not made with %s', (_name, stories, reels) => {
  // One uncertain item voids the whole frame, although the other list is good.
  expect(build(stories, reels)).toBeNull();
});

it('is not made of lists that are stale, missing or somebody else’s', () => {
  expect(build([], [], { accountId: 'marco' })).toBeNull();
  // Lists that are loaded but empty are certain knowledge, unlike lists that are missing.
  expect(build([], [])?.stories).toEqual({ state: 'empty', createControl: true, items: [] });
  // The key matches by prefix. No observer is mounted, so the list is marked stale and its data
  // stays in the cache.
  void queryClient.invalidateQueries({ queryKey: ['stories-home'] });
  const options = { queryClient, accountId: 'giulia', scope: worker, composer: { name: '' } };
  const ephemeral = { ephemeralRuntime: runtime, ephemeralEnabled: true };
  expect(buildHomeFrame({ ...options, ...ephemeral })).toBeNull();
  // With the feature off the lists are not read at all, so the stale one does no harm.
  expect(buildHomeFrame({ ...options, ephemeralEnabled: false })?.reels.state).toBe('hidden');
});
