/*
 * Loads the posts of a context page by page while `active` is true, and keeps them current. A
 * patch event of the same scope makes this one query stale, and a refresher runs beside it where
 * the service can report activity. Before the pages become one list of posts, activity is taken
 * out of those whose snapshot the service does not call ready.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useMemo } from 'react';
import { changeRows, rowsOf } from '#core/data/pagedQuery.ts';
import { isPassing } from '#core/data/refusals.ts';
import { useLongList } from '#core/hooks/useLongList.ts';
import { actingAs, isSamePostScope, type PostScope } from '#core/identity/actingScope.ts';
import type { PostService } from '#features/posts/adapter/postService.records.ts';
import {
  createPostActivityRefresher,
  withoutActivity,
} from '#features/posts/feed/feedActivity.controller.ts';
import { feedEvents, isFeedPatchEvent } from '#features/posts/feed/feedEvents.controller.ts';
import { feedQueryKey, nextFeedPageParam } from '#features/posts/feed/feedQueries.adapter.ts';
import { readOwnPostsPage } from './ownPosts.adapter.ts';

interface OwnPostsOptions {
  /** Must keep its identity while it names the same context. */
  scope: PostScope;
  postService: PostService;
  scopeKey: string;
  active: boolean;
}

/** The posts of the acting context. Their key is a feed's, so likes and edits reach them too. */
export function useOwnPosts({ scope, postService, scopeKey, active }: OwnPostsOptions) {
  const client = useQueryClient();
  const activityPreview = Boolean(postService.subscribePostActivityEvents);
  // Not Home's authority, or each of the two refreshers would read both lists.
  const authority = `owner ${scopeKey}`;
  // The effect below depends on this key, so a new array at each render would end and renew the
  // subscription each time. The last part keeps lists with and without activity apart in the
  // cache.
  const queryKey = useMemo(
    () => [
      ...feedQueryKey(scope),
      'owner-profile',
      authority,
      ...(activityPreview ? ['activity-v1'] : []),
    ],
    [scope, authority, activityPreview],
  );
  const { pages, ...list } = useLongList({
    queryKey,
    enabled: active,
    initialPageParam: null as unknown,
    queryFn: ({ pageParam, signal }) =>
      readOwnPostsPage({ postService, scope, activityPreview, pageParam, signal }),
    getNextPageParam: nextFeedPageParam,
    isPassing,
    staleTime: 0,
    gcTime: 0,
    refetchOnWindowFocus: true,
  });

  useEffect(() => {
    if (!active) return;
    const refresher = activityPreview
      ? createPostActivityRefresher({
          client,
          service: postService,
          scope: { ...scope, authority },
        })
      : null;
    const unsubscribe = feedEvents.subscribe((event) => {
      // Events of other scopes are left alone, since they cannot change these posts.
      if (!isFeedPatchEvent(event) || !isSamePostScope(event.scope, scope)) return;
      // Without `exact`, queries whose keys merely begin with this one would be made stale too.
      void client.invalidateQueries({ queryKey, exact: true });
    });
    // Runs when the list becomes inactive, a dependency changes or the component goes away, so
    // that no listener or refresher outlives its scope.
    return () => {
      unsubscribe();
      refresher?.stop();
    };
  }, [active, activityPreview, client, postService, scope, authority, queryKey]);

  const posts = useMemo(() => {
    // A service without `isPostActivityReady` gives undefined here, which counts as not ready, so
    // the posts are shown without activity.
    const shown = (pages ?? []).map((page) =>
      postService.isPostActivityReady?.(actingAs(scope), page.activity_snapshot)
        ? page
        : changeRows(page, (post) => [withoutActivity(post)]),
    );
    return rowsOf(shown);
  }, [pages, postService, scope]);

  return { ...list, posts };
}
