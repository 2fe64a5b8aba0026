/*
 * Reads one page of the acting profile's own posts from the feed and hands it over only if cursor
 * and page fit the list asked for. Everything that does not hold ends in the same error code,
 * including a read that was aborted.
 */
import { codeError } from '#core/data/errors.ts';
import { actingAs } from '#core/identity/actingScope.ts';
import type { PostService } from '#features/posts/adapter/postService.records.ts';
import {
  isOwnPostsCursor,
  isOwnPostsPage,
  type OwnPostsList,
  ownPostsPageSize,
} from './ownPosts.records.ts';

interface OwnPostsRead extends OwnPostsList {
  postService: Pick<PostService, 'getFeed'>;
  /** The last page's `next_cursor`, or null for the beginning. */
  pageParam: unknown;
  signal: AbortSignal;
}

export async function readOwnPostsPage({ postService, pageParam, signal, ...list }: OwnPostsRead) {
  // Looks at the signal each time, so even `ensure(true)` throws once the read was aborted.
  function ensure(holds: boolean): void {
    if (!holds || signal.aborted) throw codeError('OWNER_ACTIVITY_UNAVAILABLE');
  }
  // A cursor belonging to another list is refused before any request is made; null asks for the
  // beginning.
  ensure(pageParam === null || isOwnPostsCursor(pageParam, list));
  const page = await postService.getFeed(
    {
      ...actingAs(list.scope),
      author_context_type: list.scope.contextType,
      author_context_id: list.scope.contextId,
      feed_mode: 'community',
      limit: ownPostsPageSize,
      cursor: pageParam,
      ...(list.activityPreview && { activity_preview: true }),
    },
    { assertCurrent: () => ensure(true) },
  );
  // The page is checked against the cursor it was asked with, and the signal once more, as both
  // waiting and replying take time.
  ensure(isOwnPostsPage(page, list, pageParam));
  return page;
}
