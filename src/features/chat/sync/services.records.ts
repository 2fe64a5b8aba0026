import type { CallGuard, Operations } from '#backend/call.records.ts';
import type { HintOptions, RealtimeHintEvent, Unsubscribe } from '#backend/hintChannels.records.ts';
import { errorCode } from '#core/data/errors.ts';
import { isRefusedRead } from '#core/data/refusals.ts';
import { isContextType, type ScopeRef } from '#core/identity/scope.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type { ChatSnapshot, ConversationPage, ConversationScope } from './chat.records.ts';
import type {
  ChatSendCommand,
  chatCalls,
  chatSteps,
  receiptCalls,
  TypingEvent,
  TypingOptions,
  TypingSubscription,
  typingCalls,
} from './chatCalls.records.ts';

type Calls = Operations<typeof chatCalls>;
type Send = Operations<typeof chatSteps>['postMessage'];
type Receive = Operations<typeof receiptCalls>['markConversationSeen'];

/** Messages and conversations as screens reach them: `chatService` of the services. */
export interface ChatService
  extends Omit<
      Calls,
      'deleteChatMessage' | 'getConversationBootstrap' | 'startConversation' | 'repairChatDataV1'
    >,
    Operations<typeof typingCalls> {
  deleteMessage: Calls['deleteChatMessage'];
  sendMessage(command: ChatSendCommand, guard?: CallGuard): ReturnType<Send>;
  /** The id of the conversation with whoever published a job. */
  openJobConversation(scope: Omit<ScopeRef, 'isReady'>, job: AuthoredJob): Promise<string>;
  subscribeTyping(
    scope: ConversationScope,
    callback: (event: TypingEvent) => void,
    options?: TypingOptions,
  ): TypingSubscription;
}

export interface AuthoredJob {
  author_context_type?: string | null;
  author_context_id?: string | null;
}

/** The inbox as a whole, receipts and hints: `chatSyncService` of the services. */
export interface ChatSyncService extends Pick<Calls, 'getConversationBootstrap'> {
  acknowledgeDelivery: Receive;
  markSeen: Receive;
  getContextConversations(
    command: ProfileTarget & { include_archived?: boolean },
    guard?: CallGuard,
  ): Promise<ConversationPage>;
  syncState(
    request: ProfileTarget & { open_conversation_id?: string | null; expected_account_id?: string },
  ): Promise<ChatSnapshot>;
  subscribeChatEvents(
    listener: (hint: RealtimeHintEvent) => void,
    options: HintOptions,
  ): Unsubscribe;
}

/** Who acts, for a controller that cannot be made without that or without any of `needs`. */
export function requireReadyScope(
  scope: ScopeRef,
  code: string,
  ...needs: unknown[]
): ProfileTarget {
  const { isReady, context_type, context_id } = scope;
  if (!isReady || !isContextType(context_type) || !context_id?.trim() || !needs.every(Boolean)) {
    throw new Error(code);
  }
  return { context_type, context_id };
}

/** After such a failure nothing of the chat may stay on screen. */
export const isChatDenied = (error: unknown) =>
  isRefusedRead(error) ||
  ['INVALID_CHAT_SNAPSHOT', 'CHAT_SESSION_RETIRED'].includes(errorCode(error) ?? '');
