/*
 * Hands the acting context the typing channel of one conversation, keyed with the asker's own id:
 * publish_chat_typing hints to the key with the other side's id, so a hint reaches whoever is not
 * typing.
 */
import { exact } from '#core/data/exact.ts';
import chatTyping, { typingKey } from '../../channels/chatTyping.ts';
import { channelReply, channelRule } from '../../core/channel.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { conversationMembers, writableSide } from '../../domain/chat/conversations.ts';

const question = exact(conversationMembers);

export default defineProcedure({
  name: 'get_chat_typing_channel',
  actor: 'context',
  accepts: question,
  check: channelRule,
  handler({ db, context, payload }) {
    const { conversation_id } = writableSide(db, context, payload.conversation_id);
    return channelReply(chatTyping, typingKey(conversation_id, context.id));
  },
});
