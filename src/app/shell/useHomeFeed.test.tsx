/*
 * Covers the three hooks that keep the Home feed fresh: the lasting subscription, the reread after
 * a change in connections, and the removal of saved copies. The subscription is judged by what
 * reaches a mocked `useFeedRefresh`; the other two run against a real `QueryClient`, whose cache
 * state and events are what they work with.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { renderHook } from '@testing-library/react';
import type { ReactNode } from 'react';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { Services } from '#backend/services.records.ts';
import { emptyActiveContext } from '#core/identity/scope.ts';
import type { PresentationLease } from '#core/identity/screenRuntime.ts';
import { feedQueryKey } from '#features/posts/feed/feedQueries.adapter.ts';
import { useFeedOfConnections, useHomeCopyRemoval, useHomeFeed } from './useHomeFeed.ts';

/**
 * `vi.mock` is moved above the imports, so the function its factory uses has to be hoisted as
 * well.
 */
const refresh = vi.hoisted(() => vi.fn());
vi.mock('#features/posts/feed/useFeedRefresh.ts', () => ({ useFeedRefresh: refresh }));

const scope = {
  ...emptyActiveContext('giulia'),
  isReady: true,
  context_type: 'worker' as const,
  context_id: 'g1',
};

const owner = { accountId: 'giulia', contextType: 'worker', contextId: 'g1' } as const;
const withClient =
  (client: QueryClient) =>
  ({ children }: { children: ReactNode }) => (
    <QueryClientProvider client={client}>{children}</QueryClientProvider>
  );

describe('useHomeFeed', () => {
  // The hook only looks at whether this method exists; nothing calls it, since the refresh hook is
  // mocked.
  const live = {
    subscribePostActivityEvents: () => () => {},
  } as unknown as Services['postService'];
  const run = (first: { isHome: boolean; authority?: string; postService?: typeof live }) =>
    renderHook(
      ({ isHome, authority = 'a', postService = live }: typeof first) =>
        useHomeFeed({ scope: owner, postService, authority, isHome }),
      { initialProps: first, reactStrictMode: true },
    );
  // A null scope is how the hook says "do not subscribe". Only the last call counts, because
  // setting state during a render makes React render again at once.
  const subscribed = () => refresh.mock.lastCall![0].scope !== null;

  beforeEach(() => refresh.mockReset());

  it('subscribes at the first visit to Home and stays subscribed until rights change', () => {
    const { rerender } = run({ isHome: false });
    expect(subscribed()).toBe(false);
    rerender({ isHome: true });
    rerender({ isHome: false });
    expect(subscribed()).toBe(true);
    // The visit was recorded under "a", so under "b" it no longer counts until Home is opened
    // again.
    rerender({ isHome: false, authority: 'b' });
    expect(subscribed()).toBe(false);
  });

  it('does nothing where there is nothing to subscribe to', () => {
    run({ isHome: true, postService: {} as typeof live });
    expect(subscribed()).toBe(false);
  });
});

it('reads the feeds again only for another number of connections', () => {
  const queryClient = new QueryClient();
  const key = feedQueryKey(owner, 'following');
  // Writing data clears the invalidated mark, so each count is judged by itself and not by what an
  // earlier one left behind.
  const isStaleWith = (count: number | null) => {
    queryClient.setQueryData(key, {});
    rerender({ count });
    return queryClient.getQueryState(key)!.isInvalidated;
  };
  const { rerender } = renderHook(({ count }) => useFeedOfConnections(owner, count), {
    initialProps: { count: null } as { count: number | null },
    wrapper: withClient(queryClient),
  });
  // The first 3 is only remembered. Null is skipped without forgetting the 3, so the next 3
  // changes nothing; 4 differs from 3, and 5 differs from the 4 before the null.
  const counts = [3, 3, null, 3, 4, null, 5];
  expect(counts.filter(isStaleWith)).toEqual([4, 5]);
});

describe('useHomeCopyRemoval', () => {
  it('drops the saved copy of the feed or the strips that were invalidated, and no other', () => {
    const queryClient = new QueryClient();
    const remove = vi.fn(async () => true);
    // In order: the feed without a tab, the feed of a tab, another context, another account,
    // another kind of query, and the strips.
    const keys = [
      ['feed', 'giulia', 'worker', 'g1'],
      ['feed', 'giulia', 'worker', 'g1', 'following'],
      ['feed', 'giulia', 'company', 'c1'],
      ['feed', 'marco', 'worker', 'g1'],
      ['post-detail', 'giulia', 'worker', 'g1'],
      ['stories-home'],
    ];
    for (const key of keys) queryClient.setQueryData(key, {});
    renderHook(
      () => useHomeCopyRemoval('giulia', scope, { remove } as unknown as PresentationLease),
      { wrapper: withClient(queryClient) },
    );
    // `exact` matters: the first key is a prefix of the second, and would otherwise invalidate
    // both.
    for (const queryKey of keys) void queryClient.invalidateQueries({ queryKey, exact: true });
    // A feed key without a tab stands for "community", and the second key names "following". The
    // last two calls both come from the strips, which appear in both tabs. The three keys in
    // between cause no call.
    expect(remove.mock.calls).toEqual([
      [{ domain: 'home', key: 'community' }],
      [{ domain: 'home', key: 'following' }],
      [{ domain: 'home', key: 'community' }],
      [{ domain: 'home', key: 'following' }],
    ]);
  });
});
