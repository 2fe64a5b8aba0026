import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { Services } from '#backend/services.records.ts';
import type { PostScope } from '#core/identity/actingScope.ts';
import type { ActiveContext } from '#core/identity/scope.ts';
import type { PresentationLease } from '#core/identity/screenRuntime.ts';
import { feedQueryKey } from '#features/posts/feed/feedQueries.adapter.ts';
import { useFeedRefresh } from '#features/posts/feed/useFeedRefresh.ts';

interface HomeFeed {
  /** Null while no context is ready. */
  scope: PostScope | null;
  postService: Services['postService'];
  /** The session and context in which the subscription runs. */
  authority: string;
  isHome: boolean;
}

/**
 * Subscribes to what happens to posts at the first visit to Home and stays subscribed after it, so
 * that coming back costs nothing.
 */
export function useHomeFeed({ scope, postService, authority, isHome }: HomeFeed): void {
  const [visitedUnder, setVisitedUnder] = useState<string | null>(null);
  if (isHome && visitedUnder !== authority) setVisitedUnder(authority);
  const isLive = visitedUnder === authority && postService.subscribePostActivityEvents;
  useFeedRefresh({
    scope: isLive ? scope : null,
    tab: 'community',
    activity: { postService, authority },
  });
}

/**
 * Reads the feeds again when the number of connections changes: with somebody who accepts, leaves or
 * blocks, posts come and go.
 */
export function useFeedOfConnections(
  scope: PostScope | null,
  count: number | null | undefined,
): void {
  const queryClient = useQueryClient();
  const last = useRef<number>(null);
  const reread = useEffectEvent(() => {
    // Cutting a read short would lose the next page that somebody asked for.
    const options = { cancelRefetch: false };
    void queryClient.invalidateQueries({ queryKey: feedQueryKey(scope) }, options);
  });
  useEffect(() => {
    // Unknown while it is read for another context, or after a failure.
    if (typeof count !== 'number') return;
    if (last.current !== null && last.current !== count) reread();
    last.current = count;
  }, [count]);
}

/** A saved copy of Home must not outlive the feed and the strips that it shows. */
export function useHomeCopyRemoval(
  accountId: string,
  { context_type: contextType, context_id: contextId }: ActiveContext,
  cache: PresentationLease | null,
): void {
  const queryClient = useQueryClient();
  useEffect(() => {
    if (!cache || !contextType || !contextId) return;
    const scope: PostScope = { accountId, contextType, contextId };
    return queryClient.getQueryCache().subscribe((event) => {
      if (event.type !== 'updated' || event.action.type !== 'invalidate') return;
      const { queryKey } = event.query;
      // The strips at its top are the same in both tabs.
      if (queryKey[0] === 'stories-home' || queryKey[0] === 'flash-reels') {
        for (const key of ['community', 'following']) void cache.remove({ domain: 'home', key });
      }
      if (!feedQueryKey(scope).every((part, i) => part === queryKey[i])) return;
      void cache.remove({ domain: 'home', key: String(queryKey[4] ?? 'community') });
    });
  }, [queryClient, accountId, contextType, contextId, cache]);
}
