/*
 * Keeps cached knowledge about authors from going stale by listening to notifications, connection
 * changes, Reel lifecycle events and Reel lists in the query cache. Connections and Reel
 * availability are forgotten separately where the source tells which is affected, and together
 * where it does not. The function returned by followAuthors ends all subscriptions and then
 * forgets both.
 */
import type { QueryClient } from '@tanstack/react-query';
import { actingOf } from '#core/identity/actingScope.ts';
import { isPageSeen, onComeback, onWindowEvent } from '#core/page/windowEvents.ts';
import type {
  EphemeralRuntime,
  FlashReelRecord,
} from '#features/ephemeral/runtime/ephemeralRuntime.records.ts';
import { createNotificationRefreshSubscription } from '#features/ephemeral/runtime/notificationRefresh.controller.ts';
import { isOwnChange } from '#features/network/connections/connection.records.ts';
import { authorQueryKey, forgetAuthors } from './authorConnection.adapter.ts';

/**
 * Forgets authors whenever something may have changed between them and whoever acts, until the
 * returned function is called.
 */
export function followAuthors(client: QueryClient, runtime: EphemeralRuntime): () => void {
  const { binding, networkService, notificationService } = runtime;
  const acting = actingOf(binding);
  const forgetConnections = (reread?: boolean) =>
    forgetAuthors(client, authorQueryKey('post-author-connection-v1', runtime), reread);
  const forgetReels = (reread?: boolean) =>
    forgetAuthors(client, authorQueryKey('post-author-reel-availability', runtime), reread);
  const forgetAll = (reread?: boolean) => {
    forgetConnections(reread);
    forgetReels(reread);
  };

  // A hint does not tell which author it concerns, so both kinds of knowledge are forgotten. The
  // acting identity goes along with the subscription.
  const hints = createNotificationRefreshSubscription({
    subscribe: (onHint, watch) =>
      notificationService.subscribeNotificationEvents(onHint, { ...acting, ...watch }),
    isForeground: isPageSeen,
    invalidate: forgetAll,
  });
  // Runs once at the start, and again through onComeback whenever the page is returned to.
  hints.recover();

  const stops = [
    onComeback(hints.recover),
    networkService.subscribeChanges((change) => {
      // Only changes of the acting identity count, and they touch connections alone. The reread
      // flag is true just for the settled phase; in other phases it is false.
      if (isOwnChange(change, acting)) forgetConnections(change.phase === 'settled');
    }),
    onWindowEvent('flashReelLifecycleChanged', () => forgetReels()),
    runtime.media ? followReelLists(client, runtime, forgetReels) : () => {},
  ];
  return () => {
    hints.dispose();
    for (const stop of stops) stop();
    forgetAll(false);
  };
}

/** A list that was read again can show that somebody published, or deleted their last one. */
function followReelLists(
  client: QueryClient,
  { lifetimeKey }: EphemeralRuntime,
  onChange: () => void,
): () => void {
  // The last seen content of each list, by query hash, so that lists of different keys are not
  // compared with each other.
  const seen = new Map<string, string>();
  // The subscription hears every query in the cache, so other queries, other lifetimes and lists
  // without data yet are left out first.
  return client.getQueryCache().subscribe(({ type, query: { queryKey, queryHash, state } }) => {
    const isReelList = queryKey[0] === 'flash-reels' && queryKey.includes(lifetimeKey);
    if (!isReelList || type !== 'updated' || !Array.isArray(state.data)) return;
    // Only these fields decide whether a list has changed. A new like count goes unnoticed, while
    // another order of the same Reels counts as a change.
    const reels = (state.data as FlashReelRecord[]).map((reel) => [
      reel.id,
      reel.author_context_id,
      reel.state,
      reel.privacy,
    ]);
    const now = JSON.stringify(reels);
    // A list seen for the first time has no earlier content and therefore counts as changed.
    if (seen.get(queryHash) !== now) onChange();
    seen.set(queryHash, now);
  });
}
