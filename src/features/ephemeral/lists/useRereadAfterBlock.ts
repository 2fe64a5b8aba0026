/*
 * Supplies a callback that marks the cached stories, Reels and posts of the current identity for a
 * new read after a block. Without a runtime the callback does nothing.
 */
import { useQueryClient } from '@tanstack/react-query';
import { invalidateFeedScope } from '#features/posts/feed/feedQueries.adapter.ts';
import { useEphemeralRuntime } from '../runtime/useEphemeralRuntime.ts';
import { cachedRows } from './cachedRows.controller.ts';

/** A block parts two people everywhere: the other's stories, Reels and posts leave the screen. */
export function useRereadAfterBlock(): () => void {
  const client = useQueryClient();
  const runtime = useEphemeralRuntime();
  return () => {
    if (!runtime) return;
    // This covers the highlights too, which `cachedRows` counts among the stories.
    cachedRows(client, runtime, 'story').reread();
    cachedRows(client, runtime, 'reel').reread();
    const { accountId, scope } = runtime.binding;
    const { context_type: contextType, context_id: contextId } = scope;
    invalidateFeedScope(client, { accountId, contextType, contextId });
  };
}
