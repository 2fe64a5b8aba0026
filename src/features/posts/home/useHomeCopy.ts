import { useQueryClient } from '@tanstack/react-query';
import { useCallback } from 'react';
import type { AccountRecord } from '#core/auth.ts';
import type { UserContextValue } from '#core/userContext.ts';
import { buildHomeFrame } from '#storage/snapshots/homeFrame.ts';
import { buildHomeSnapshot } from '#storage/snapshots/homeSnapshot.ts';
import type { PostRecord } from '../adapter/post.records.ts';
import { isRepost } from '../card/card.records.ts';
import type { FeedTab } from '../feed/feedQueries.adapter.ts';
import { actingName, welcome } from './home.records.ts';

interface HomeCopyOptions {
  user: AccountRecord;
  contexts: UserContextValue;
  tab: FeedTab;
}

/**
 * The posts of the first screen, up to one that a saved page cannot draw as the live one does. More
 * would cost the next start time, and need pictures that may never have been loaded.
 */
export function firstScreen(posts: readonly PostRecord[]): PostRecord[] {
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
export function useHomeCopy({ user, contexts, tab }: HomeCopyOptions) {
  const queryClient = useQueryClient();
  const { activeContext: scope } = contexts;
  const name = actingName(contexts);
  const { modeLabel } = welcome(contexts);
  return useCallback(
    (posts: readonly PostRecord[]) => {
      const frame = buildHomeFrame({
        queryClient,
        ephemeralEnabled: false,
        accountId: user.id,
        scope,
        composer: { name, avatarAssetId: scope.avatar_asset_id },
        modeLabel,
        activeTab: tab,
      });
      return frame && buildHomeSnapshot(firstScreen(posts), scope, { frame });
    },
    [queryClient, user.id, scope, name, modeLabel, tab],
  );
}
