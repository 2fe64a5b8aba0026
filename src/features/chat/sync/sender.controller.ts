import { text } from '#core/data/exact.ts';
import { characterCount, isUuidString } from '#core/data/guards.ts';
import { type CommandState, createHeldCommand, type Outcome } from '#core/data/heldCommand.ts';
import { refusedWrite } from '#core/data/refusals.ts';
import type { ScopeRef } from '#core/identity/scope.ts';
import { isChatAttachment } from './attachment.records.ts';
import { type ChatSendCommand, maxMessageLength } from './chatCalls.records.ts';
import { type ChatService, requireReadyScope } from './services.records.ts';

export type ChatSendState = CommandState<ChatSendCommand>;

export interface MessageReferences {
  reply_to_id?: string | null;
  shared_post_id?: string | null;
}

interface SenderOptions {
  service: Pick<ChatService, 'sendMessage'>;
  scope: ScopeRef;
  accountId: string;
  conversationId: string;
  /** Asked before a message leaves, the first time and again. */
  canSend(): boolean;
  onSettled?(outcome: Outcome<unknown>, message: ChatSendCommand): void;
}

function isSendable(content: string, file: Blob | null | undefined, references: MessageReferences) {
  const { reply_to_id = null, shared_post_id = null } = references;
  return (
    (reply_to_id === null || text(1, 120)(reply_to_id)) &&
    (shared_post_id === null || isUuidString(shared_post_id)) &&
    Boolean(content || file || shared_post_id) &&
    characterCount(content) <= maxMessageLength &&
    (!file || isChatAttachment(file))
  );
}

/**
 * Sends one message at a time to one conversation. It goes on when the conversation is left; whoever
 * comes back finds it on its way, or unconfirmed, to be sent again under its id.
 */
export function createChatMessageSender(options: SenderOptions) {
  const { service, accountId, conversationId, canSend, onSettled } = options;
  const scope = requireReadyScope(
    options.scope,
    'READY_CHAT_CONTEXT_REQUIRED',
    accountId,
    conversationId,
  );
  const { context_type, context_id } = scope;
  const command = createHeldCommand<ChatSendCommand, unknown>({
    send: (message) => service.sendMessage(message, { expectedAccountId: accountId }),
    // After signing in again the same message can still be sent. A conflict may come because an earlier
    // try of it is still being stored: under a new id it would be there twice.
    isRefusal: refusedWrite({ except: [401, 409] }),
    hasFile: ({ media_file }) => media_file !== undefined,
    keptAs: JSON.stringify(['message', accountId, context_type, context_id, conversationId]),
    outlivesPage: true,
    ...(onSettled && { onSettled }),
  });

  return Object.freeze({
    subscribe: command.subscribe,
    getSnapshot: command.getSnapshot,
    /** A message is on its way or may have arrived. */
    get locked() {
      return command.held !== null;
    },
    /** True once confirmed; never rejects. */
    async send(typed: string, file?: Blob | null, references: MessageReferences = {}) {
      const content = typed.trim();
      if (!canSend() || !isSendable(content, file, references)) return false;
      const { reply_to_id, shared_post_id } = references;
      const outcome = await command.give({
        ...scope,
        conversation_id: conversationId,
        content,
        client_id: crypto.randomUUID(),
        ...(file && { media_file: file }),
        ...(reply_to_id && { reply_to_id }),
        ...(shared_post_id && { shared_post_id }),
      });
      return outcome.end === 'done';
    },
    retry: async () => canSend() && (await command.repeat()).end === 'done',
    stop: command.dispose,
  });
}

export type ChatMessageSender = ReturnType<typeof createChatMessageSender>;
