import type { InfiniteData, QueryClient, QueryKey } from '@tanstack/react-query';
import { createPostServiceFacade } from '#backend/facades/posts.ts';
import { actingAs, type PostScope, scopedQueryKey } from '#core/identity/actingScope.ts';
import { codeError, createBackendError } from '#core/data/errors.ts';
import { isCount, isRecord, type PlainRecord } from '#core/data/guards.ts';
import { markPageChanged } from '#core/data/pagedQuery.ts';
import type { PostService } from '../adapter/postService.records.ts';
import type { FeedPage } from '../adapter/post.records.ts';

export type FeedTab = 'community' | 'following';
export const FEED_PAGE_SIZE = 20;

/* Where the cache keeps them. */

/** Without a tab, the beginning of the keys of all feeds of the scope. */
export function feedQueryKey(
  scope: PostScope | null,
  tab?: FeedTab,
  activity = false,
  authority?: string,
): QueryKey {
  const live = activity ? [...(authority ? [authority] : []), 'activity-v1'] : [];
  return [...scopedQueryKey('feed', scope), ...(tab ? [tab, ...live] : [])];
}

export function postDetailQueryKey(scope: PostScope | null, postId: string): QueryKey {
  const [root, ...owner] = scopedQueryKey('post-detail', scope);
  return [root, postId, ...owner];
}

/** Keys that begin with a root, anything at all, and the scope. */
const isOwnedBy =
  (root: string, scope: PostScope) =>
  ({ queryKey }: { queryKey: QueryKey }) =>
    queryKey[0] === root &&
    scopedQueryKey(root, scope).every((part, i) => !i || part === queryKey[i + 1]);

export type FeedData = InfiniteData<FeedPage>;

/** The cached lists of the scope's posts: its feeds and its collections of saved and other posts. */
export function findPostLists(queryClient: QueryClient, scope: PostScope) {
  const cache = queryClient.getQueryCache();
  return [
    ...cache.findAll({ queryKey: feedQueryKey(scope) }),
    ...cache.findAll({ predicate: isOwnedBy('post-collection', scope) }),
  ];
}

/** Whether a page shows the post, be it inside a repost. */
const showsPost = ({ items }: FeedPage, postId: string | null) =>
  items.some(({ id, original_post: original }) => id === postId || original?.id === postId);

/** Marks stale whatever shows posts of the scope, after a post was written, changed or deleted. */
export function invalidateFeedScope(
  queryClient: QueryClient,
  scope: PostScope,
  postId: string | null = null,
  {
    allDetails = false,
    refetchType = 'active',
  }: { allDetails?: boolean; refetchType?: 'active' | 'none' } = {},
): void {
  for (const { state } of findPostLists(queryClient, scope)) {
    for (const page of (state.data as FeedData | undefined)?.pages ?? []) {
      if (showsPost(page, postId)) markPageChanged(page);
    }
  }
  const invalidate = (filters: Parameters<QueryClient['invalidateQueries']>[0]) =>
    void queryClient.invalidateQueries({ ...filters, refetchType });
  invalidate({ queryKey: feedQueryKey(scope) });
  if (allDetails) invalidate({ predicate: isOwnedBy('post-detail', scope) });
  else if (postId) invalidate({ queryKey: postDetailQueryKey(scope, postId), exact: true });
  invalidate({ predicate: isOwnedBy('post-collection', scope) });
}

/* Reading them. */

interface FeedRead {
  read: PostService['getFeedPosts'];
  scope: PostScope | null;
  tab: FeedTab;
  /** What `nextFeedPageParam` gave, or 0 for the beginning. */
  from: unknown;
  signal: AbortSignal;
  /** Asks for what happened to the posts lately. */
  activity?: boolean;
}

export async function fetchFeedPage(options: FeedRead): Promise<FeedPage> {
  const { read, scope, tab, from, signal, activity } = options;
  if (!scope) throw codeError('POST_CONTEXT_REQUIRED');
  const assertCurrent = () => signal.throwIfAborted();
  assertCurrent();
  const page = await read(
    {
      ...actingAs(scope),
      feed_mode: tab,
      limit: FEED_PAGE_SIZE,
      ...(typeof from === 'number' ? { offset: from as 0 } : { cursor: from }),
      ...(activity && { activity_preview: true }),
    },
    { assertCurrent },
  );
  assertCurrent();
  const next = nextFeedPageParam(page);
  // A page that leads to itself would be loaded for ever.
  if (next && JSON.stringify(next) === JSON.stringify(from)) {
    throw codeError('POST_FEED_CURSOR_NOT_ADVANCING');
  }
  return page;
}

/** The cursor of the next page, or its offset where there is none. */
export function nextFeedPageParam(page: FeedPage): PlainRecord | number | undefined {
  const { has_more, next_cursor, next_offset } = page;
  if (!has_more) return undefined;
  if (isRecord(next_cursor)) return next_cursor;
  if (isCount(next_offset) && next_offset > 0) return next_offset;
  throw codeError('INVALID_POST_COLLECTION_PAGE');
}

const refuse = async () => {
  throw createBackendError(501, 'LEGACY_POSTS_NOT_MIGRATED');
};

/** For controls that were given no post service: every operation is refused. */
export const legacyPostService: PostService = createPostServiceFacade(
  new Proxy({} as PostService, { get: () => refuse, has: () => true }),
);
