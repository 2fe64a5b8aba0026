import type { QueryKey } from '@tanstack/react-query';
import { createBackendError } from '#core/data/errors.ts';
import { checkReply } from '#core/data/exact.ts';
import { type PostScope, viewingAs } from '#core/identity/actingScope.ts';
import type { PostService } from '#features/posts/adapter/postService.records.ts';
import { type CommentsPage, commentsPage } from '#features/posts/adapter/replies.records.ts';

export const commentsQueryKey = (scope: PostScope, postId: string): QueryKey => [
  'comments',
  postId,
  scope.contextType,
  scope.contextId,
  scope.accountId,
];

export async function readComments(
  service: PostService,
  scope: PostScope,
  postId: string,
  cursor: unknown,
  signal: AbortSignal,
): Promise<CommentsPage> {
  const command = {
    post_id: postId,
    ...viewingAs(scope),
    limit: 100,
    ...(cursor ? { cursor } : {}),
  };
  const { data } = await service.getComments(command, {
    assertCurrent: () => signal.throwIfAborted(),
  });
  const page = checkReply(commentsPage, data, 'INVALID_COMMENT_PAGE');
  // A page that leads to itself would be loaded for ever.
  if (page.has_more && JSON.stringify(page.next_cursor) === JSON.stringify(cursor)) {
    throw createBackendError(503, 'COMMENT_CURSOR_NOT_ADVANCING');
  }
  return page;
}
