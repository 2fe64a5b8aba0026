/*
 * Holds all kinds of saved screen to the same two promises: a copy survives storage unchanged, and
 * a changed copy is refused whole. Each row of the table gives a name, a built copy and the
 * function that restores it, bound to its owner where one is needed. The tests after the table
 * cover what single screens keep, drop or refuse.
 */
import { describe, expect, it } from 'vitest';
import { assertPresentationValue } from '../cache/cache.records.ts';
import type { HomeFrame } from './home.records.ts';
import { buildHomeSnapshot, restoreHomeSnapshot } from './homeSnapshot.ts';
import {
  buildHubSnapshot,
  buildWorkFrame,
  checkWorkFrame,
  restoreHubSnapshot,
} from '#features/jobs/hub/savedHub.records.ts';
import {
  buildMessagesSnapshot,
  restoreMessagesSnapshot,
} from '#features/chat/sync/savedMessages.records.ts';
import {
  buildOwnerProfileSnapshot,
  restoreOwnerProfileSnapshot,
} from '#features/profile/cached/savedProfile.records.ts';
import {
  conversation,
  mutantsOf,
  ownProfile,
  postOf,
  uuidOf,
  workAnswer,
  worker,
} from './snapshots.fixtures.ts';

/**
 * The second of five entries has an id that is no UUID, so building and restoring are also tried
 * on media that is not uniform.
 */
const media = [1, 2, 3, 4, 5].map((n) => ({ id: n === 2 ? 'x' : uuidOf(n), url: 'https://x/y' }));
const poll = { question: 'Quale legno?', options: ['Noce', 'Rovere'] };
/**
 * Given out of page order on purpose; a later test checks the order that results.
 */
const workFrame = buildWorkFrame(['opportunities', 'explore', 'matches'], workAnswer);
const company = { context_type: 'company', context_id: 'e1' };

describe.each([
  [
    'Home',
    buildHomeSnapshot([postOf(1, { media, location: 'Torino', poll })], worker),
    (copy: unknown) => restoreHomeSnapshot(copy, worker),
  ],
  [
    'messages',
    buildMessagesSnapshot({ inventory_complete: true, conversations: [conversation] }),
    restoreMessagesSnapshot,
  ],
  [
    'the own profile',
    buildOwnerProfileSnapshot('worker', ownProfile),
    (copy: unknown) => restoreOwnerProfileSnapshot(copy, 'worker', 'g1'),
  ],
  [
    'the Work hub',
    buildHubSnapshot('work', workAnswer, { frame: workFrame }),
    (copy: unknown) => restoreHubSnapshot(copy, 'work', worker),
  ],
  [
    'the Company hub',
    buildHubSnapshot('company', { ...company, activeCompany: { id: 'e1', name: 'Edilnord' } }),
    (copy: unknown) => restoreHubSnapshot(copy, 'company', company),
  ],
])('a copy of %s', (_name, copy, restore) => {
  it('may rest on the device and comes back as it was', () => {
    // The round trip through JSON stands for storage: it drops members that are `undefined` and
    // shares no object with the copy.
    const stored = JSON.parse(JSON.stringify(copy)) as unknown;
    expect(() => assertPresentationValue(stored)).not.toThrow();
    expect(restore(stored)).toEqual(copy);
  });

  it('is refused whole when anything in it was changed', () => {
    const mutants = mutantsOf(JSON.parse(JSON.stringify(copy)));
    // Without enough mutants the next check would pass on an empty list and prove nothing.
    expect(mutants.length).toBeGreaterThan(10);
    // Collecting the mutants that were accepted, instead of counting them, shows in a failure
    // which change went unnoticed.
    expect(mutants.filter((mutant) => restore(mutant) !== null)).toEqual([]);
  });
});

it('keeps of Home what others may see, and everything of one’s own', () => {
  const own = { context_type: 'worker', context_id: 'g1', name: 'Giulia' };
  // There are 25 posts, more than the 20 a snapshot looks at.
  const posts = [
    postOf(1, { is_repost: true }),
    postOf(2, { privacy: 'followers' }),
    postOf(3, { privacy: 'followers', _author: own }),
    postOf(4, { privacy: 'amici', _author: own }),
    postOf(5, { _optimistic: true }),
    ...Array.from({ length: 20 }, (_, n) => postOf(n + 6)),
  ];
  const { items } = buildHomeSnapshot(posts, worker)!;
  // These are posts 3, 4 and 6: one's own for followers, one's own for `amici`, which is saved as
  // `private`, and the first ordinary one.
  expect(items.map(({ privacy }) => privacy).slice(0, 3)).toEqual([
    'followers',
    'private',
    'public',
  ]);
  // Of the first 20 posts, the repost, the foreign one for followers and the optimistic one are
  // dropped. The five beyond the limit do not fill the gaps.
  expect(items).toHaveLength(17);
});

