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

/** What a saved page cannot draw as the live one does: the posts below would jump. */
const isUnlike = (post: PostRecord) => Boolean(isRepost(post) || post.poll);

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
      const end = posts.findIndex(isUnlike);
      return frame && buildHomeSnapshot(end < 0 ? posts : posts.slice(0, end), scope, { frame });
    },
    [queryClient, user.id, scope, name, modeLabel, tab],
  );
}
