import { text } from '#core/data/exact.ts';
import { characterCount, isUuidString } from '#core/data/guards.ts';
import type { CommandState } from '#core/data/heldCommand.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import type { ScopeRef } from '#core/identity/scope.ts';
import {
  hasArrived,
  type MessageSending,
  needsPress,
  onMessageSettled,
  type OutboxState,
  outboxOf,
} from '../outbox/outbox.controller.ts';
import { outboxKey, type WaitingMessage } from '../outbox/outbox.records.ts';
import { isChatAttachment } from './attachment.records.ts';
import type { ChatMessage } from './chat.records.ts';
import { type ChatSendCommand, maxMessageLength } from './chatCalls.records.ts';
import { requireReadyScope } from './services.records.ts';

/** `held` is the message whose text still stands in the composer. */
export interface ChatSendState extends CommandState<ChatSendCommand> {
  /** Those that have left it, and have yet to arrive. */
  readonly waiting: readonly WaitingMessage[];
}

export interface MessageReferences {
  reply_to_id?: string | null;
  shared_post_id?: string | null;
}

interface SenderOptions {
  service: MessageSending;
  scope: ScopeRef;
  accountId: string;
  conversationId: string;
  /** Asked before a message is taken. */
  canSend(): boolean;
  /** One has arrived, or was refused. */
  onSettled?(): void;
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

function stateOf(outbox: OutboxState): ChatSendState {
  const { first, refusal, waiting } = outbox;
  if (first) return { status: 'sending', held: first, error: null, waiting };
  if (refusal) return { status: 'refused', held: null, error: refusal, waiting };
  return { status: needsPress(outbox) ? 'unknown' : 'idle', held: null, error: null, waiting };
}

/**
 * Sends messages to one conversation, each once and in their order. They go on when the conversation is
 * left; what has no answer or no network waits in its outbox.
 */
export function createChatMessageSender(options: SenderOptions) {
  const { service, accountId, conversationId, canSend, onSettled } = options;
  const chat = {
    ...requireReadyScope(options.scope, 'READY_CHAT_CONTEXT_REQUIRED', accountId, conversationId),
    conversation_id: conversationId,
  };
  const outbox = outboxOf(accountId, chat);
  const key = outboxKey(accountId, chat);
  const state = createSnapshot(stateOf(outbox.getSnapshot()));
  let lastId = '';
  const leave = [
    outbox.subscribe(() => state.publish(stateOf(outbox.getSnapshot()))),
    onMessageSettled((settled) => settled === key && onSettled?.()),
  ];

  const takes = (typed: string, file?: Blob | null, references: MessageReferences = {}) =>
    canSend() && isSendable(typed.trim(), file, references);

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    /** Something has yet to arrive. */
    get locked() {
      const { held, waiting } = state.getSnapshot();
      return held !== null || waiting.length > 0;
    },
    /** Of what was sent last from here. */
    get hasArrived() {
      return hasArrived(lastId);
    },
    takes,
    /** True once confirmed; never rejects. */
    async send(typed: string, file?: Blob | null, references: MessageReferences = {}) {
      if (!takes(typed, file, references)) return false;
      const { reply_to_id, shared_post_id } = references;
      const message: ChatSendCommand = {
        ...chat,
        content: typed.trim(),
        client_id: crypto.randomUUID(),
        ...(file && { media_file: file }),
        ...(reply_to_id && { reply_to_id }),
        ...(shared_post_id && { shared_post_id }),
      };
      lastId = message.client_id;
      return outbox.push(message, service);
    },
    /** What was pressed here and may go by itself. */
    resume: () => outbox.sendAll(service),
    /** Somebody presses again, also for what was left from before. */
    retry: () => outbox.retry(service),
    drop: outbox.drop,
    settle: (messages: readonly ChatMessage[]) => outbox.settle(messages, true),
    stop() {
      for (const end of leave) end();
    },
  });
}

export type ChatMessageSender = ReturnType<typeof createChatMessageSender>;
