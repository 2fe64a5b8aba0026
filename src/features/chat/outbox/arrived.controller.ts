/*
 * Reads the messages only of conversations whose outbox needs a press, and lets that outbox drop
 * what it finds among them.
 */
import type { ProfileTarget } from '#core/routing/paths.ts';
import type { ConversationSummary } from '../sync/chat.records.ts';
import type { ChatService } from '../sync/services.records.ts';
import { lastWaiting, needsPress, outboxOf } from './outbox.controller.ts';

/** Looks into closed conversations for messages that may have arrived, though no reply said so. */
export async function findArrived(
  service: Pick<ChatService, 'getMessages'>,
  accountId: string,
  actor: ProfileTarget,
  conversations: readonly ConversationSummary[],
): Promise<void> {
  const waiting = lastWaiting(accountId, actor);
  const reads = conversations.map(async ({ id: conversation_id }) => {
    const chat = { ...actor, conversation_id };
    if (!waiting.has(conversation_id)) return;
    const outbox = outboxOf(accountId, chat);
    if (!needsPress(outbox.getSnapshot())) return;
    const { messages } = await service.getMessages(chat, { expectedAccountId: accountId });
    // False because nobody has the conversation open: a match is dropped at once, answered or not.
    outbox.settle(messages, false);
  });
  // A read that fails leaves its own outbox as it was and does not hold up the others.
  await Promise.allSettled(reads);
}
