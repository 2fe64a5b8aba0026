import { type InfiniteData, useInfiniteQuery, useQueryClient } from '@tanstack/react-query';
import { errorCode } from '#core/data/errors.ts';
import { changeAllRows, rowsOf } from '#core/data/pagedQuery.ts';
import { useOnChange } from '#core/hooks/useOnChange.ts';
import { actingAs, type PostScope } from '#core/identity/actingScope.ts';
import type { PostRecord } from '#features/posts/adapter/post.records.ts';
import type { PostService } from '#features/posts/adapter/postService.records.ts';
import type {
  CommentReaction,
  CommentsPage,
  PostComment,
} from '#features/posts/adapter/replies.records.ts';
import { invalidateFeedScope } from '#features/posts/feed/feedQueries.adapter.ts';
import { commentsQueryKey, readComments } from './comments.adapter.ts';
import { commentTree, reactTo } from './comments.records.ts';

function assertOnline(): void {
  if (navigator.onLine) return;
  throw new Error('Sei offline. La bozza resta disponibile: inviala quando torni online.');
}

export interface DiscussionProps {
  post: PostRecord;
  /** Who reads and writes. */
  scope: PostScope;
  service: PostService;
  /** A closed discussion reads nothing. */
  open?: boolean;
}

/** The comments of a post, and what the person does with them. Commands fail with a text to show. */
export function useComments({ post, scope, service, open = true }: DiscussionProps) {
  const client = useQueryClient();
  const queryKey = commentsQueryKey(scope, post.id);
  const query = useInfiniteQuery({
    queryKey,
    enabled: open,
    queryFn: ({ pageParam, signal }) => readComments(service, scope, post.id, pageParam, signal),
    initialPageParam: null as unknown,
    getNextPageParam: ({ has_more, next_cursor }: CommentsPage) => (has_more ? next_cursor : null),
    staleTime: 120_000,
    gcTime: 900_000,
    refetchOnMount: true,
    refetchOnReconnect: true,
    retry: false,
  });

  // Somebody else wrote or deleted one meanwhile.
  useOnChange(post.comments_count, () => {
    void client.invalidateQueries({ queryKey, exact: true });
  });

  /** Whatever became of a command, the lists and counts are read again. */
  async function run(command: () => Promise<unknown>, unconfirmed: string): Promise<void> {
    assertOnline();
    try {
      await command();
    } catch (error) {
      throw errorCode(error) === 'INVALID_COMMENT_RECEIPT' ? new Error(unconfirmed) : error;
    } finally {
      void client.invalidateQueries({ queryKey, exact: true });
      invalidateFeedScope(client, scope, post.id);
    }
  }

  function patch(id: string, change: (comment: PostComment) => PostComment): void {
    client.setQueryData<InfiniteData<CommentsPage>>(
      queryKey,
      (data) => data && changeAllRows(data, (item) => [item.id === id ? change(item) : item]),
    );
  }

  return {
    query,
    comments: commentTree(rowsOf(query.data?.pages ?? [])),
    isLimited: query.data?.pages[0]?.limited === true,
    /** Sent again unchanged, a comment is written once. */
    send: (draft: { client_id: string; content: string; parent_id?: string }) =>
      run(
        () => service.createPostComment({ post_id: post.id, ...draft, ...actingAs(scope) }),
        'Invio non confermato. Verifica i commenti prima di riprovare.',
      ),
    remove: (id: string) =>
      run(
        () => service.deletePostComment({ post_id: post.id, comment_id: id, ...actingAs(scope) }),
        'Cancellazione non confermata. Aggiorna i commenti.',
      ),
    async react(comment: PostComment, pressed: CommentReaction) {
      assertOnline();
      const reactions = reactTo(comment.reactions, pressed);
      await client.cancelQueries({ queryKey, exact: true });
      patch(comment.id, (item) => ({ ...item, reactions }));
      const reaction = reactions.viewer_reaction;
      try {
        await service.toggleCommentReaction({
          comment_id: comment.id,
          reaction,
          ...actingAs(scope),
        });
      } catch {
        throw new Error('Errore nella reazione. Il commento verrà aggiornato.');
      } finally {
        void client.invalidateQueries({ queryKey, exact: true });
      }
    },
  };
}

export type Comments = ReturnType<typeof useComments>;
