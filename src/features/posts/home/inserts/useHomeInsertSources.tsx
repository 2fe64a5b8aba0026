import { type UseQueryResult, useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import { createHintSubscription } from '#core/data/hintSubscription.ts';
import { isDefinitiveError } from '#core/data/refusals.ts';
import { actingOf } from '#core/identity/actingScope.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type { PresentationLease } from '#core/identity/screenRuntime.ts';
import { lazyStore, useLazyStore } from '#core/page/lazyStore.ts';
import { isDocumentVisible } from '#core/page/windowEvents.ts';
import { ephemeralListKey } from '#features/ephemeral/lists/ephemeralLists.records.ts';
import type {
  EphemeralRuntime,
  FlashReelRecord,
} from '#features/ephemeral/runtime/ephemeralRuntime.records.ts';
import { isOwnChange } from '#features/network/connections/connection.records.ts';
import { restoreHomeSnapshot } from '#storage/snapshots/homeSnapshot.ts';
import type { FeedTab } from '../../feed/feedQueries.adapter.ts';
import { readHomeCopy } from '../../feed/homeCopy.adapter.ts';
import { type HomeInsertEntry, resolveInsertRows } from '../../feed/insertPlanner.records.ts';
import type { FeedInsertSources } from '../../feed/useFeedInserts.ts';
import type { NewsService } from '../../news/newsService.adapter.ts';
import { insertKeys, newsInsertQuery, peopleInsertQuery } from './insertQueries.adapter.ts';

interface HomeInsertOptions {
  runtime: EphemeralRuntime | null;
  newsService: NewsService | null;
  reels: readonly FlashReelRecord[];
  /** All that the account may act as: nobody is proposed to themselves. */
  selfIdentities: readonly ProfileTarget[];
  presentationCache: PresentationLease | null;
  tab: FeedTab;
  /** The posts are there and the person sees them: what stands between them can follow. */
  active: boolean;
  isInteractive(): boolean;
  onProfile(identity: ProfileTarget): void;
}

/** Nothing is placed before its cards can be drawn: one that came later would push the posts apart. */
export const insertCards = lazyStore(
  () => import('./HomeInsertCard.tsx'),
  (cards) => cards,
);

const none: readonly never[] = [];

/** What was read before is still good after a failure that may pass. */
function itemsOf<T>({ data = none, error }: UseQueryResult<readonly T[]>): readonly T[] {
  return error && isDefinitiveError(error) ? none : data;
}

/** The posts that this start painted from the device's copy: nothing may push them apart. */
function useSavedPosts({ runtime, presentationCache, tab, active }: HomeInsertOptions) {
  // Posts that were read before are in no copy of an earlier start, and another tab was not painted.
  const [startTab, setStartTab] = useState(active ? null : tab);
  if (startTab && startTab !== tab) setStartTab(null);
  const canRead = startTab !== null && runtime !== null && presentationCache !== null;
  const { data, isPending } = useQuery({
    queryKey: ['home-saved-posts', runtime?.lifetimeKey, tab],
    queryFn: async () => {
      const copy = await readHomeCopy(presentationCache!, tab);
      const saved = restoreHomeSnapshot(copy, runtime!.binding.scope);
      return saved?.items.map(({ id }) => id) ?? [];
    },
    enabled: canRead,
    staleTime: Infinity,
    networkMode: 'always',
  });
  return { pending: canRead && isPending, postIds: (canRead && data) || none };
}

/** What stands between the posts of Home; null until all of it was read or has failed. */
export function useHomeInsertSources(options: HomeInsertOptions): FeedInsertSources | null {
  const { runtime, newsService, selfIdentities, reels, onProfile } = options;
  const client = useQueryClient();
  const active = options.active && runtime !== null;
  const news = useQuery({
    ...newsInsertQuery(runtime, newsService),
    enabled: active && newsService !== null,
  });
  const people = useQuery({ ...peopleInsertQuery(runtime, selfIdentities), enabled: active });
  const handoff = useSavedPosts(options);
  const cards = useLazyStore(insertCards, active);
  const [articles, profiles] = [itemsOf(news), itemsOf(people)];
  const pools = useMemo(
    () => ({ news: articles, people: profiles, reels }),
    [articles, profiles, reels],
  );
  const lifetimeKey = runtime?.lifetimeKey ?? null;
  const hasEnded = !(newsService && news.isPending) && !people.isPending && !handoff.pending;
  // What is placed stays while something that failed is read again.
  const [settledFor, setSettledFor] = useState<string | null>(null);
  if (hasEnded && settledFor !== lifetimeKey) setSettledFor(lifetimeKey);
  const isSettled = runtime !== null && cards !== null && settledFor === lifetimeKey;
  useInsertRefresh(isSettled ? runtime : null, newsService);

  const canAct = () => active && isDocumentVisible() && options.isInteractive();
  const reread = (hasFailed?: true) =>
    client.refetchQueries(
      {
        queryKey: insertKeys(runtime),
        type: 'active',
        predicate: ({ state }) => !hasFailed || state.status === 'error',
      },
      { cancelRefetch: false },
    );

  if (!isSettled) return null;
  const { NewsInsert, PeopleInsert, ReelInsert } = cards;
  function render(entry: HomeInsertEntry) {
    if (entry.kind === 'news') {
      const [article] = resolveInsertRows(entry, pools.news);
      return article && <NewsInsert article={article} disabled={news.isStale} />;
    }
    if (entry.kind === 'people') {
      const rows = resolveInsertRows(entry, pools.people);
      const open = (identity: ProfileTarget) => canAct() && onProfile(identity);
      return (
        rows.length > 0 && <PeopleInsert people={rows} disabled={people.isStale} onProfile={open} />
      );
    }
    const rows = resolveInsertRows(entry, pools.reels);
    return rows.length > 0 && <ReelInsert reels={rows} media={runtime!.media!} />;
  }

  return {
    key: runtime.lifetimeKey,
    pools,
    handoff,
    needsRetry: [news, people].some(({ isError, isFetching }) => isError && !isFetching),
    canAct,
    retry: () => reread(true),
    refreshSources: () => (canAct() ? reread() : Promise.resolve()),
    metadataKeys: runtime.media
      ? [ephemeralListKey(runtime, 'story'), ephemeralListKey(runtime, 'reel')]
      : none,
    render,
  };
}

/** Reads proposals again when they may no longer hold. */
function useInsertRefresh(runtime: EphemeralRuntime | null, newsService: NewsService | null) {
  const client = useQueryClient();
  const follow = useEffectEvent(() => {
    const { binding, networkService, notificationService } = runtime!;
    const acting = actingOf(binding);
    const rereadPeople = () =>
      void client.invalidateQueries({ queryKey: peopleInsertQuery(runtime, none).queryKey });
    const hints = createHintSubscription(
      (_onHint, watch) =>
        notificationService.subscribeNotificationEvents(
          // Other reasons only say that the connection is back.
          ({ reason }) => !reason && rereadPeople(),
          {
            ...acting,
            ...watch,
            onBack() {
              watch.onBack();
              rereadPeople();
            },
          },
        ),
      // Joining alone is no reason to read people again, who were read just before.
      () => {},
    );
    hints.join();
    return [
      networkService.subscribeChanges((change) => {
        if (change.phase === 'settled' && isOwnChange(change, acting)) rereadPeople();
      }),
      hints.leave,
      newsService?.subscribeChanges(({ action, articleId, expected_account_id }) => {
        if (expected_account_id !== acting.expected_account_id) return;
        const { queryKey } = newsInsertQuery(runtime, newsService);
        if (action === 'unpublish') {
          client.setQueryData(queryKey, (items) => items?.filter(({ id }) => id !== articleId));
        }
        void client.invalidateQueries({ queryKey });
      }),
    ];
  });
  const lifetimeKey = runtime?.lifetimeKey;
  useEffect(() => {
    const stops = lifetimeKey ? follow() : none;
    return () => {
      for (const stop of stops) stop?.();
    };
  }, [lifetimeKey]);
}
