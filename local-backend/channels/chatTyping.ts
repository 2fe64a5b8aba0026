import { defineChannel } from '../core/channel.ts';
import { announceUnreadChat } from '../domain/chat/waiting.ts';
import { isOwnContext } from '../domain/contexts.ts';

/** Each side of a conversation has its own topic, so that nobody hears their own typing. */
export const typingKey = (conversationId: string, listenerId: string) =>
  `${conversationId}:${listenerId}`;

const sides = 'SELECT 1 FROM chat_side WHERE conversation_id = ? AND context_id = ?';

export default defineChannel({
  name: 'quillorant-typing',
  event: 'typing_changed',
  mayHear(db, account, key) {
    const [conversationId, listenerId] = key.split(':');
    const isOwn = isOwnContext(db, account, listenerId!);
    return isOwn && db.get(sides, conversationId, listenerId) !== undefined;
  },
  // Who is in a conversation is not told of its messages. Whoever leaves without reading one is.
  attended: (tools, key) => announceUnreadChat(tools, key.split(':')[1]!),
});
