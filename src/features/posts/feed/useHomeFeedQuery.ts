import { infiniteQueryOptions } from '@tanstack/react-query';
import { useMemo, useState } from 'react';
import { changeRows, createPageReader, rowsOf, wasPassedOver } from '#core/data/pagedQuery.ts';
import { useLongList } from '#core/hooks/useLongList.ts';
import { useStable } from '#core/hooks/useStable.ts';
import { actingAs, type PostScope } from '#core/identity/actingScope.ts';
import type { PostService } from '../adapter/postService.records.ts';
import { withoutActivity } from './feedActivity.controller.ts';
import {
  feedQueryKey,
  type FeedTab,
  fetchFeedPage,
  nextFeedPageParam,
} from './feedQueries.adapter.ts';

export interface HomeFeedQuery {
  scope: PostScope | null;
  tab: FeedTab;
  postService: PostService;
  /** The session and context in which the activity of posts is read. */
  authority: string;
}

/** The posts on screen or close to it. */
export type NearPosts = Set<string>;

/** How a tab is read, for whoever shows it and for whoever reads it ahead. */
export function homeFeedOptions(
  { scope, tab, postService, authority }: HomeFeedQuery,
  near: NearPosts = new Set(),
) {
  const activity = Boolean(postService.subscribePostActivityEvents);
  return infiniteQueryOptions({
    queryKey: feedQueryKey(scope, tab, activity, authority),
    initialPageParam: 0 as unknown,
    queryFn: createPageReader({
      read: (from, signal) =>
        fetchFeedPage({ read: postService.getFeedPosts, scope, tab, from, signal, activity }),
      isSeen: (posts) => posts.some(({ id }) => near.has(id)),
    }),
    getNextPageParam: nextFeedPageParam,
    staleTime: 600_000,
    refetchOnMount: true,
    retry: false,
  });
}

/** The posts of a tab, page after page, each post once. */
export function useHomeFeedQuery({ scope, tab, postService, authority }: HomeFeedQuery) {
  const [near] = useState<NearPosts>(() => new Set());
  const options = homeFeedOptions({ scope, tab, postService, authority }, near);
  const { query, pages, ...list } = useLongList({
    ...options,
    enabled: scope !== null,
    // Paused, it tells Home that the network is missing.
    networkMode: 'online',
  });
  const items = useMemo(() => {
    const isCurrent = (stamp: unknown) =>
      scope !== null && postService.isPostActivityReady?.(actingAs(scope), stamp);
    return rowsOf(
      (pages ?? []).map((page) =>
        isCurrent(page.activity_snapshot)
          ? page
          : changeRows(page, (post) => [withoutActivity(post)]),
      ),
    );
  }, [pages, postService, scope]);

  /** Somebody comes to a post that may have changed since it was read. */
  const { onNear } = useStable({
    onNear(postId: string) {
      if (pages && wasPassedOver(pages, postId)) void query.refetch({ cancelRefetch: false });
    },
  });

  return { ...query, ...list, isShown: pages !== null, items, near, onNear };
}
