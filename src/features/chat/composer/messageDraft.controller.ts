import { keptForms } from '#core/data/keptForms.ts';
import type { ChatMessage, ConversationScope } from '../sync/chat.records.ts';
import type { KeptAttachment } from './attachmentDraft.records.ts';

/** What is written in a conversation and not yet sent. */
export interface WrittenMessage extends KeptAttachment {
  text: string;
  /** The text as it was sent, while that message has no answer. */
  sent: string | null;
}

/** What the message points to. Apart from the text, so that a keystroke renders no messages. */
export interface MessageContext {
  replyTo: ChatMessage | null;
  reference: { postId?: string; jobLink?: string } | null;
  /** `replyTo` was chosen while the last message was on its way: it belongs to the next. */
  isForNext: boolean;
}

export const nothingWritten: WrittenMessage = {
  text: '',
  file: null,
  attachment: null,
  sent: null,
};
export const noContext: MessageContext = { replyTo: null, reference: null, isForNext: false };

/** Names two kept forms that stay with their conversation, whichever is open. */
export function draftKeysOf(accountId: string, chat: ConversationScope) {
  const name = JSON.stringify([
    accountId,
    chat.context_type,
    chat.context_id,
    chat.conversation_id,
  ]);
  return { written: `chat message ${name}`, context: `chat message context ${name}` };
}
export type DraftKeys = ReturnType<typeof draftKeysOf>;

/** The backend refuses an answer to a message that its writer has deleted. */
export function forgetReplyTo(keys: DraftKeys, messageId: string): void {
  const { replyTo, ...context } = keptForms.get(keys.context) ?? {};
  const answered = replyTo?.typed as MessageContext['replyTo'] | undefined;
  if (answered?.id === messageId) keptForms.set(keys.context, context);
}

/** For a message that cannot go out as it was pressed. What has been written since stands below. */
export function giveBackText(keys: DraftKeys, text: string): void {
  const { text: written, ...rest } = keptForms.get(keys.written) ?? {};
  const typed = [text, written?.typed].filter(Boolean).join('\n');
  if (typed) keptForms.set(keys.written, { ...rest, text: { typed, over: '' } });
}

function settleContext({ context }: DraftKeys, isDone: boolean): void {
  const { isForNext, replyTo, ...others } = keptForms.get(context) ?? {};
  if (!isForNext && isDone) return keptForms.close(context);
  if (isForNext) keptForms.set(context, { ...(!isDone && others), ...(replyTo && { replyTo }) });
}

/** After the answer to the message that was sent from here: a refused one is the person's again. */
export function settleDraft(keys: DraftKeys, isDone: boolean, sentFile?: Blob): void {
  const { sent, ...written } = keptForms.get(keys.written) ?? {};
  // Null for a message that was forwarded to this conversation from another one: nothing written goes with it.
  const isWrittenHere = typeof sent?.typed === 'string';
  settleContext(keys, isDone && isWrittenHere);
  if (!isWrittenHere) return;
  if (!isDone) return keptForms.set(keys.written, written);
  // What was typed while the message was on its way is the beginning of the next.
  const text = typeof written.text?.typed === 'string' ? written.text.typed : '';
  const rest = text.startsWith(sent.typed) ? text.slice(sent.typed.length).trimStart() : text;
  // A photo chosen before one left may be ready only while another message is on its way.
  const { file, attachment } = written;
  const isNext = file && attachment && file.typed !== sentFile;
  keptForms.set(keys.written, {
    ...(rest && { text: { typed: rest, over: '' } }),
    ...(isNext && { file, attachment }),
  });
}
