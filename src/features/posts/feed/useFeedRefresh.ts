import { useEffect } from 'react';
import type { Services } from '#backend/services.records.ts';
import type { ActiveContext } from '#core/scope.ts';

interface FeedRefreshOptions {
  scope: ActiveContext;
  tab: 'community' | 'following';
  enabled: boolean;
  /** Keeps the subscription to what happens to posts, under this authority. */
  activity?: { postService: Services['postService']; authority: string };
  /** The subscription has joined or failed: the first page may be read. */
  onInitialSettled?: (authority: string) => void;
}

/** Nothing happens to posts yet, so there is nothing to wait for. */
export function useFeedRefresh({ enabled, activity, onInitialSettled }: FeedRefreshOptions): void {
  const authority = enabled ? activity?.authority : undefined;
  useEffect(() => {
    if (authority !== undefined) onInitialSettled?.(authority);
  }, [authority, onInitialSettled]);
}
