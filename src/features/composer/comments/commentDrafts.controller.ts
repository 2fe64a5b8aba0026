import { type Edits, keptForms } from '#core/data/keptForms.ts';
import type { PostMention } from '#features/posts/adapter/mentions.records.ts';
import type { PostMediaDraft } from '#features/posts/adapter/postCommands.records.ts';

/** What goes with the text. */
interface CommentContext {
  /**
   * Another one for every change, so that only the very same comment is sent twice under it, also when
   * the application was ended before its answer came.
   */
  readonly clientId: string;
  readonly mentions: readonly PostMention[];
  readonly replyTo: { readonly id: string; readonly name: string } | null;
}

export interface CommentDraft extends CommentContext {
  readonly text: string;
  readonly image: PostMediaDraft | null;
}

const blank: CommentDraft = { clientId: '', text: '', mentions: [], replyTo: null, image: null };

/** What was typed and not sent. It outlives a closed sheet, a page that was left, and the application. */
export const commentFormKey = (key: string) => `comment ${key}`;

export const commentDraftFrom = ({ context, text, file, imageId }: Edits = {}): CommentDraft => ({
  ...blank,
  ...(context?.typed as CommentContext | undefined),
  text: (text?.typed ?? '') as string,
  image: file && imageId ? { file: file.typed as Blob, request_id: imageId.typed as string } : null,
});

export const commentDraftOf = (key: string) => commentDraftFrom(keptForms.get(commentFormKey(key)));

/** A comment that could not be sent is given back whole, and keeps its id. */
export function writeCommentDraft(key: string, change: Partial<CommentDraft>): void {
  const next = { ...commentDraftOf(key), clientId: crypto.randomUUID(), ...change };
  const { text, image, ...context } = next;
  if (!text && !image && !context.replyTo) return keptForms.close(commentFormKey(key));
  // The file apart, since the device keeps it in no other way; the text apart, since one that was begun
  // before that copy was read goes on below it.
  keptForms.set(commentFormKey(key), {
    context: { typed: context, over: null },
    text: { typed: text, over: '' },
    ...(image && {
      file: { typed: image.file, over: null },
      imageId: { typed: image.request_id, over: null },
    }),
  });
}

/** What was written since `sent` left stays. An answer that was begun meanwhile does not begin with its words. */
export function clearCommentDraft(key: string, sent: CommentDraft): void {
  const { clientId, text, image, replyTo } = commentDraftOf(key);
  const isAnswer =
    replyTo && replyTo !== sent.replyTo && text === sent.text && image?.file === sent.image?.file;
  if (clientId !== sent.clientId && !isAnswer) return;
  keptForms.close(commentFormKey(key));
  if (clientId !== sent.clientId) writeCommentDraft(key, { replyTo });
}
