/*
 * Joins the comment operations of `useComments` with the rights and the wording that a screen
 * needs, and returns one set of props for the list and one for the composer. Commands that talk to
 * the backend pass through `told`, which turns a rejection into a toast and a boolean, so a row or
 * the composer has no error to catch. Both halves work from the same post, scope and workflow.
 */
import { errorCode } from '#core/data/errors.ts';
import { useUserContext } from '#core/identity/userContext.ts';
import { readCommentImageUrl } from '#features/posts/media/postMedia.adapter.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { canAuthorPosts } from '../drafts/postDraft.records.ts';
import type { CommentCommands } from './CommentRow.tsx';
import type { CommentDraft } from './commentDrafts.controller.ts';
import { type DiscussionProps, useComments } from './useComments.ts';
import { useRescuedComment } from './useRescuedComment.ts';

/** Whether the command succeeded. Its failure is told, by `fallback` where it has only a code. */
async function told(command: Promise<unknown>, fallback: string): Promise<boolean> {
  try {
    await command;
    return true;
  } catch (error) {
    // Gives false for anything that is not an `Error` and for a message that merely repeats the
    // code; `||` below then picks `fallback`, as it also does for an empty message.
    const message = error instanceof Error && error.message !== errorCode(error) && error.message;
    toast.error(message || fallback);
    return false;
  }
}

/** The comments of a post and what is done with them, for a page or a sheet. */
export function useDiscussion(props: DiscussionProps) {
  const { post, scope, workflow } = props;
  const { list, comments, isGone, hasArrived, ...about } = useComments(props);
  const { isSent, onReply, send, remove, report, react } = about;
  const { activeContext } = useUserContext();
  useRescuedComment(props);
  const viewer = { context_type: scope.contextType, context_id: scope.contextId };

  async function reportAndTell(id: string): Promise<void> {
    // A rejected report leaves here before any toast, so only the one from `told` appears.
    const { already_reported } = await report(id);
    toast(already_reported ? 'Commento già segnalato' : 'Segnalazione inviata');
  }

  const commands: CommentCommands = {
    ...{ isSent, onReply },
    canWrite: canAuthorPosts(activeContext),
    // An explicit `can_delete` of false stands; only null or undefined lets the author's context
    // decide.
    canDelete: ({ can_delete, author_context_type, author_context_id }) =>
      can_delete ??
      (author_context_type === scope.contextType && author_context_id === scope.contextId),
    readImageUrl: (comment) =>
      readCommentImageUrl(post.id, comment, {
        workflow,
        viewer,
        expectedAccountId: scope.accountId,
      }),
    onDelete: ({ id }) => told(remove(id), 'Errore nella cancellazione'),
    // The boolean is dropped here, and since `told` catches the rejection, none is left unhandled.
    onReport: ({ id }) => void told(reportAndTell(id), 'Errore nella segnalazione'),
    onReaction: (comment, reaction) => void told(react(comment, reaction), 'Errore nella reazione'),
  };

  const onSend = (draft: CommentDraft) =>
    told(send(draft), 'Invio non confermato. Verifica i commenti prima di riprovare.');

  return {
    list: { ...list, comments, ...commands },
    composer: { post, scope, workflow, isGone, hasArrived, onSend },
  };
}
