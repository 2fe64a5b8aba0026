/*
 * Gathers what Home shows around its posts and returns, through useForParts, a function that turns
 * a list of posts into a snapshot. The frame (composer, mode, tab, strips, Reels) is built first,
 * when that function is called, and then goes into the snapshot with the posts. The parts listed
 * for useForParts cover the values the function closes over, so a value newly used inside it
 * belongs in that list too.
 */
import { useQueryClient } from '@tanstack/react-query';
import type { AccountRecord } from '#core/identity/auth.ts';
import { useCachedData } from '#core/hooks/useCachedData.ts';
import { useForParts } from '#core/hooks/useForParts.ts';
import type { UserContextValue } from '#core/identity/userContext.ts';
import { ephemeralListKey } from '#features/ephemeral/lists/ephemeralLists.records.ts';
import type { EphemeralRuntime } from '#features/ephemeral/runtime/ephemeralRuntime.records.ts';
import { buildHomeFrame } from '#storage/snapshots/homeFrame.ts';
import { buildHomeSnapshot } from '#storage/snapshots/homeSnapshot.ts';
import type { PostRecord } from '../adapter/post.records.ts';
import type { FeedTab } from '../feed/feedQueries.adapter.ts';
import { actingName, welcome } from './home.records.ts';

interface HomeCopyOptions {
  runtime: EphemeralRuntime | null;
  /** The Reels at the top of Home. */
  headerIds: readonly string[];
  user: AccountRecord;
  contexts: UserContextValue;
  tab: FeedTab;
  spotifyVisible: boolean;
}

/** Makes the copy of Home with which the next start begins. */
export function useHomeCopy(options: HomeCopyOptions) {
  const { user, contexts, tab, runtime, headerIds, spotifyVisible } = options;
  const queryClient = useQueryClient();
  const { activeContext: scope } = contexts;
  const name = actingName(contexts);
  const { modeLabel } = welcome(contexts);
  const hasStrips = Boolean(runtime?.media);
  // Both hooks run on each render, with a null key when there is no media, so their order and the
  // length of the parts below stay the same. The assertion on runtime holds because hasStrips is
  // true only if runtime exists.
  const strips = [
    useCachedData(hasStrips ? ephemeralListKey(runtime!, 'story') : null),
    useCachedData(hasStrips ? ephemeralListKey(runtime!, 'reel') : null),
  ];
  // Another list at the top of Home asks for another copy, also of the same posts.
  return useForParts(
    [
      queryClient,
      user.id,
      scope,
      name,
      modeLabel,
      tab,
      runtime,
      headerIds,
      spotifyVisible,
      ...strips,
    ],
    () => (posts: readonly PostRecord[]) => {
      const frame = buildHomeFrame({
        queryClient,
        ephemeralRuntime: runtime,
        ephemeralEnabled: hasStrips,
        reelPreviewIds: headerIds.length ? headerIds : null,
        accountId: user.id,
        scope,
        composer: { name, avatarAssetId: scope.avatar_asset_id },
        modeLabel,
        spotifyVisible,
        activeTab: tab,
      });
      // Without a frame there is no snapshot: the empty result goes to the caller as it is.
      return frame && buildHomeSnapshot(posts, scope, { frame });
    },
  );
}
