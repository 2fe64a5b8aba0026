import { keptForms } from '#core/data/keptForms.ts';
import { writeAllNow } from '#core/page/soon.ts';
import {
  clearCommentDraft,
  type CommentDraft,
  commentDraftOf,
  writeCommentDraft,
} from '#features/composer/comments/commentDrafts.controller.ts';
import type { FlashReelComment } from '../adapter/content.records.ts';

interface Sent {
  readonly text: string;
  /** Its words stand in the field again, above what was written since. */
  readonly isBack: boolean;
}

/** On their way from this page. Any other was left by a page that has ended. */
const underway = new Set<string>();

/**
 * The comments that have left a Reel's field, until it is known what became of them. They are kept like the
 * field itself: an application that ends would take them along, and a sign-out must.
 */
export function createSentComments(draftKey: string) {
  const key = `comments sent ${draftKey}`;
  const edits = () => keptForms.get(key) ?? {};

  function note(clientId: string, sent: Sent): void {
    keptForms.set(key, { ...edits(), [clientId]: { typed: sent, over: null } });
  }

  function forget(clientId: string): void {
    const { [clientId]: _ended, ...others } = edits();
    if (Object.keys(others).length > 0) keptForms.set(key, others);
    else keptForms.close(key);
  }

  const inDoubt = () =>
    Object.entries(edits())
      .filter(([clientId]) => !underway.has(clientId))
      .map(([clientId, { typed }]) => ({ clientId, ...(typed as Sent) }));

  /** Alone in the field, the words keep their id. Among others, somebody has to ask before those are sent. */
  function giveBack(clientId: string, isRefused = false): void {
    const sent = inDoubt().find((one) => one.clientId === clientId);
    if (!sent || sent.isBack) return;
    const { text } = sent;
    const { text: next } = commentDraftOf(draftKey);
    writeCommentDraft(draftKey, next ? { text: `${text}\n${next}` } : { text, clientId });
    if (next && !isRefused) note(clientId, { text, isBack: true });
    else forget(clientId);
  }

  return Object.freeze({
    hasDoubt: () => inDoubt().length > 0,
    begin(draft: CommentDraft, text: string): void {
      underway.add(draft.clientId);
      note(draft.clientId, { text, isBack: false });
      clearCommentDraft(draftKey, draft);
      void writeAllNow();
    },
    /** Its attempt has ended, which need not say how. */
    end: (clientId: string) => void underway.delete(clientId),
    forget,
    giveBack,
    /** What stands among the comments is no longer to be sent: only its reply was lost. */
    settle(comments: readonly FlashReelComment[]): void {
      const hasArrived = (id: string) => comments.some(({ client_id }) => client_id === id);
      for (const { clientId, text, isBack } of inDoubt()) {
        if (!hasArrived(clientId)) {
          giveBack(clientId);
          continue;
        }
        forget(clientId);
        const { text: written } = commentDraftOf(draftKey);
        if (isBack && `${written}\n`.startsWith(`${text}\n`)) {
          writeCommentDraft(draftKey, { text: written.slice(text.length + 1) });
        }
      }
      const draft = commentDraftOf(draftKey);
      if (hasArrived(draft.clientId)) clearCommentDraft(draftKey, draft);
    },
  });
}
