/*
 * Builds the part of Home above the posts from data already in the query cache, without fetching.
 * `buildHomeFrame` checks the scope and sets the lifetime; `buildRails` reads the two lists and
 * hands them to `storyItems` and `reelItems`. Uncertainty travels upwards as null: one unclear
 * item voids its rail, and one unclear rail voids the frame. Items that have simply ended are left
 * out without that effect.
 */
import type { QueryClient, QueryKey } from '@tanstack/react-query';
import { isCount, isUuidString } from '#core/data/guards.ts';
import { type ActiveContext, isContextType } from '#core/identity/scope.ts';
import { dayMs } from '#core/data/time.ts';
import { isSameContext } from '#core/routing/paths.ts';
import {
  ephemeralListKey,
  type EphemeralListOwner,
} from '#features/ephemeral/lists/ephemeralLists.records.ts';
import type { FlashReelRecord } from '#features/ephemeral/runtime/ephemeralRuntime.records.ts';
import {
  type EphemeralAuthor,
  type EphemeralRecord,
  groupStoriesByAuthor,
  storyExpiry,
  type StoryRecord,
} from '#features/ephemeral/stories/storyGroups.records.ts';
import { assetIdOf, cutText, isSnapshotId, pictureIdOf } from './fields.ts';
import {
  type FrameIdentity,
  type FrameReel,
  type FrameStory,
  type HomeFrame,
  railLimit,
} from './home.records.ts';

interface HomeFrameOptions {
  /**
   * Reading the state instead of the data alone is what lets a stale list be told from a fresh
   * one.
   */
  queryClient: Pick<QueryClient, 'getQueryState'>;
  ephemeralRuntime?: EphemeralListOwner | null;
  /** Stories and Reels exist here. */
  ephemeralEnabled: boolean;
  accountId: string;
  scope: Pick<ActiveContext, 'context_type' | 'context_id'>;
  composer: { name: string; avatarAssetId?: string | null };
  spotifyVisible?: boolean;
  modeLabel?: string | null;
  activeTab?: HomeFrame['activeTab'];
  /** The Reels at the top of Home; null for all. */
  reelPreviewIds?: readonly string[] | null;
  now?: number;
}

/** What Home shows above its posts, as it is saved; null while any part of it is not certain. */
export function buildHomeFrame(options: HomeFrameOptions): HomeFrame | null {
  const { scope, composer, modeLabel = null, activeTab = 'community', now = Date.now() } = options;
  const { context_type: contextType, context_id: contextId } = scope;
  if (!isContextType(contextType) || !isSnapshotId(contextId)) return null;
  // Hidden rails are a certain answer, so a frame can be made without a runtime when the feature
  // is off.
  const rails = options.ephemeralEnabled ? buildRails(options, now) : hiddenRails;
  return (
    rails && {
      version: 1,
      expiresAt: now + dayMs,
      modeLabel: modeLabel && modeLabel.slice(0, 240),
      spotifyVisible: options.spotifyVisible === true && contextType === 'worker',
      composer: {
        contextType,
        contextId,
        name: composer.name.slice(0, 160),
        assetId: assetIdOf(composer.avatarAssetId),
      },
      activeTab,
      ...rails,
    }
  );
}

type Rails = Pick<HomeFrame, 'stories' | 'reels'>;

/**
 * Shared by every frame built with the feature off, so it must not be changed in place.
 */
const hiddenRails: Rails = {
  stories: { state: 'hidden', createControl: false, items: [] },
  reels: { state: 'hidden', items: [] },
};

function buildRails(options: HomeFrameOptions, now: number): Rails | null {
  const { queryClient, ephemeralRuntime: runtime, accountId, scope, reelPreviewIds } = options;
  const owner = runtime?.binding;
  // The lists belong to the account and context the runtime is bound to. After a switch they may
  // still be those of the previous one, and must not be saved under the new. With no runtime the
  // first comparison fails, so `owner.scope` is never reached.
  const isOwner = owner?.accountId === accountId && isSameContext(owner.scope, scope);
  if (!runtime || !isOwner) return null;

  const listAt = <T>(queryKey: QueryKey): readonly T[] | null => {
    const list = queryClient.getQueryState<readonly T[]>(queryKey);
    // Data that survives a failed or invalidated load is not used, since it may no longer be true.
    return list?.status === 'success' && !list.isInvalidated ? (list.data ?? null) : null;
  };
  const allStories = listAt<StoryRecord>(ephemeralListKey(runtime, 'story'));
  const allReels = listAt<FlashReelRecord>(ephemeralListKey(runtime, 'reel'));
  // An empty list is truthy and goes on to `storyItems`; only null stops here.
  const stories = allStories && storyItems(allStories, scope, now);
  // Null or undefined ids let all Reels through, but an empty array lets none through and the rail
  // becomes `empty`.
  const preview = allReels?.filter(({ id }) => !reelPreviewIds || reelPreviewIds.includes(id));
  // The cut comes before the checks, so a doubtful Reel in thirteenth place does no harm. Ended
  // ones are not replaced: with two of the first twelve ended, ten are saved.
  const reels = preview && reelItems(preview.slice(0, railLimit), now);
  if (!stories || !reels) return null;
  const stateOf = (items: readonly unknown[]) => (items.length ? 'ready' : 'empty');
  return {
    stories: { state: stateOf(stories), createControl: runtime.canCreate, items: stories },
    reels: { state: stateOf(reels), items: reels },
  };
}

