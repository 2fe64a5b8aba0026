import { useQueryClient } from '@tanstack/react-query';
import type { AccountRecord } from '#core/auth.ts';
import { useCachedData } from '#core/useCachedData.ts';
import { useForParts } from '#core/useForParts.ts';
import type { UserContextValue } from '#core/userContext.ts';
import { ephemeralListKey } from '#features/ephemeral/lists/ephemeralLists.records.ts';
import type { EphemeralRuntime } from '#features/ephemeral/runtime/ephemeralRuntime.records.ts';
import { buildHomeFrame } from '#storage/snapshots/homeFrame.ts';
import { buildHomeSnapshot } from '#storage/snapshots/homeSnapshot.ts';
import type { PostRecord } from '../adapter/post.records.ts';
import { isRepost } from '../card/card.records.ts';
import type { FeedTab } from '../feed/feedQueries.adapter.ts';
import { actingName, welcome } from './home.records.ts';

interface HomeCopyOptions {
  runtime: EphemeralRuntime | null;
  /** The Reels at the top of Home. */
  headerIds: readonly string[];
  user: AccountRecord;
  contexts: UserContextValue;
  tab: FeedTab;
}

/**
 * The posts of the first screen, up to one that a saved page cannot draw as the live one does. More
 * would cost the next start time, and need pictures that may never have been loaded.
 */
function firstScreen(posts: readonly PostRecord[]): PostRecord[] {
  const shown: PostRecord[] = [];
  let height = 0;
  for (const post of posts) {
    if (height > innerHeight || isRepost(post) || post.poll) break;
    shown.push(post);
    // No card is lower, and few pictures are.
    height += 150 + (post.media?.length ? Math.min(innerWidth, 640) / 2 : 0);
  }
  return shown;
}

/** Makes the copy of Home with which the next start begins. */
export function useHomeCopy(options: HomeCopyOptions) {
  const { user, contexts, tab, runtime, headerIds } = options;
  const queryClient = useQueryClient();
  const { activeContext: scope } = contexts;
  const name = actingName(contexts);
  const { modeLabel } = welcome(contexts);
  const hasStrips = Boolean(runtime?.media);
  const strips = [
    useCachedData(hasStrips ? ephemeralListKey(runtime!, 'story') : null),
    useCachedData(hasStrips ? ephemeralListKey(runtime!, 'reel') : null),
  ];
  // Another list at the top of Home asks for another copy, also of the same posts.
  return useForParts(
    [queryClient, user.id, scope, name, modeLabel, tab, runtime, headerIds, ...strips],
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
        activeTab: tab,
      });
      return frame && buildHomeSnapshot(firstScreen(posts), scope, { frame });
    },
  );
}
