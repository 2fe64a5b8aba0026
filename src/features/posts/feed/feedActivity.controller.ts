import type { Query, QueryClient } from '@tanstack/react-query';
import {
  changedPosts,
  concernsPost,
  type RealtimeHintEvent,
} from '#backend/hintChannels.records.ts';
import type { IsCurrent } from '#core/data/currency.ts';
import { createHintSubscription } from '#core/data/hintSubscription.ts';
import { changeAllRows, rowsOf } from '#core/data/pagedQuery.ts';
import { actingAs, type PostScope } from '#core/identity/actingScope.ts';
import { isDocumentVisible, onComeback, onWindowEvent } from '#core/page/windowEvents.ts';
import type { PostRecord } from '../adapter/post.records.ts';
import type { PostService } from '../adapter/postService.records.ts';
import { type FeedData, feedQueryKey } from './feedQueries.adapter.ts';

/** With an authority, only what was read in the same session and context. */
interface ActivityScope extends PostScope {
  authority?: string;
}

/** The same post without what happened to it lately. */
export function withoutActivity(post: PostRecord): PostRecord {
  if (post.activity === undefined) return post;
  const { activity: _, ...rest } = post;
  return rest;
}

const activityFeeds = (client: QueryClient, { authority, ...scope }: ActivityScope) =>
  client.getQueryCache().findAll({
    queryKey: feedQueryKey(scope),
    predicate: ({ queryKey }) =>
      queryKey.at(-1) === 'activity-v1' && (!authority || queryKey.at(-2) === authority),
  });

interface Invalidation {
  refetch?: boolean;
  isCurrent?: IsCurrent;
  /** Only of these posts; by default of all. */
  isAbout?(post: PostRecord): boolean;
}

/**
 * Takes away what can no longer be relied on and marks the feeds stale. With `refetch` those on
 * screen are read again, once for all who ask in the same moment. Tells whether they were.
 */
export async function invalidateFeedActivity(
  client: QueryClient,
  scope: ActivityScope,
  { refetch = false, isCurrent = () => true, isAbout = () => true }: Invalidation = {},
): Promise<boolean> {
  const feeds = activityFeeds(client, scope);
  for (const feed of feeds) {
    const held = feed.state.data as FeedData | undefined;
    const data =
      held && changeAllRows(held, (post) => [isAbout(post) ? withoutActivity(post) : post]);
    // Not `invalidate()`, which also deletes the saved copy of Home: that one holds no activity.
    if (data) feed.setState({ data, isInvalidated: true });
  }
  if (!refetch) return false;
  // Cutting short a read under way would lose the next page that somebody has asked for.
  await Promise.allSettled(feeds.map(async (feed) => feed.promise));
  if (!isCurrent()) return false;
  const isOurs = (query: Query) => feeds.includes(query);
  await client.refetchQueries({ predicate: isOurs, type: 'active' }, { cancelRefetch: false });
  return true;
}

/** Between one re-read and the next, so that a busy network does not keep everybody reading. */
const restMs = 1000;

interface RefresherOptions {
  client: QueryClient;
  service: Pick<PostService, 'subscribePostActivityEvents'>;
  scope: ActivityScope;
}

/** Reads the scope's feeds again whenever something happens to posts, while somebody looks. */
export function createPostActivityRefresher({ client, service, scope }: RefresherOptions) {
  let alive = true;
  let appActive = !document.body.hasAttribute('data-native-session-paused');
  /** Something may have happened since the last re-read began. */
  let due = false;
  let reading = false;
  const isRunning = () => alive && appActive && isDocumentVisible();

  async function readAgain(): Promise<void> {
    if (reading) return;
    reading = true;
    while (due && isRunning()) {
      due = false;
      const options = { refetch: true, isCurrent: isRunning, isAbout: () => false };
      if (!(await invalidateFeedActivity(client, scope, options))) due = true;
      await new Promise((rested) => setTimeout(rested, restMs));
    }
    reading = false;
  }

  function drop(isAbout?: Invalidation['isAbout']): void {
    due = true;
    void invalidateFeedActivity(client, scope, { isAbout });
  }

  function refresh(isAbout?: Invalidation['isAbout']): void {
    drop(isAbout);
    void readAgain();
  }

  /** What happens to posts that nobody here sees costs nothing. */
  function isNews(hint: RealtimeHintEvent): boolean {
    if (hint.has_new || !changedPosts(hint)) return true;
    return activityFeeds(client, scope).some(({ state: { data, fetchStatus } }) => {
      const { pages = [] } = (data as FeedData | undefined) ?? {};
      // A reply that is on its way may be older than the hint.
      return fetchStatus === 'fetching' || rowsOf(pages).some((post) => concernsPost(hint, post));
    });
  }

  const channel = createHintSubscription(
    (onHint, watch) =>
      service.subscribePostActivityEvents?.(
        (hint) => {
          const { reason, domain } = hint;
          if (reason === 'online') recover();
          else if (reason) onHint();
          else if (domain === 'post_activity' && isNews(hint)) {
            refresh((post) => concernsPost(hint, post));
          }
        },
        {
          ...actingAs(scope),
          onError: () => drop(),
          onClose(reason) {
            watch.onClose(reason);
            drop();
          },
          onBack: () => isRunning() && watch.onBack(),
        },
      ),
    // Also once it has joined: what was read before came without activity.
    () => refresh(),
  );

  /** Catches up after the page was hidden or offline, or the channel has closed. */
  function recover(): void {
    if (!isRunning()) return;
    channel.join();
    due ||= activityFeeds(client, scope).some(
      (feed) => feed.isActive() && feed.state.status === 'error',
    );
    void readAgain();
  }

  const stops = [
    // First, or `recover` would find the application still away.
    onWindowEvent('vesk:native-app-state-change', ({ isActive }) => {
      appActive = isActive;
    }),
    onComeback(recover),
    onWindowEvent('pullToRefresh', recover),
  ];
  void invalidateFeedActivity(client, scope);
  if (isRunning()) channel.join();

  return Object.freeze({
    refresh: () => refresh(),
    recover,
    stop() {
      alive = false;
      for (const stop of stops) stop();
      channel.leave();
      drop();
    },
  });
}
