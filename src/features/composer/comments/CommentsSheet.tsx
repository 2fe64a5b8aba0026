import { useEffect, useEffectEvent } from 'react';
import { hasStatus } from '#core/data/refusals.ts';
import { isBlank } from '#core/data/visible.ts';
import { postScopeKey } from '#core/identity/actingScope.ts';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import { CommentComposer } from './CommentComposer.tsx';
import { CommentList } from './CommentList.tsx';
import { readComments } from './comments.adapter.ts';
import { commentDraftOf } from './useCommentDraft.ts';
import type { DiscussionProps } from './useComments.ts';
import { useDiscussion } from './useDiscussion.ts';

interface CommentsSheetProps extends DiscussionProps {
  open: boolean;
  onClose(): void;
}

/** A deleted post takes its card and this sheet along, but not what was being written. */
function useRescue({ open, post, scope, service }: CommentsSheetProps) {
  const rescue = useEffectEvent(async () => {
    const { text } = commentDraftOf(postScopeKey(scope, post.id));
    if (!open || isBlank(text)) return;
    const { signal } = new AbortController();
    const isGone = await readComments(service, scope, post.id, null, signal).then(
      () => false,
      hasStatus(404, 410),
    );
    if (!isGone) return;
    toast('Il post non c’è più. Il tuo commento non è stato inviato.', {
      action: { label: 'Copia', onClick: () => void navigator.clipboard.writeText(text) },
      duration: Number.POSITIVE_INFINITY,
      closeButton: true,
    });
  });
  useEffect(() => () => void rescue(), []);
}

/**
 * The same discussion over the page, for a post in a list. It stays open while the page is hidden:
 * a phone's camera hides it to take the comment's photo.
 */
export default function CommentsSheet({ onClose, ...props }: CommentsSheetProps) {
  useRescue({ onClose, ...props });
  const { list, composer } = useDiscussion(props);
  return (
    <Sheet
      editor
      title="Commenti"
      closeLabel="Chiudi commenti"
      height={75}
      open={props.open}
      onClose={onClose}
      // A mention leads to another page, which the sheet would cover.
      onClickCapture={({ target }) => (target as Element).closest('a[href]') && onClose()}
      footer={<CommentComposer {...composer} presentation="sheet" />}
    >
      <CommentList {...list} />
    </Sheet>
  );
}
