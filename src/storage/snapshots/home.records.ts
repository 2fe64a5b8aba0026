/*
 * Defines what a saved Home may contain and what of it can still be shown later. The exact
 * checkers give both the run-time test and the types, so the two cannot drift apart. A frame first
 * passes `validateHomeFrame`, then `homeFrameAt` drops the stories and Reels that have ended, and
 * `homeFrameImages` lists the pictures of what is left. These functions take `now`, so building,
 * checking and ageing can be done against one clock reading.
 */
import {
  also,
  type Checked,
  contextType,
  exact,
  finite,
  flag,
  integer,
  list,
  nullable,
  oneOf,
  text,
  uuidString,
} from '#core/data/exact.ts';
import type { LocalImageResource } from '#core/identity/screenRuntime.ts';
import { dayMs } from '#core/data/time.ts';
import type { HomePostItem } from '#features/posts/adapter/savedPost.records.ts';

/** Clocks of one device differ a little from start to start. */
const toleranceMs = 60_000;
/** More fit on no screen. */
export const railLimit = 12;

/**
 * The id pattern and the lengths match what the builder of the frame cuts to; a limit lowered on
 * one side alone would make fresh frames fail their own check.
 */
const identity = exact({
  contextType,
  contextId: text(1, 128, /^[\w-]+$/),
  name: text(0, 160),
  assetId: nullable(uuidString),
});
export type FrameIdentity = Checked<typeof identity>;

/**
 * One entry stands for an author, not for a single story, so `expiresAt` speaks for the author's
 * whole group.
 */
const story = exact({ author: identity, own: flag, unseen: flag, expiresAt: finite });
const reel = exact({
  id: uuidString,
  title: text(0, 300),
  author: identity,
  posterAssetId: uuidString,
  revision: integer(0),
  expiresAt: finite,
});
export type FrameStory = Checked<typeof story>;
export type FrameReel = Checked<typeof reel>;

const state = oneOf('hidden', 'empty', 'ready');
/**
 * Both directions count: `ready` with no items is refused, and so is `empty` or `hidden` with one
 * item.
 */
const isFilledWhenReady = (rail: { state: string; items: readonly unknown[] }) =>
  (rail.state === 'ready') === rail.items.length > 0;

/** Everything above the posts of Home. */
const frame = exact({
  version: oneOf(1),
  expiresAt: finite,
  modeLabel: nullable(text(0, 240)),
  spotifyVisible: flag,
  composer: identity,
  activeTab: oneOf('community', 'following'),
  stories: also(
    exact({ state, createControl: flag, items: list(story, railLimit) }),
    isFilledWhenReady,
  ),
  reels: also(exact({ state, items: list(reel, railLimit) }), isFilledWhenReady),
});
export type HomeFrame = Checked<typeof frame>;

export interface HomeSnapshot {
  version: 1;
  kind: 'home';
  items: HomePostItem[];
  frame?: HomeFrame;
}

/**
 * Returns the very object it was given, not a copy, or null if the shape or any of the times is
 * wrong.
 */
export function validateHomeFrame(value: unknown, now = Date.now()): HomeFrame | null {
  if (!frame(value)) return null;
  const { expiresAt, stories, reels } = value;
  // A frame built at hour 0 expires at hour 24, so its items may end no later than hour 48 plus
  // one minute.
  const lastItemEnd = expiresAt + dayMs + toleranceMs;
  // The upper bound refuses a frame that claims to last longer than a day. Read 30 seconds before
  // the time it was saved, a frame has 24 hours and 30 seconds left, which the tolerance still
  // allows.
  const isSound =
    expiresAt > now &&
    expiresAt <= now + dayMs + toleranceMs &&
    [...stories.items, ...reels.items].every(
      (item) => item.expiresAt > 0 && item.expiresAt <= lastItemEnd,
    );
  return isSound ? value : null;
}

interface AgedRail<T> {
  /** `expired`: there was something to show when the page was saved. */
  state: HomeFrame['stories']['state'] | 'expired';
  /**
   * May be empty under `expired`, which a saved rail can never say of itself.
   */
  items: T[];
}

export interface AgedHomeFrame extends Omit<HomeFrame, 'stories' | 'reels'> {
  stories: AgedRail<FrameStory> & { createControl: boolean };
  reels: AgedRail<FrameReel>;
}

/** Without the stories and Reels that have ended since. */
export function homeFrameAt(value: unknown, now = Date.now()): AgedHomeFrame | null {
  // Validation comes first, so an expired frame gives null even if some of its items have not
  // ended.
  const saved = validateHomeFrame(value, now);
  if (!saved) return null;
  const age = <T extends { expiresAt: number }>(rail: AgedRail<T>): AgedRail<T> => {
    // An item that ends exactly at `now` is already gone.
    const items = rail.items.filter(({ expiresAt }) => expiresAt > now);
    return { items, state: rail.items.length && !items.length ? 'expired' : rail.state };
  };
  const { stories, reels } = saved;
  // `age` returns just `items` and `state`; spreading the stories first keeps their
  // `createControl`.
  return { ...saved, stories: { ...stories, ...age(stories) }, reels: age(reels) };
}

/** A picture that a saved page shows, under the name by which the page asks for it. */
export interface PageImage {
  name: string;
  resource: LocalImageResource;
}

export function identityImage(
  name: string,
  contextType: string,
  contextId: string,
  assetId: string | null | undefined,
): PageImage[] {
  // An empty list instead of null lets callers spread or flatten the result without a check.
  if (!assetId) return [];
  return [{ name, resource: { kind: 'identity', contextType, contextId, assetId } }];
}

/**
 * Works on the aged frame, so no picture is asked for on behalf of an item that is no longer
 * shown.
 */
export function homeFrameImages(value: unknown, now = Date.now()): PageImage[] {
  const aged = homeFrameAt(value, now);
  if (!aged) return [];
  const { composer, stories, reels } = aged;
  const portrait = (name: string, { contextType, contextId, assetId }: FrameIdentity) =>
    identityImage(name, contextType, contextId, assetId);
  return [
    ...portrait('frame:composer', composer),
    ...stories.items.flatMap(({ author }) => portrait(storyImageName(author), author)),
    ...reels.items.flatMap(({ id, author }) => portrait(`frame:reel-author:${id}`, author)),
    ...reels.items.map(
      ({ id, author, posterAssetId, revision }): PageImage => ({
        name: reelPosterName(id),
        resource: {
          kind: 'ephemeral',
          contentKind: 'reel',
          contentId: id,
          authorContextType: author.contextType,
          authorContextId: author.contextId,
          assetId: posterAssetId,
          // A number, as the live Reel names it: as text it would be another picture.
          revision,
        },
      }),
    ),
  ];
}

/**
 * The name is built from the author, not from a story id, because the rail has one entry for each
 * author. The drawing side must use this same function, or it will not find the picture.
 */
export const storyImageName = ({
  contextType,
  contextId,
}: {
  contextType?: string | null;
  contextId?: string | null;
}) => `frame:story:${contextType}:${contextId}`;
export const reelPosterName = (id: string) => `frame:reel-poster:${id}`;
