import { useQueryClient } from '@tanstack/react-query';
import { Fragment, useEffect, useEffectEvent, useLayoutEffect, useMemo, useRef } from 'react';
import { flushSync } from 'react-dom';
import type { Services } from '#backend/services.records.ts';
import { buildPostScope } from '#core/identity/actingScope.ts';
import type { AccountRecord } from '#core/identity/auth.ts';
import { isRefusedRead, offlineText } from '#core/data/refusals.ts';
import { moveFocusTo } from '#core/page/focus.ts';
import { useManualRefreshTarget } from '#core/page/manualRefresh.ts';
import type { ActiveContext } from '#core/identity/scope.ts';
import type { ScreenRuntime } from '#core/identity/screenRuntime.ts';
import { useLate } from '#core/hooks/useLate.ts';
import { useStable } from '#core/hooks/useStable.ts';
import { isDocumentVisible, sendWindowEvent } from '#core/page/windowEvents.ts';
import { Button } from '#ui/commands/Button.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { LoadMore } from '#ui/lists/LoadMore.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import type { PostRecord } from '../adapter/post.records.ts';
import { PostCardSkeleton } from '../card/PostCard.tsx';
import type { PostCallbacks } from '../services/postNavigation.records.ts';
import { EmptyFeed } from './EmptyFeed.tsx';
import { FeedNews } from './FeedNews.tsx';
import { FeedRow } from './FeedRow.tsx';
import { FEED_PAGE_SIZE, type FeedTab } from './feedQueries.adapter.ts';
import { removeHomeCopy, writeHomeCopy } from './homeCopy.adapter.ts';
import { firstScreen } from './postHeight.records.ts';
import { type FeedInsertSources, useFeedInserts } from './useFeedInserts.ts';
import { useFeedRefresh } from './useFeedRefresh.ts';
import { useHomeFeedQuery } from './useHomeFeedQuery.ts';
import { useNewPosts } from './useNewPosts.ts';
import { useWindowSize } from './useWindowSize.ts';

export interface HomeFeedProps
  extends Pick<ScreenRuntime, 'manualRefreshRef' | 'manualRefreshKey' | 'presentationCache'> {
  user: AccountRecord;
  activeContext: ActiveContext;
  feedMode: FeedTab;
  services: Services;
  postCallbacks: PostCallbacks;
  activityAuthority: string;
  /** What of these posts is kept on the device; null keeps nothing, as while Home still loads. */
  makeCopy: ((posts: readonly PostRecord[]) => object | null) | null;
  insertSources: FeedInsertSources | null;
  /** The page is on screen, not parked behind another one. */
  viewActive: boolean;
  isInteractive(): boolean;
  /** So many posts are new that nothing is left of what somebody was reading. */
  onBeginAnew(): void;
}

/** Whoever waits longer for the posts gets the rest of Home: one hanging list must not keep it locked. */
const patienceMs = 3000;

