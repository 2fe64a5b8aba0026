/*
 * Takes a post out of the cached lists of a scope and drops its cached detail, then invalidates
 * the scope's feeds without asking for a refetch.
 */
import type { QueryClient } from '@tanstack/react-query';
import { changeAllRows } from '#core/data/pagedQuery.ts';
import type { PostScope } from '#core/identity/actingScope.ts';
import {
  type FeedData,
  findPostLists,
  invalidateFeedScope,
  postDetailQueryKey,
} from '#features/posts/feed/feedQueries.adapter.ts';

/** For a post that is gone or closed to this context: its reposts go with it. Reads nothing. */
export function removePostFromCachedFeeds(client: QueryClient, scope: PostScope, postId: string) {
  for (const { queryKey } of findPostLists(client, scope)) {
    // A fetch under way could put the row back after its removal, so it is cancelled first.
    void client.cancelQueries({ queryKey, exact: true });
    client.setQueryData<FeedData>(
      queryKey,
      (data) =>
        data &&
        changeAllRows(data, (post) =>
          [post.id, post.original_post_id, post.original_post?.id].includes(postId) ? [] : [post],
        ),
    );
  }
  client.removeQueries({ queryKey: postDetailQueryKey(scope, postId), exact: true });
  invalidateFeedScope(client, scope, null, { refetchType: 'none' });
}
