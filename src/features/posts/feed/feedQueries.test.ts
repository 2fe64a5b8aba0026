/*
 * Checks how feed pages are fetched and how cached lists of posts are marked stale or patched. The
 * page tests go through `fetchFeedPage` with a fake reader, and refusals are compared by their
 * code. The cache tests fill a new client under six keys, five of the scope and one of another,
 * and then see which entries a call has reached. No query there has an observer, so invalidating
 * marks entries without reading them.
 */
import { QueryClient } from '@tanstack/react-query';
import { mutationsOf } from '#backend/mutations.fixtures.ts';
import { replying } from '#backend/operation.fixtures.ts';
import { describe, expect, it, vi } from 'vitest';
import { buildPostScope, isSamePostScope } from '#core/identity/actingScope.ts';
import { emptyActiveContext } from '#core/identity/scope.ts';
import { postCalls } from '../adapter/postCalls.records.ts';
import { idOf, sampleFeedPage } from '../adapter/replies.fixtures.ts';
import { fakeFeed, postOf, scope } from './feed.fixtures.ts';
import {
  feedQueryKey,
  fetchFeedPage,
  invalidateFeedScope,
  legacyPostService,
  nextFeedPageParam,
  postDetailQueryKey,
} from './feedQueries.adapter.ts';
import { patchPost } from './postPatch.adapter.ts';

describe('the scope of posts', () => {
  const context = {
    ...emptyActiveContext('giulia'),
    isReady: true,
    context_type: 'worker',
    context_id: 'g1',
  } as const;

  it('exists only for a ready context of the account itself', () => {
    expect(buildPostScope({ id: 'giulia' }, context)).toEqual(scope);
    // The context belongs to giulia, so another account gets no scope from it even though it is
    // ready.
    expect(buildPostScope({ id: 'marco' }, context)).toBeNull();
    expect(buildPostScope({ id: 'giulia' }, emptyActiveContext('giulia'))).toBeNull();
    expect(buildPostScope(null, context)).toBeNull();
    expect(isSamePostScope(scope, { ...scope })).toBe(true);
    expect(isSamePostScope(scope, { ...scope, contextId: 'g2' })).toBe(false);
  });
});

describe('a page of the feed', () => {
  const read = (getFeedPosts: unknown, from: unknown = 0, signal = new AbortController().signal) =>
    fetchFeedPage({ read: getFeedPosts as never, scope, tab: 'community', from, signal });
  const answer = (data: unknown) => replying(postCalls.getFeed, async () => ({ data }));

  it('is asked for by the cursor of the one before', async () => {
    const { getFeedPosts } = fakeFeed(...[5, 4, 3, 2, 1].map((n) => postOf(n)));
    const first = await read(getFeedPosts);
    const second = await read(getFeedPosts, first.next_cursor);
    expect(second.items.map(({ content }) => content)).toEqual(['Post 2', 'Post 1']);
    // A numeric `from` is sent as `offset`, anything else as `cursor`, and never both. The cursor
    // names post 3, the last of the first page, so the second begins with post 2.
    expect(
      getFeedPosts.mock.calls.map(([{ offset, cursor, limit }]) => [offset, cursor, limit]),
    ).toEqual([
      [0, undefined, 20],
      [undefined, { id: idOf(3) }, 20],
    ]);
  });

  it('must lead on, and not to itself', async () => {
    // All three are asked for from `{ id: 'here' }`. A missing cursor and an array are no record,
    // and there is no usable offset to fall back on; the third is a valid cursor but equals the
    // one just used.
    const codes = await Promise.all(
      [
        { ...sampleFeedPage, next_cursor: undefined },
        { ...sampleFeedPage, next_cursor: [1] },
        { ...sampleFeedPage, next_cursor: { id: 'here' } },
      ].map((page) => read(answer(page), { id: 'here' }).catch(({ code }) => code)),
    );
    expect(codes).toEqual([
      'INVALID_POST_COLLECTION_PAGE',
      'INVALID_POST_COLLECTION_PAGE',
      'POST_FEED_CURSOR_NOT_ADVANCING',
    ]);
    const byOffset = { ...sampleFeedPage, next_cursor: null, next_offset: 20 };
    expect(nextFeedPageParam(await read(answer(byOffset)))).toBe(20);
    const last = { ...sampleFeedPage, has_more: false, next_cursor: null };
    // Without `has_more` there is no next parameter, so neither the missing cursor nor the
    // comparison with `from` matters.
    expect((await read(answer(last), { id: 'here' })).has_more).toBe(false);
  });

  it('is refused for what makes it a page, never for a post', async () => {
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    const refused = new Set<string>();
    for (const { path, value } of mutationsOf(sampleFeedPage)) {
      // A value that is accepted adds nothing, so the absence of any path inside a post shows that
      // a damaged post does not cost the page. The first code comes from the reader, as
      // `fetchFeedPage` does not throw it; the last comes from `nextFeedPageParam`.
      await read(answer(value)).catch(({ code }) => refused.add(`${path}: ${code}`));
    }
    expect([...refused]).toEqual([
      'items: INVALID_POST_FEED_PAGE',
      'has_more: INVALID_POST_FEED_PAGE',
      'next_cursor: INVALID_POST_COLLECTION_PAGE',
    ]);
  });

  it('does not come when nobody waits for it any more', async () => {
    const leaving = new AbortController();
    const late = read(
      async () => {
        // Aborted during the read: the check after it throws the signal's reason and the finished
        // page is discarded. Below, the signal is aborted beforehand, so the reader is not even
        // called.
        leaving.abort(new Error('left'));
        return sampleFeedPage;
      },
      0,
      leaving.signal,
    );
    await expect(late).rejects.toThrow('left');
    const { getFeedPosts } = fakeFeed();
    await expect(read(getFeedPosts, 0, leaving.signal)).rejects.toThrow('left');
    expect(getFeedPosts).not.toHaveBeenCalled();
  });
});

