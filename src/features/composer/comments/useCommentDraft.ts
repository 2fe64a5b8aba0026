import { useSyncExternalStore } from 'react';
import {
  clearCommentDraft,
  type CommentDraft,
  commentDraftOf,
  watchCommentDrafts,
  writeCommentDraft,
} from './commentDrafts.controller.ts';

/** `write` and `clear` still work after the composer has gone, as it does behind a phone's camera. */
export function useCommentDraft(key: string) {
  return {
    draft: useSyncExternalStore(watchCommentDrafts, () => commentDraftOf(key)),
    write: (change: Partial<CommentDraft>) => writeCommentDraft(key, change),
    clear: (sent: CommentDraft) => clearCommentDraft(key, sent),
  };
}