it('saves a screen whose texts only look like addresses, and leaves out real secrets', () => {
  const link = 'https://x.test/f?token=abc';
  // The first text has a colon after a word, as an address would, but is harmless; the second
  // carries a token in its query.
  const posts = [postOf(1, { content: 'Data: 12 maggio' }), postOf(2, { content: link })];
  const copy = buildHomeSnapshot(posts, worker)!;
  // The post with the token stays, with its text emptied; the rest of the screen is saved too.
  expect(copy.items.map(({ content }) => content)).toEqual(['Data: 12 maggio', '']);
  expect(() => assertPresentationValue(copy)).not.toThrow();
  // The emptied text must build to itself again, or the copy would be refused on restoring.
  expect(restoreHomeSnapshot(copy, worker)).toEqual(copy);
});

it('refuses a Home whose frame has expired', () => {
  // Apart from `expiresAt` the frame is valid, so the refusals below can come from nothing but its
  // age.
  const frame: HomeFrame = {
    version: 1,
    expiresAt: Date.now() - 1000,
    modeLabel: null,
    spotifyVisible: false,
    composer: { contextType: 'worker', contextId: 'g1', name: '', assetId: null },
    activeTab: 'community',
    stories: { state: 'hidden', createControl: false, items: [] },
    reels: { state: 'hidden', items: [] },
  };
  expect(buildHomeSnapshot([], worker, { frame })).toBeNull();
  // Written by hand, because the builder refuses this frame; the members stand in the order the
  // builder uses.
  const copy = { version: 1, kind: 'home', items: [], frame };
  expect(restoreHomeSnapshot(copy, worker)).toBeNull();
  // `copy` holds this same object, so moving the time makes the copy valid without building
  // another.
  frame.expiresAt = Date.now() + 1000;
  expect(restoreHomeSnapshot(copy, worker)).toEqual(copy);
});

it('has no copy of an incomplete list of conversations, and none of parties without a name', () => {
  // Without `inventory_complete` the list may be partial, and nothing is saved even though the
  // conversation is good.
  expect(buildMessagesSnapshot({ conversations: [conversation] })).toBeNull();
  // The type `bot` is not a known context, so this party cannot be named and its conversation
  // alone is dropped.
  const foreign = { ...conversation, otherIdentity: { context_type: 'bot', context_id: 'b1' } };
  const inventory = { inventory_complete: true, conversations: [foreign, conversation] };
  expect(buildMessagesSnapshot(inventory)?.items).toHaveLength(1);
});

it('keeps of a profile only what its page shows', () => {
  // The exact comparison also fails if one member too many is kept. The number of years stays a
  // number and does not become text.
  expect(buildOwnerProfileSnapshot('worker', ownProfile)).toEqual({
    version: 1,
    kind: 'worker',
    profile: {
      id: 'g1',
      full_name: 'Giulia Ferrero',
      job_title: 'Falegname',
      profile_image_asset_id: uuidOf(901),
    },
    sections: { technical_skills: [{ name: 'Incastri', years: 12 }] },
  });
});

it('offers in the saved Work hub what may be read, in the order of the page', () => {
  // `matches` is dropped and the other two change places: the page's order counts, not the
  // caller's.
  expect(workFrame.actions).toEqual(['explore', 'opportunities']);
  const frame = { opportunityScope: 'career' };
  // The same two actions pass in page order and fail in the next line when swapped, so the order
  // itself is checked.
  expect(checkWorkFrame({ actions: ['search', 'explore'], ...frame })).not.toBeNull();
  expect(checkWorkFrame({ actions: ['explore', 'search'], ...frame })).toBeNull();
  // A frame on the `flash` path with no actions is refused.
  expect(checkWorkFrame({ workPath: 'flash', actions: [], ...frame })).toBeNull();
});
