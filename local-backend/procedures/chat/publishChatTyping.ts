/*
 * Tells the other side whether the acting context is typing. The hint goes to the key with the
 * other side's id, the one get_chat_typing_channel gives that side, and the handler itself stores
 * nothing.
 */
import { exact, flag } from '#core/data/exact.ts';
import { doneReply } from '#features/chat/sync/replies.records.ts';
import chatTyping, { typingKey } from '../../channels/chatTyping.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { conversationMembers, writableSide } from '../../domain/chat/conversations.ts';

const command = exact({ ...conversationMembers, is_typing: flag });

export default defineProcedure({
  name: 'publish_chat_typing',
  actor: 'context',
  onlyLooks: true,
  accepts: command,
  check: doneReply,
  handler({ db, context, payload: { conversation_id, is_typing }, hint }) {
    const { other_id } = writableSide(db, context, conversation_id);
    hint(chatTyping, typingKey(conversation_id, other_id), { is_typing });
    return { success: true as const };
  },
});
