/*
 * Reads saved or hidden posts page by page from the post service and checks each page before
 * handing it on. One unfit row, too many rows or an unfit cursor rejects the whole page, so
 * callers never receive part of it.
 */
import { codeError } from '#core/data/errors.ts';
import { contextType, flag, having, oneOf, text, uuidString } from '#core/data/exact.ts';
import { isRecord } from '#core/data/guards.ts';
import { actingAs, type PostScope } from '#core/identity/actingScope.ts';
import type { FeedPage } from '#features/posts/adapter/post.records.ts';
import type { PostService } from '#features/posts/adapter/postService.records.ts';
import { FEED_PAGE_SIZE, nextFeedPageParam } from '#features/posts/feed/feedQueries.adapter.ts';

export type Collection = 'saved' | 'hidden';

/**
 * What a row must carry for its collection. The check on hidden_entry_id is what lets the hidden
 * page send it without testing for null.
 */
const entries = {
  saved: having({ saved_entry_id: uuidString, is_saved: oneOf(true) }),
  hidden: having({
    hidden_entry_id: uuidString,
    author_context_type: contextType,
    author_context_id: text(),
    can_edit: flag,
  }),
};
const brokenPage = { saved: 'INVALID_SAVED_POST_PAGE', hidden: 'INVALID_HIDDEN_PAGE' };

/** Under the root that `invalidateFeedScope` and `patchPost` look for. */
export const collectionQueryKey = (collection: Collection, scope: PostScope, actingKey: string) => [
  'post-collection',
  collection,
  scope.accountId,
  scope.contextType,
  scope.contextId,
  actingKey,
];

/**
 * Ties a cursor to the account, context and collection it was made for, so one from another
 * profile is not followed.
 */
const hiddenCursorOf = ({ accountId, contextType, contextId }: PostScope) =>
  having({
    scope: having({
      account_id: oneOf(accountId),
      viewer_context_type: oneOf(contextType),
      viewer_context_id: oneOf(contextId),
      collection: oneOf('hidden'),
    }),
  });

export async function readCollectionPage(
  service: Pick<PostService, 'getFeed'>,
  { collection, scope, cursor }: { collection: Collection; scope: PostScope; cursor: unknown },
  signal: AbortSignal,
): Promise<FeedPage> {
  // The first page has no cursor, and the field is then left out. An aborted read throws in
  // assertCurrent.
  const page = await service.getFeed(
    { ...actingAs(scope), collection, limit: FEED_PAGE_SIZE, ...(cursor ? { cursor } : {}) },
    { assertCurrent: () => signal.throwIfAborted() },
  );
  const next = nextFeedPageParam(page);
  // Cursors are compared as JSON, since two objects with equal contents are not identical.
  const isSound =
    page.items.length <= FEED_PAGE_SIZE &&
    page.items.every((post) => entries[collection](post)) &&
    // A page that leads to itself would be loaded for ever.
    JSON.stringify(next) !== JSON.stringify(cursor ?? null) &&
    (!next || (isRecord(next) && (collection === 'saved' || hiddenCursorOf(scope)(next))));
  if (!isSound) throw codeError(brokenPage[collection]);
  return page;
}
