import { type InfiniteData, useQueryClient } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { errorCode } from '#core/data/errors.ts';
import { changeAllRows, rowsOf } from '#core/data/pagedQuery.ts';
import { assertOnline, hasStatus, isRefusedWrite } from '#core/data/refusals.ts';
import { sendSurely } from '#core/data/sendSurely.ts';
import { useForParts } from '#core/hooks/useForParts.ts';
import { useLongList } from '#core/hooks/useLongList.ts';
import { useOnChange } from '#core/hooks/useOnChange.ts';
import { actingAs, type PostScope, postScopeKey } from '#core/identity/actingScope.ts';
import { mentionGoneText } from '#features/posts/adapter/mentions.records.ts';
import type { PostRecord } from '#features/posts/adapter/post.records.ts';
import type { PostService } from '#features/posts/adapter/postService.records.ts';
import type {
  CommentReaction,
  CommentsPage,
  PostComment,
} from '#features/posts/adapter/replies.records.ts';
import { invalidateFeedScope } from '#features/posts/feed/feedQueries.adapter.ts';
import { toast } from '#ui/overlays/toast.tsx';
import type { PostWorkflow } from '../workflow/postWorkflow.records.ts';
import { type CommentDraft, writeCommentDraft } from './commentDrafts.controller.ts';
import { commentsQueryKey, isPostGone, readComments } from './comments.adapter.ts';
import {
  commentAuthorName,
  commentTree,
  isMissing,
  isWritten,
  reactTo,
  refusedContent,
  refusedImageText,
} from './comments.records.ts';
import { createReactionQueue } from './reactionQueue.controller.ts';

const offlineText = 'Sei offline. La bozza resta disponibile: inviala quando torni online.';

interface End {
  /** Whether the comments, read again, show what a lost reply would have said. */
  isDone(pages: CommentsPage[]): boolean;
  unconfirmed: string;
}

interface CommentsOptions extends Omit<DiscussionProps, 'workflow'> {
  workflow: Pick<PostWorkflow, 'createComment' | 'deleteComment'>;
  root?: 'comments' | 'profile-comments';
  /** Every opening reads comments that are older. */
  staleTime?: number;
}

export interface DiscussionProps {
  post: PostRecord;
  /** Who reads and writes. */
  scope: PostScope;
  service: PostService;
  workflow: PostWorkflow;
  /** A closed discussion reads nothing. */
  open?: boolean;
}

