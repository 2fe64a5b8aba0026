/*
 * Prepares the content of a message to be forwarded and returns it without sending. It checks the
 * target conversation, reads the source message, downloads its file if it has one, then reads the
 * source again to make sure that it did not change meanwhile. Checkpoints between the awaits stop
 * the work once the signal is aborted or the binding is no longer current. A failed step throws,
 * so the caller gets either the whole message or nothing.
 */
import { characterCount } from '#core/data/guards.ts';
import { isSecureAddress } from '#core/routing/address.ts';
import {
  attachmentKind,
  chatAttachmentMinBytes,
  chatAudioMaxBytes,
  chatImageMaxBytes,
  chatImageTypes,
  type ChatMediaKind,
  isAudioAttachmentBytes,
} from '../sync/attachment.records.ts';
import { maxMessageLength } from '../sync/chatCalls.records.ts';
import type { ChatService, ChatSyncService } from '../sync/services.records.ts';
import type { MessageActions } from './messageActions.records.ts';
import { type ActionBinding, guardOf } from './messageCommands.controller.ts';

export interface ForwardSource {
  sourceActions: Pick<MessageActions, 'getMessageInfo'>;
  sourceChat: Pick<ChatService, 'getMediaUrl' | 'sendMessage'>;
  targetSync: Pick<ChatSyncService, 'getConversationBootstrap'>;
  binding: ActionBinding;
  messageId: string;
}

interface Forward extends ForwardSource {
  targetConversationId: string;
  signal: AbortSignal;
  /**
   * Replaces the global fetch for the file download when given.
   */
  fetchBytes?: typeof fetch;
}

const unavailable = () => new Error('FORWARD_MEDIA_UNAVAILABLE');
const tooLarge = () => new Error('FORWARD_MEDIA_TOO_LARGE');

/** Counts while it reads, so that an endless body is refused at the limit. */
async function readAttachment(response: Response, kind: ChatMediaKind, checkpoint: () => void) {
  const reader = response.body?.getReader();
  try {
    // Drops parameters and case before comparing: "Image/PNG; q=1" becomes "image/png". A missing
    // header becomes an empty type.
    const type = (response.headers.get('content-type') ?? '').split(';')[0]!.trim().toLowerCase();
    const fits = kind === 'audio' ? attachmentKind(type) === kind : chatImageTypes.includes(type);
    if (!response.ok || !reader || !fits) throw unavailable();
    const limit = kind === 'audio' ? chatAudioMaxBytes : chatImageMaxBytes;
    // A missing length counts as 0 and passes, which leaves the limit to the count in the loop. A
    // header that is not plain digits, such as "-1", is refused.
    const declared = response.headers.get('content-length') ?? '0';
    if (!/^\d+$/.test(declared) || Number(declared) > limit) throw tooLarge();

    const chunks: BlobPart[] = [];
    let size = 0;
    for (let chunk = await reader.read(); !chunk.done; chunk = await reader.read()) {
      checkpoint();
      size += chunk.value.length;
      // Checked before the chunk is kept. With a limit of 10, chunks of 6 and 5 make 11, so the
      // second one is never stored.
      if (size > limit) throw tooLarge();
      chunks.push(chunk.value);
    }
    const file = new Blob(chunks, { type });
    // Audio is judged by its bytes against the declared type, an image only by a minimum size.
    const isSound =
      kind === 'audio'
        ? isAudioAttachmentBytes(new Uint8Array(await file.arrayBuffer()), type)
        : size >= chatAttachmentMinBytes;
    if (!isSound) throw unavailable();
    return file;
  } finally {
    // Runs on every way out, so a refused or retired download does not go on in the background.
    // Its own rejection is swallowed, or it would surface as an unhandled one.
    reader?.cancel().catch(() => {});
  }
}

/** Reads a message and its file from the backend, never from the screen, to send them anew. */
export async function prepareMessageForward(forward: Forward) {
  const { binding, messageId, targetConversationId, signal, fetchBytes = fetch } = forward;
  const { chat } = binding;
  if (!messageId || !targetConversationId) throw new Error('FORWARD_SCOPE_REQUIRED');
  // Joins the caller's abort signal to the binding's own check, so one guard covers both for every
  // call below.
  const isCurrent = () => !signal.aborted && binding.isCurrent();
  const guard = guardOf({ ...binding, isCurrent }, 'FORWARD_RETIRED');
  const checkpoint = guard.assertCurrent;
  async function readSource() {
    const command = { ...chat, message_id: messageId };
    const { message } = await forward.sourceActions.getMessageInfo(command, guard);
    checkpoint();
    return message;
  }

  checkpoint();
  const target = await forward.targetSync.getConversationBootstrap(
    { ...chat, conversation_id: targetConversationId },
    guard,
  );
  checkpoint();
  // The participant must belong to the requested conversation, so an answer about another one is
  // refused even if it allows messages.
  if (!target.can_message || target.currentParticipant?.conversation_id !== targetConversationId) {
    throw new Error('FORWARD_TARGET_UNAVAILABLE');
  }

  const { content, media_asset_id, media_type, shared_post_id } = await readSource();
  const isEmpty = !content && !media_asset_id && !shared_post_id;
  // A message needs text, a file or a shared post. Text over the limit is refused here, before a
  // download is spent on it.
  if (isEmpty || characterCount(content) > maxMessageLength) {
    throw new Error('FORWARD_SOURCE_UNAVAILABLE');
  }
  let file: Blob | null = null;
  if (media_asset_id) {
    if (!media_type) throw unavailable();
    const address = await forward.sourceChat.getMediaUrl({ ...chat, id: media_asset_id }, guard);
    checkpoint();
    if (!isSecureAddress(address.signed_url)) throw unavailable();
    // Sends no cookies, skips the cache and fails on a redirect, so the bytes come from the very
    // address checked above.
    const response = await fetchBytes(address.signed_url, {
      credentials: 'omit',
      cache: 'no-store',
      redirect: 'error',
      signal,
    });
    file = await readAttachment(response, media_type, checkpoint);
  }

  // The download may take a while, and the message can be edited or deleted in that time.
  // Comparing a second read with the first keeps old text from going out with a newer file.
  const again = await readSource();
  const isSame =
    again.content === content &&
    again.media_asset_id === media_asset_id &&
    again.shared_post_id === shared_post_id;
  if (!isSame) throw new Error('FORWARD_SOURCE_CHANGED');
  return Object.freeze({ content, file, references: shared_post_id ? { shared_post_id } : {} });
}
