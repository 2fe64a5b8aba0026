import type { ProfileTarget } from '#core/routing/paths.ts';
import type { ChatMessage, ConversationScope } from '../sync/chat.records.ts';
import type { ChatSendCommand } from '../sync/chatCalls.records.ts';

export interface WaitingMessage {
  readonly command: ChatSendCommand;
  readonly pressedAt: string;
  /**
   * It goes out by itself; it was pressed before the application was ended, so that nobody knows whether
   * it is still meant; or the backend has refused it.
   */
  readonly state: 'waiting' | 'left' | 'refused';
  /** Its file did not outlive the application. */
  readonly isFileLost: boolean;
}

const prefix = 'chat outbox ';

/** The kept form that holds what one conversation has yet to send. */
export const outboxKey = (accountId: string, chat: ConversationScope) =>
  prefix + JSON.stringify([accountId, chat.context_type, chat.context_id, chat.conversation_id]);

/** Null for any other form. */
export function ownerOfOutbox(key: string) {
  if (!key.startsWith(prefix)) return null;
  const [accountId, context_type, context_id, conversation_id] = JSON.parse(
    key.slice(prefix.length),
  );
  const chat: ConversationScope = { context_type, context_id, conversation_id };
  return { accountId: accountId as string, chat };
}

const fileNames = { image: 'Foto', audio: 'Audio' };

export function waitingText({ command }: WaitingMessage): string {
  const { content, media_type, shared_post_id } = command;
  return (
    [media_type && fileNames[media_type], content].filter(Boolean).join(' · ') ||
    (shared_post_id ? 'Post condiviso' : '')
  );
}

function bubbleOf(waiting: WaitingMessage, actor: ProfileTarget): ChatMessage {
  const { client_id, conversation_id } = waiting.command;
  return {
    id: client_id,
    client_id,
    conversation_id,
    content: waitingText(waiting),
    created_date: waiting.pressedAt,
    is_mine: true,
    author_context_type: actor.context_type,
    author_context_id: actor.context_id,
    status: waiting.state === 'waiting' ? 'sending' : 'error',
    optimistic: true,
  };
}

/** They stand last, and each gives its place to the message itself once that was read. */
export function withWaiting(
  messages: readonly ChatMessage[],
  waiting: readonly WaitingMessage[],
  actor: ProfileTarget,
): readonly ChatMessage[] {
  if (waiting.length === 0) return messages;
  const arrived = new Set(messages.map(({ client_id }) => client_id));
  const rest = waiting.filter(({ command }) => !arrived.has(command.client_id));
  return [...messages, ...rest.map((one) => bubbleOf(one, actor))];
}
