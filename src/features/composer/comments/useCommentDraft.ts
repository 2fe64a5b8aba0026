import { useMemo, useSyncExternalStore } from 'react';
import { keptForms } from '#core/data/keptForms.ts';
import {
  clearCommentDraft,
  type CommentDraft,
  commentDraftFrom,
  commentFormKey,
  writeCommentDraft,
} from './commentDrafts.controller.ts';

/** `write` and `clear` still work after the composer has gone, as it does behind a phone's camera. */
export function useCommentDraft(key: string) {
  const edits = useSyncExternalStore(keptForms.subscribe, () => keptForms.get(commentFormKey(key)));
  return {
    draft: useMemo(() => commentDraftFrom(edits), [edits]),
    write: (change: Partial<CommentDraft>) => writeCommentDraft(key, change),
    clear: (sent: CommentDraft) => clearCommentDraft(key, sent),
  };
}