it('refuses what is asked of no service', () =>
  expect(legacyPostService.getPoll({ post_id: idOf(1) })).rejects.toMatchObject({ status: 501 }));

describe('cached lists of posts', () => {
  const other = { ...scope, contextId: 'g2' };
  // The collection key has 'saved' between its root and the scope and 'x' behind it. `isOwnedBy`
  // skips the second place, compares 'giulia', 'worker' and 'g1' with the next three and ignores
  // the rest.
  const keys = {
    community: feedQueryKey(scope, 'community', true, 'rights'),
    following: feedQueryKey(scope, 'following'),
    detail: postDetailQueryKey(scope, idOf(1)),
    otherDetail: postDetailQueryKey(scope, idOf(2)),
    saved: ['post-collection', 'saved', 'giulia', 'worker', 'g1', 'x'],
    foreign: feedQueryKey(other, 'community'),
  };
  const page = (...items: ReturnType<typeof postOf>[]) => ({
    pages: [{ items, has_more: false }],
    pageParams: [0],
  });
  function open() {
    const client = new QueryClient();
    // The detail keys get a page as well, since the tests ask only whether they are stale.
    for (const queryKey of Object.values(keys))
      client.setQueryData(queryKey, page(postOf(2), postOf(1)));
    const stale = () =>
      Object.entries(keys).flatMap(([name, key]) =>
        client.getQueryState(key)!.isInvalidated ? name : [],
      );
    const posts = (key: readonly unknown[]) =>
      client.getQueryData<ReturnType<typeof page>>(key)!.pages[0]!.items;
    return { client, stale, posts };
  }

  it('become stale for the scope and the post that changed', () => {
    const { client, stale } = open();
    // The marks are set synchronously, so `stale` can look at once.
    invalidateFeedScope(client, scope, idOf(1));
    expect(stale()).toEqual(['community', 'following', 'detail', 'saved']);
    // Marks from the first call remain, so `otherDetail` is what `allDetails` adds. The feed of
    // context g2 stays fresh both times.
    invalidateFeedScope(client, scope, null, { allDetails: true });
    expect(stale()).toEqual(['community', 'following', 'detail', 'otherDetail', 'saved']);
  });

  it('take a change of one post, and take it back, without touching another', () => {
    const { client, posts, stale } = open();
    const [untouched] = posts(keys.community);
    const { likes_count } = posts(keys.community)[1]!;
    patchPost(client, scope, idOf(1), { is_liked: true, likes_count: 9 });
    patchPost(client, scope, idOf(2), { is_saved: false });
    // Taking back the like of post 1 must leave the later change of post 2 in place, so restoring
    // a copy of the whole list would fail here.
    patchPost(client, scope, idOf(1), { is_liked: false, likes_count });
    for (const key of [keys.community, keys.following, keys.saved]) {
      expect(posts(key)).toEqual([{ ...untouched, is_saved: false }, postOf(1)]);
    }
    expect(posts(keys.foreign)[0]).toEqual(untouched);
    expect(stale()).toEqual([]);
    // With null in place of a change, the post is removed from the list.
    patchPost(client, scope, idOf(2), null);
    expect(posts(keys.following)).toEqual([postOf(1)]);
  });

  it('keep a change that a read began before', async () => {
    const { client, posts } = open();
    const late = Promise.withResolvers<ReturnType<typeof page>>();
    // With `staleTime: 0` the cached list counts as stale and a read really starts. It is still
    // pending when post 1 is patched, and the list it brings was made without the like, which must
    // survive its arrival.
    const reading = client.fetchQuery({
      queryKey: keys.following,
      queryFn: () => late.promise,
      staleTime: 0,
    });
    patchPost(client, scope, idOf(1), { is_liked: true });
    late.resolve(page(postOf(3), postOf(1)));
    await reading;
    expect(posts(keys.following).map(({ is_liked }) => is_liked)).toEqual([false, true]);
  });
});
