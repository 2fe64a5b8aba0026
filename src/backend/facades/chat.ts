/*
 * Turns the chat adapter and the chat sync adapter into the frozen services that the app calls.
 * Most operations are handed through, some under a new name. The others reshape what goes in or
 * comes out: opening a conversation about a job, subscribing to typing and acknowledging a
 * delivery.
 */
import { codeError, createBackendError } from '#core/data/errors.ts';
import { isContextType, type ScopeRef } from '#core/identity/scope.ts';
import type { createChatAdapter } from '#features/chat/sync/chat.adapter.ts';
import type { ConversationScope } from '#features/chat/sync/chat.records.ts';
import type {
  ReceiptCommand,
  TypingEvent,
  TypingOptions,
  TypingSubscription,
} from '#features/chat/sync/chatCalls.records.ts';
import type { createChatSyncAdapter } from '#features/chat/sync/chatSync.adapter.ts';
import type {
  AuthoredJob,
  ChatService,
  ChatSyncService,
} from '#features/chat/sync/services.records.ts';
import { expose } from '../boundaries.ts';
import type { CallGuard } from '../call.records.ts';

type ChatAdapter = Omit<ReturnType<typeof createChatAdapter>, 'stopTyping'>;
type ChatSyncAdapter = Omit<ReturnType<typeof createChatSyncAdapter>, 'stopChatEvents'>;

export function createChatServiceFacade(chat: ChatAdapter): ChatService {
  if (!chat) throw codeError('CHAT_ADAPTER_REQUIRED');
  return Object.freeze({
    ...expose('chat', chat, [
      'getMessages',
      'reportContent',
      'listReports',
      'getReport',
      'reviewReport',
      'getReportMediaUrl',
      'getMediaUrl',
      'discardMediaDraft',
      'publishTyping',
      'sendMessage',
      'openContextConversation',
      'updatePreferences',
    ]),
    deleteMessage: chat.deleteChatMessage,

    async openJobConversation(scope: Omit<ScopeRef, 'isReady'>, job: AuthoredJob) {
      const { context_type, context_id } = scope;
      const { author_context_type: target_context_type, author_context_id: target_context_id } =
        job;
      // All four parts have to be there before anything is sent. The author's type must also be a
      // known context type, while the caller's own is only tested for being non-empty.
      if (
        !context_type ||
        !context_id ||
        !isContextType(target_context_type) ||
        !target_context_id
      ) {
        throw new Error('Identità della conversazione non disponibile');
      }
      const command = { context_type, context_id, target_context_type, target_context_id };
      // Any refusal reaches the caller with the same message; the original error stays readable as
      // its cause.
      const opened = await chat.openContextConversation(command).catch((cause: unknown) => {
        throw new Error('Conversazione non disponibile', { cause });
      });
      return opened.conversation_id;
    },

    subscribeTyping(
      scope: ConversationScope,
      callback: (event: TypingEvent) => void,
      { expectedAccountId: expected_account_id, ...options }: TypingOptions = {},
    ): TypingSubscription {
      if (typeof callback !== 'function') throw createBackendError(400, 'TYPING_CALLBACK_REQUIRED');
      // Later members win: an option replaces a scope member of the same name, and the account id,
      // set last, replaces one found in either.
      const leave = chat.subscribeTyping(callback, { ...scope, ...options, expected_account_id });
      // The adapter returns one function that carries `ready` as a property; callers get the two
      // apart.
      return { ready: leave.ready, unsubscribe: leave };
    },
  });
}

export const createChatSyncFacade = (sync: ChatSyncAdapter): ChatSyncService =>
  Object.freeze({
    // The mode comes after the spread, so a command that carries another mode still goes out as
    // delivered.
    acknowledgeDelivery: (command: ReceiptCommand, guard?: CallGuard) =>
      sync.markConversationSeen({ ...command, mode: 'delivered' }, guard),
    markSeen: sync.markConversationSeen,
    getContextConversations: sync.getContextConversations,
    getConversationBootstrap: sync.getConversationBootstrap,
    syncState: sync.syncChatState,
    subscribeChatEvents: sync.subscribeChatEvents,
  });
