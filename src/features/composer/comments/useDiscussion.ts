import { useState } from 'react';
import { postScopeKey } from '#core/identity/actingScope.ts';
import type { PostComment } from '#features/posts/adapter/replies.records.ts';
import { confirm } from '#ui/overlays/Confirm.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import type { CommentCommands } from './CommentRow.tsx';
import { commentAuthorName } from './comments.records.ts';
import { useCommentDraft } from './useCommentDraft.ts';
import { type DiscussionProps, useComments } from './useComments.ts';

const tell = (fallback: string) => (error: unknown) => {
  toast.error((error instanceof Error && error.message) || fallback);
};

/** The comments of a post and the one being written, for a page or a sheet. */
export function useDiscussion(props: DiscussionProps) {
  const { post, scope } = props;
  const { query, comments, isLimited, send, remove, react } = useComments(props);
  const writing = useCommentDraft(postScopeKey(scope, post.id));
  const [sending, setSending] = useState(false);

  async function onSend(): Promise<void> {
    const { clientId, text, replyTo } = writing.draft;
    const content = text.trim();
    if (sending || !content) return;
    setSending(true);
    try {
      const parent = replyTo ? { parent_id: replyTo.id } : {};
      await send({ client_id: clientId, content, ...parent });
      writing.clear();
    } catch (error) {
      tell('Invio non confermato. Verifica i commenti prima di riprovare.')(error);
    } finally {
      setSending(false);
    }
  }

  async function onDelete({ id }: PostComment): Promise<void> {
    const title = 'Eliminare questo commento?';
    if (!(await confirm({ title, confirm: 'Elimina', tone: 'red' }))) return;
    await remove(id).catch(tell('Errore nella cancellazione'));
  }

  const commands: CommentCommands = {
    canDelete: ({ can_delete, author_context_type, author_context_id }) =>
      can_delete ??
      (author_context_type === scope.contextType && author_context_id === scope.contextId),
    onDelete: (comment) => void onDelete(comment),
    onReaction: (comment, reaction) =>
      void react(comment, reaction).catch(tell('Errore nella reazione')),
    onReply: (comment) =>
      writing.write({ replyTo: { id: comment.id, name: commentAuthorName(comment) } }),
  };

  return {
    list: { query, comments, isLimited, ...commands },
    composer: { ...writing, sending, onSend: () => void onSend() },
  };
}
