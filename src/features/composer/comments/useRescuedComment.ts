/*
 * Lends the comment being written under one post, in one acting scope, to `useRescuedText`.
 */
import { postScopeKey } from '#core/identity/actingScope.ts';
import { useRescuedText } from '../pieces/useRescuedText.ts';
import { commentDraftOf } from './commentDrafts.controller.ts';
import type { DiscussionProps } from './useComments.ts';

/** For a discussion that its post takes along. */
export function useRescuedComment(discussion: Omit<DiscussionProps, 'workflow'>): void {
  const { open = true, post, scope, service } = discussion;
  useRescuedText({
    ...{ service, scope, postId: post.id, name: 'Il tuo commento' },
    // Looked up at each call, not at render. A discussion without `open` counts as open; a closed
    // one gives null.
    read: () => (open ? commentDraftOf(postScopeKey(scope, post.id)).text : null),
  });
}
