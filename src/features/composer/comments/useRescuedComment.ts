import { useEffect, useEffectEvent } from 'react';
import { isBlank } from '#core/data/visible.ts';
import { postScopeKey } from '#core/identity/actingScope.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { commentDraftOf } from './commentDrafts.controller.ts';
import { isPostGone } from './comments.adapter.ts';
import type { DiscussionProps } from './useComments.ts';

/** A deleted post takes its discussion along, but not what was being written. */
export function useRescuedComment(discussion: Omit<DiscussionProps, 'workflow'>): void {
  const { open = true, post, scope, service } = discussion;
  const rescue = useEffectEvent(async () => {
    const { text } = commentDraftOf(postScopeKey(scope, post.id));
    if (!open || isBlank(text) || !(await isPostGone(service, scope, post.id))) return;
    toast('Il post non c’è più. Il tuo commento non è stato inviato.', {
      action: { label: 'Copia', onClick: () => void navigator.clipboard.writeText(text) },
      duration: Number.POSITIVE_INFINITY,
      closeButton: true,
    });
  });
  useEffect(() => () => void rescue(), []);
}
