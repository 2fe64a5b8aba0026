/*
 * Marks the messages of a conversation as delivered or read up to a given one, for the side that
 * the caller is on. The handler finds the side, then the message's position, and hands both to
 * advanceReceipt, which reports how many messages moved.
 */
import { exact, text } from '#core/data/exact.ts';
import { receiptMode, receiptReply } from '#features/chat/sync/replies.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { conversationMembers, sideOf } from '../../domain/chat/conversations.ts';
import { positionOf } from '../../domain/chat/messages.ts';
import { advanceReceipt } from '../../domain/chat/receipts.ts';
import { mayAct } from '../../domain/contexts.ts';

const command = exact({ ...conversationMembers, message_id: text(1, 120), mode: receiptMode });

export default defineProcedure({
  name: 'advance_chat_receipt',
  actor: 'context',
  accepts: command,
  anyRole: true,
  check: receiptReply,
  handler(call) {
    const { db, context, payload } = call;
    const { conversation_id, message_id, mode } = payload;
    const side = sideOf(db, context, conversation_id);
    // Looked up before the right to act is tested, so a message that cannot be found is a 404 for
    // onlookers too.
    const position = positionOf(db, side, message_id) ?? refuse(404, 'message_not_found');
    // Somebody who only looks on leaves the messages unread for those who answer them.
    const updatedCount = mayAct(context) ? advanceReceipt(call, side, mode, position) : 0;
    // A count of 0 is still a success: nothing moved, or the caller only looks on.
    return { success: true as const, conversation_id, mode, updatedCount };
  },
});
