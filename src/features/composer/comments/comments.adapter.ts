import type { QueryKey } from '@tanstack/react-query';
import { hasStatus } from '#core/data/refusals.ts';
import { type PostScope, viewingAs } from '#core/identity/actingScope.ts';
import type { PostService } from '#features/posts/adapter/postService.records.ts';
import type { CommentsPage } from '#features/posts/adapter/replies.records.ts';

/** On a profile the pages go on by cursors of their own, so they are kept under another root. */
export const commentsQueryKey = (
  scope: PostScope,
  postId: string,
  root: 'comments' | 'profile-comments',
): QueryKey => [root, postId, scope.contextType, scope.contextId, scope.accountId];

export function readComments(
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
  return service.getComments(command, { assertCurrent: () => signal.throwIfAborted() });
}

/** Whoever acts can no longer read the post: it was deleted, or is not for them any more. */
export const isPostGone = (service: PostService, scope: PostScope, postId: string) =>
  readComments(service, scope, postId, null, new AbortController().signal).then(
    () => false,
    hasStatus(404, 410),
  );