type Scope = HomeFrameOptions['scope'];

function storyItems(all: readonly StoryRecord[], scope: Scope, now: number): FrameStory[] | null {
  // The ends are worked out once and keyed by the story object, which the groups must hand back
  // unchanged for the later lookups to succeed.
  const ends = new Map(all.map((story) => [story, storyExpiry(story, now)]));
  // This looks at all stories, even those that would fall outside the rail: an unknown end leaves
  // open who belongs in it.
  if ([...ends.values()].includes(null)) return null;
  // Filtering before grouping keeps ended stories from influencing the order, the unseen mark or
  // the earliest end of a group.
  const visible = all.filter((story) => ends.get(story)! > now);
  const groups = groupStoriesByAuthor(visible, scope.context_type, scope.context_id);
  return allOrNone(
    groups.slice(0, railLimit).map(({ latestStory, stories, creatorName, isOwn, hasUnseen }) => {
      const author = storyAuthorIdentity(latestStory._author ?? latestStory.author, latestStory);
      // The name found by the grouping replaces the one from the author's record. The earliest end
      // counts: with stories ending in one and two hours, the entry goes after one, when its saved
      // marks may no longer hold.
      return (
        author && {
          author: { ...author, name: creatorName.slice(0, 160) },
          own: isOwn,
          unseen: hasUnseen,
          expiresAt: Math.min(...stories.map((story) => ends.get(story)!)),
        }
      );
    }),
  );
}

function reelItems(shown: readonly FlashReelRecord[], now: number): FrameReel[] | null {
  const items = shown.map((reel) => {
    const { id, privacy, state, media_ids, revision } = reel;
    const author = storyAuthorIdentity(reel.author ?? reel._author, reel);
    const expiresAt = storyExpiry(reel, now);
    const isPublished = privacy === 'public' && (!state || state === 'published');
    // These checks come before the one for the end, so a private Reel voids the rail even if it
    // has ended.
    if (!isPublished || !author || !isUuidString(id) || expiresAt === null) return null;
    // A marker distinct from null: ended Reels are dropped below, whereas null voids the rail.
    if (expiresAt <= now) return 'ended';
    // The cover is the second media id. An ended Reel never gets this far, so its missing cover
    // does not matter.
    const posterAssetId = media_ids?.[1];
    if (!isUuidString(posterAssetId)) return null;
    return {
      id,
      title: cutText(reel.title || reel.main_skill, 300),
      author,
      posterAssetId,
      revision: isCount(revision) ? revision : 0,
      expiresAt,
    };
  });
  // The markers must go before `allOrNone`, which would count them as known items.
  return allOrNone(items.filter((item) => item !== 'ended'));
}

/**
 * An empty list comes back empty, not null, so nothing to show stays different from not knowing.
 */
function allOrNone<T>(items: (T | null)[]): T[] | null {
  const known = items.filter((item) => item !== null);
  return known.length === items.length ? known : null;
}

/** Who is behind a story or Reel; what the author's record leaves out, the item itself may say. */
function storyAuthorIdentity(
  author: EphemeralAuthor | null | undefined,
  item: EphemeralRecord,
): FrameIdentity | null {
  // Type and id fall back separately, so an author record with just one of them is completed from
  // the item.
  const contextType = author?.context_type ?? item.author_context_type;
  const contextId = author?.context_id ?? item.author_context_id;
  if (!isContextType(contextType) || !isSnapshotId(contextId)) return null;
  return {
    contextType,
    contextId,
    name: cutText(author?.name || author?.display_name || item.creator_name, 160),
    assetId: author ? pictureIdOf({ ...author }) : null,
  };
}
