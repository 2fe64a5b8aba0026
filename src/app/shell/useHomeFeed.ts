import { useQueryClient } from '@tanstack/react-query';
import { useCallback, useEffect, useState } from 'react';
import type { Services } from '#backend/services.records.ts';
import type { ActiveContext } from '#core/scope.ts';
import type { PresentationLease } from '#core/screenRuntime.ts';
import type { PostScope } from '#features/posts/adapter/post.records.ts';
import { feedQueryKey } from '#features/posts/feed/feedQueries.adapter.ts';
import { useFeedRefresh } from '#features/posts/feed/useFeedRefresh.ts';

interface HomeFeed {
  scope: ActiveContext;
  postService: Services['postService'];
  /** Whose rights the subscription runs under. */
  authority: string;
  isHome: boolean;
}

/**
 * Subscribes to what happens to posts at the first visit to Home and stays subscribed after it, so
 * that coming back costs nothing. True once Home may read its first page.
 */
export function useHomeFeed({ scope, postService, authority, isHome }: HomeFeed): boolean {
  const [last, setLast] = useState({ authority, armed: false, settled: false });
  const isPossible = scope.isReady && Boolean(postService.subscribePostActivityEvents);
  let now = last;
  if (now.authority !== authority) now = { authority, armed: false, settled: false };
  if (isPossible && isHome && !now.armed) now = { ...now, armed: true };
  if (now !== last) setLast(now);

  const onInitialSettled = useCallback((settledFor: string) => {
    setLast((held) => (held.authority === settledFor ? { ...held, settled: true } : held));
  }, []);
  useFeedRefresh({
    scope,
    tab: 'community',
    enabled: isPossible && now.armed,
    activity: { postService, authority },
    onInitialSettled,
  });
  return !isPossible || (now.armed && now.settled);
}

/** A saved copy of Home must not outlive the feed that it shows. */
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
      if (!feedQueryKey(scope).every((part, i) => part === queryKey[i])) return;
      void cache.remove({ domain: 'home', key: String(queryKey[4] ?? 'community') });
    });
  }, [queryClient, accountId, contextType, contextId, cache]);
}