/** The comments of a post, and what the person does with them. Commands fail with a text to show. */
export function useComments(options: CommentsOptions) {
  const { post, scope, service, workflow, open = true } = options;
  const { root = 'comments', staleTime = 120_000 } = options;
  const client = useQueryClient();
  const queryKey = commentsQueryKey(scope, post.id, root);
  const { pages, ...reading } = useLongList({
    queryKey,
    enabled: open,
    queryFn: ({ pageParam, signal }) => readComments(service, scope, post.id, pageParam, signal),
    initialPageParam: null as unknown,
    getNextPageParam: ({ has_more, next_cursor }: CommentsPage) => (has_more ? next_cursor : null),
    staleTime,
    gcTime: 900_000,
    refetchOnMount: true,
    refetchOnReconnect: true,
  });

  const readAgain = () => void client.invalidateQueries({ queryKey, exact: true });
  /** The list as it is once the read under way has ended. */
  async function pagesNow(): Promise<CommentsPage[]> {
    await Promise.allSettled([client.getQueryCache().find({ queryKey, exact: true })?.promise]);
    return client.getQueryData<InfiniteData<CommentsPage>>(queryKey)?.pages ?? [];
  }
  /** Somebody else wrote or deleted one, unless what was read meanwhile counts it already. */
  async function catchUp({ comments_count }: PostRecord): Promise<void> {
    const [first] = await pagesNow();
    if (first?.comments_count !== comments_count) readAgain();
  }
  useOnChange(post.comments_count, () => void catchUp(post));

  const [sentId, setSentId] = useState<string | null>(null);
  useOnChange(open, () => setSentId(null));

  const acting = actingAs(scope);
  const reactions = useForParts([service, postScopeKey(scope, post.id)], () =>
    createReactionQueue({
      send: ({ commentId: comment_id, reaction }) =>
        sendSurely(() => service.toggleCommentReaction({ comment_id, reaction, ...acting })),
      onError: () => toast.error('Errore nella reazione. Il commento verrà aggiornato.'),
      reconcile: readAgain,
    }),
  );
  useEffect(() => (open ? reactions.flush : undefined), [reactions, open]);

  /** Whatever became of a command, the lists and counts are read again. */
  async function run(command: () => Promise<unknown>, { isDone, unconfirmed }: End): Promise<void> {
    assertOnline(offlineText);
    const failure = await command().then(
      () => null,
      (error: unknown) => ({ error }),
    );
    readAgain();
    invalidateFeedScope(client, scope, post.id);
    // Where only the reply was lost, nobody hears of a failure.
    if (!failure || (!isRefusedWrite(failure.error) && isDone(await pagesNow()))) return;
    const { error } = failure;
    const isUnconfirmed = errorCode(error) === 'INVALID_COMMENT_RECEIPT';
    throw isUnconfirmed ? new Error(unconfirmed, { cause: error }) : error;
  }

  async function create(draft: CommentDraft): Promise<void> {
    const { clientId, text, mentions, replyTo, image } = draft;
    try {
      await workflow.createComment({
        ...acting,
        post_id: post.id,
        client_id: clientId,
        content: text.trim(),
        mentions,
        image,
        ...(replyTo && { parent_id: replyTo.id }),
      });
    } catch (error) {
      // The text was checked here; only the backend looks inside the file and for the people.
      if (image && hasStatus(400, 413, 415)(error)) throw refusedContent(refusedImageText, error);
      const isNobody = mentions.length > 0 && hasStatus(404)(error);
      if (!isNobody || (await isPostGone(service, scope, post.id))) throw error;
      throw refusedContent(mentionGoneText, error);
    }
  }

  function patch(id: string, change: (comment: PostComment) => PostComment[]): void {
    client.setQueryData<InfiniteData<CommentsPage>>(
      queryKey,
      (data) => data && changeAllRows(data, (item) => (item.id === id ? change(item) : [item])),
    );
  }

  const rows = rowsOf(pages ?? []);
  return {
    list: { ...reading, isLimited: pages?.[0]?.limited === true },
    rows,
    comments: commentTree(rows),
    /** A comment that is gone can no longer be answered. */
    isGone: (id: string) => reading.query.isSuccess && isMissing(pages ?? [], id),
    /** A reply was lost, but not the comment. */
    hasArrived: (clientId: string) => isWritten(pages ?? [], clientId),
    /** It was written here just now. */
    isSent: ({ client_id }: PostComment) => client_id !== null && client_id === sentId,
    onReply: (comment: PostComment) =>
      writeCommentDraft(postScopeKey(scope, post.id), {
        replyTo: { id: comment.id, name: commentAuthorName(comment) },
      }),
    /** Sent again unchanged, a comment is written once. */
    async send(draft: CommentDraft): Promise<void> {
      await run(() => create(draft), {
        isDone: (now) => isWritten(now, draft.clientId),
        unconfirmed: 'Invio non confermato. Verifica i commenti prima di riprovare.',
      });
      setSentId(draft.clientId);
    },
    async remove(id: string): Promise<void> {
      const command = { post_id: post.id, comment_id: id, ...acting };
      await run(() => workflow.deleteComment(command), {
        isDone: (now) => isMissing(now, id),
        unconfirmed: 'Cancellazione non confermata. Aggiorna i commenti.',
      });
      // To read the list again can take a while, or fail.
      patch(id, () => []);
    },
    async report(comment_id: string) {
      assertOnline();
      try {
        return await service.reportComment({ comment_id, reason: 'inappropriate', ...acting });
      } catch (error) {
        if (errorCode(error) !== 'INVALID_REPORT_RECEIPT') throw error;
        throw new Error('Segnalazione non confermata. Riprova.', { cause: error });
      }
    },
    async react(comment: PostComment, pressed: CommentReaction) {
      assertOnline();
      const next = reactTo(comment.reactions, pressed);
      // A page that is on its way knows nothing of this press.
      await client.cancelQueries({ queryKey, exact: true });
      patch(comment.id, (item) => [{ ...item, reactions: next }]);
      reactions.enqueue({ commentId: comment.id, reaction: next.viewer_reaction ?? null });
    },
  };
}

export type Comments = ReturnType<typeof useComments>;
