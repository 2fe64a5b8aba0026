import { createListeners } from '#core/data/listeners.ts';
import type { PostMention } from '#features/posts/adapter/mentions.records.ts';
import type { PostMediaDraft } from '#features/posts/adapter/postCommands.records.ts';

export interface CommentDraft {
  /** Another one for every change, so that only the very same comment is sent twice under it. */
  readonly clientId: string;
  readonly text: string;
  readonly mentions: readonly PostMention[];
  readonly replyTo: { readonly id: string; readonly name: string } | null;
  readonly image: PostMediaDraft | null;
}

const blank: CommentDraft = { clientId: '', text: '', mentions: [], replyTo: null, image: null };

/** What was typed and not sent. It outlives a closed sheet and a page that was left or hidden. */
const kept = new Map<string, CommentDraft>();
const listeners = createListeners<void>('comment drafts');
export const watchCommentDrafts = listeners.subscribe;

export const commentDraftOf = (key: string): CommentDraft => kept.get(key) ?? blank;

/** A comment that could not be sent is given back whole, and keeps its id. */
export function writeCommentDraft(key: string, change: Partial<CommentDraft>): void {
  kept.set(key, { ...commentDraftOf(key), clientId: crypto.randomUUID(), ...change });
  listeners.tell();
}

/** What was written since `sent` left stays. An answer that was begun meanwhile does not begin with its words. */
export function clearCommentDraft(key: string, sent: CommentDraft): void {
  const { clientId, text, image, replyTo } = commentDraftOf(key);
  if (clientId === sent.clientId) {
    kept.delete(key);
    listeners.tell();
  } else if (replyTo && replyTo !== sent.replyTo && text === sent.text && image === sent.image) {
    kept.delete(key);
    writeCommentDraft(key, { replyTo });
  }
}
