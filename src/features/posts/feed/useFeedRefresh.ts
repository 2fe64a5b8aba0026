import { useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { isSamePostScope, type PostScope } from '#core/identity/actingScope.ts';
import { isDocumentVisible, onComeback } from '#core/page/windowEvents.ts';
import type { PostService } from '../adapter/postService.records.ts';
import { createPostActivityRefresher } from './feedActivity.controller.ts';
import { feedEvents, isFeedPatchEvent } from './feedEvents.controller.ts';
import { feedQueryKey, type FeedTab } from './feedQueries.adapter.ts';

interface FeedRefreshOptions {
  /** Null: nothing is read. */
  scope: PostScope | null;
  tab: FeedTab;
  /** Follows what happens to posts, under this authority, instead of reading now and then. */
  activity?: { postService: PostService; authority: string };
}

const freshMs = 300_000;

/** Reads the feed again when somebody comes back to it, is online again, or posts have changed. */
export function useFeedRefresh({ scope, tab, activity }: FeedRefreshOptions): void {
  const client = useQueryClient();
  const { accountId, contextType, contextId } = scope ?? {};
  const { postService, authority } = activity ?? {};

  useEffect(() => {
    if (!accountId || !contextType || !contextId) return;
    const owner = { accountId, contextType, contextId };
    const refresher = postService
      ? createPostActivityRefresher({
          client,
          service: postService,
          scope: { ...owner, authority },
        })
      : createFeedTimer(() => {
          void client.invalidateQueries({ queryKey: feedQueryKey(owner, tab), exact: true });
        });
    const unsubscribe = feedEvents.subscribe((event) => {
      if (!isFeedPatchEvent(event) || event.skipFeedRealtimePatch) return;
      if (isSamePostScope(event.scope, owner)) refresher.refresh();
    });
    return () => {
      unsubscribe();
      refresher.stop();
    };
  }, [client, accountId, contextType, contextId, tab, postService, authority]);
}

/** Where nothing tells of changes: after a while, the next look at the page reads again. */
function createFeedTimer(read: () => void) {
  let last = Date.now();
  const refresh = () => {
    if (!isDocumentVisible()) return;
    last = Date.now();
    read();
  };
  const stop = onComeback((what) => {
    if (what === 'network' || Date.now() - last >= freshMs) refresh();
  });
  return { refresh, stop };
}
