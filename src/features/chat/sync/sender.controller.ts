import { assertWhile } from '#core/data/currency.ts';
import { text } from '#core/data/exact.ts';
import { characterCount, isUuidString } from '#core/data/guards.ts';
import { hasStatus } from '#core/data/refusals.ts';
import type { ScopeRef } from '#core/identity/scope.ts';
import { isChatAttachment } from './attachment.records.ts';
import { type ChatSendCommand, maxMessageLength } from './chatCalls.records.ts';
import { type ChatService, requireReadyScope } from './services.records.ts';

export interface ChatSendState {
  phase: 'idle' | 'sending' | 'error';
  /** Of the command that is held. */
  content: string;
  /** With `idle`: the backend refused the first try, and text and file are the person's again. */
  refusal?: { error: unknown; command: Readonly<ChatSendCommand> };
}

export interface MessageReferences {
  reply_to_id?: string | null;
  shared_post_id?: string | null;
}

interface SenderOptions {
  service: Pick<ChatService, 'sendMessage'>;
  scope: ScopeRef;
  accountId: string;
  conversationId: string;
  /** Asked before a command is made, before it leaves, and at every step of the call. */
  canSend(): boolean;
  onState?(state: ChatSendState): void;
  onConfirmed?(): void;
  createId?(): string;
}

const isRefusal = hasStatus(400, 403, 404, 413);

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
 * Sends one message at a time. One that may have arrived is held and can only be sent again as it
 * is, so that the backend knows it by its id. No time limit: a long audio on a slow line needs minutes.
 */
export function createChatMessageSender(options: SenderOptions) {
  const { service, accountId, conversationId, onState, onConfirmed } = options;
  const { createId = () => crypto.randomUUID() } = options;
  const scope = requireReadyScope(
    options.scope,
    'READY_CHAT_CONTEXT_REQUIRED',
    accountId,
    conversationId,
  );
  let isAlive = true;
  let pending: Readonly<ChatSendCommand> | null = null;
  let flight: Promise<boolean> | null = null;
  const isAllowed = () => isAlive && options.canSend();
  const assertCurrent = assertWhile(isAllowed, 'CHAT_NOT_READY');

  async function attempt(command: Readonly<ChatSendCommand>, isFirst: boolean): Promise<boolean> {
    const { content } = command;
    onState?.({ phase: 'sending', content });
    try {
      await Promise.resolve();
      assertCurrent();
      await service.sendMessage(command, { expectedAccountId: accountId, assertCurrent });
    } catch (error) {
      flight = null;
      if (!isAlive) return false;
      // The refusal of a later try says nothing about the earlier one, which may have arrived.
      if (isFirst && isRefusal(error)) {
        pending = null;
        onState?.({ phase: 'idle', content: '', refusal: { error, command } });
      } else onState?.({ phase: 'error', content });
      return false;
    }
    flight = null;
    if (!isAlive) return true;
    pending = null;
    onState?.({ phase: 'idle', content: '' });
    onConfirmed?.();
    return true;
  }

  /** True once confirmed; never rejects. */
  async function send(typed: string, file?: Blob | null, references: MessageReferences = {}) {
    if (!isAllowed()) return false;
    if (pending) return flight ?? false;
    const content = typeof typed === 'string' ? typed.trim() : '';
    if (!isSendable(content, file, references)) return false;
    const { reply_to_id, shared_post_id } = references;
    pending = Object.freeze({
      ...scope,
      conversation_id: conversationId,
      content,
      client_id: createId(),
      ...(file && { media_file: file }),
      ...(reply_to_id && { reply_to_id }),
      ...(shared_post_id && { shared_post_id }),
    });
    flight = attempt(pending, true);
    return flight;
  }

  return Object.freeze({
    /** A command is on its way or may have arrived. */
    get locked() {
      return pending !== null;
    },
    send,
    async retry(): Promise<boolean> {
      if (!flight && pending && isAllowed()) flight = attempt(pending, false);
      return (isAlive && flight) || false;
    },
    stop() {
      isAlive = false;
      pending = null;
    },
  });
}

export type ChatMessageSender = ReturnType<typeof createChatMessageSender>;