export function HomeFeed(props: HomeFeedProps) {
  const { user, activeContext, feedMode: tab, services, activityAuthority: authority } = props;
  const { presentationCache: cache, makeCopy, insertSources, viewActive } = props;
  const { postService } = services;
  const client = useQueryClient();
  const root = useRef<HTMLDivElement>(null);
  const size = useWindowSize();
  const scope = useMemo(() => buildPostScope(user, activeContext), [user, activeContext]);

  const feed = useHomeFeedQuery({ scope, tab, postService, authority });
  const { items, error, dataUpdatedAt, refetch } = feed;
  const news = useNewPosts(items, scope);
  const beginAnew = useEffectEvent(props.onBeginAnew);
  useLayoutEffect(() => {
    if (news.beginnings) beginAnew();
  }, [news.beginnings]);
  const inserts = useFeedInserts(insertSources, news.shown, tab);
  // Where posts tell of their activity, the shell reads the feed again, also while Home is parked.
  useFeedRefresh({ scope: postService.subscribePostActivityEvents ? null : scope, tab });

  const isShown = scope !== null && feed.isShown;
  const isRefused = !isShown && isRefusedRead(error);
  const isOffline = feed.fetchStatus === 'paused';
  const isLate = useLate(scope !== null && feed.isAwaited && !isOffline, patienceMs);

  useManualRefreshTarget({
    targetRef: props.manualRefreshRef,
    key: props.manualRefreshKey,
    enabled: scope !== null && viewActive,
    isCurrent: () => props.isInteractive() && isDocumentVisible(),
    async refresh({ assertCurrent }) {
      sendWindowEvent('pullToRefresh');
      const lists = insertSources?.metadataKeys ?? [];
      const [{ isError }] = await Promise.all([
        refetch({ cancelRefetch: false }),
        insertSources?.refreshSources(),
        ...lists.map((queryKey) =>
          client.refetchQueries(
            { queryKey, exact: true, type: 'active' },
            { cancelRefetch: false },
          ),
        ),
      ]);
      assertCurrent();
      // Whoever pulls is at the top of Home, where the list does not show that it is old.
      if (isError) toast.error('Feed non aggiornato. Riprova');
      news.show();
      return !isError;
    },
  });

  // An invalidation deletes the copy, and a re-read may bring the very same posts: hence the time.
  const latest = useMemo(() => ({ posts: items, readAt: dataUpdatedAt }), [items, dataUpdatedAt]);
  useEffect(() => {
    if (!cache) return;
    if (isRefused) void removeHomeCopy(cache, tab);
    const copy = isShown && makeCopy?.(latest.posts);
    if (copy) void writeHomeCopy(cache, tab, copy);
  }, [cache, tab, isRefused, isShown, makeCopy, latest]);

  const callbacks = useStable({
    ...props.postCallbacks,
    isCurrentView: () => viewActive && props.isInteractive(),
  });
  const card = useMemo(() => {
    const { postService, postWorkflow, chatService } = services;
    return {
      ...callbacks,
      currentUser: user,
      postService,
      commentService: postService,
      postWorkflow,
      chatService,
      enableSupabaseEdit: true,
    };
  }, [callbacks, user, services]);

  function showNews(): void {
    // Added after the page has moved, they would push what is in sight down and stay above it.
    flushSync(news.show);
    root.current?.scrollIntoView({ block: 'start' });
    // The button has gone, and the keyboard goes on with the first of them.
    const newest = root.current?.querySelector<HTMLElement>('article');
    if (newest) moveFocusTo(newest);
  }

  async function showProposals(): Promise<void> {
    const find = () => [...(root.current?.querySelectorAll<HTMLElement>(':scope > section') ?? [])];
    const before = find().length;
    await inserts.propose();
    const placed = find();
    // They stand between posts that were read already: this one is the nearest.
    const last = placed.length > before ? placed.at(-1) : undefined;
    last?.scrollIntoView({ block: 'center' });
    if (last) moveFocusTo(last);
  }

  function renderPosts() {
    if (!items.length && isOffline) {
      return <ErrorBox>{offlineText}</ErrorBox>;
    }
    if (feed.hasFailed && !items.length) {
      return (
        <ErrorBox unasked busy={feed.busy} onRetry={() => void refetch()}>
          Impossibile caricare il feed.
        </ErrorBox>
      );
    }
    if (feed.isAwaited) return [0, 1, 2].map((key) => <PostCardSkeleton key={key} />);
    if (!items.length) return <EmptyFeed tab={tab} />;
    const firstRows = firstScreen(news.shown, size).length;
    return news.shown.map((post, index) => (
      <Fragment key={post.id}>
        <FeedRow
          post={post}
          isFirst={index < firstRows}
          windowWidth={size.innerWidth}
          near={feed.near}
          onNear={feed.onNear}
          card={card}
        />
        {inserts.insertAfter(post.id)}
      </Fragment>
    ));
  }

  return (
    <div
      ref={root}
      className="ql-feed"
      data-application-startup-terminal={feed.hasFailed ? '' : undefined}
      data-persistent-page-ready={isShown || isLate || undefined}
      data-ui-navigation-ready={isShown || undefined}
    >
      <FeedNews
        count={news.count}
        onShow={showNews}
        isOffline={isOffline && items.length > 0}
        isLate={isLate}
        onRetry={isLate || (isShown && feed.hasFailed) ? () => void refetch() : undefined}
      />
      {renderPosts()}
      {inserts.canPropose && (
        <Button data-retry disabled={!insertSources?.canAct()} onClick={() => void showProposals()}>
          Aggiorna proposte
        </Button>
      )}
      {feed.more?.failed && (
        <p role="alert" className="text-center text-muted">
          Non è stato possibile caricare altri post. Puoi riprovare.
        </p>
      )}
      {isShown && feed.more && (
        <LoadMore {...feed.more}>Carica altri {FEED_PAGE_SIZE} post</LoadMore>
      )}
    </div>
  );
}
