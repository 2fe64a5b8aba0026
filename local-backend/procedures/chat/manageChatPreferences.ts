/*
 * Changes how one side keeps a conversation, or hides a single message from it. A preference
 * action is looked up in `changes` for the columns to set on the side's own chat_side row, while
 * hiding sets a flag in chat_mark under the side's context. Both ways end with announceUnreadChat
 * after the write.
 */
import { either, exact, oneOf, text } from '#core/data/exact.ts';
import {
  hiddenReply,
  type PreferenceAction,
  preferenceActions,
  preferenceReply,
} from '#features/chat/sync/replies.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import type { Tools } from '../../core/tools.ts';
import {
  actorOf,
  conversationMembers,
  preferencesOf,
  type Side,
  sideOf,
} from '../../domain/chat/conversations.ts';
import { announceChat } from '../../domain/chat/hints.ts';
import { ensureMark, messagesBefore, positionOf } from '../../domain/chat/messages.ts';
import { advanceReceipt, settleNotices } from '../../domain/chat/receipts.ts';
import { announceUnreadChat } from '../../domain/chat/waiting.ts';

const command = either(
  exact({ ...conversationMembers, action: oneOf(...preferenceActions) }),
  exact({ ...conversationMembers, action: oneOf('hide_message'), message_id: text(1, 120) }),
);
const reply = either(preferenceReply, hiddenReply);

/**
 * The Record type makes an action without an entry fail the type check. An action sets only the
 * columns named here, so archiving leaves a pin as it was, while delete_for_me resets pin, archive
 * and reminder together.
 */
const changes: Record<PreferenceAction, Record<string, boolean>> = {
  mark_read: { is_marked_unread: false },
  // Only a reminder for this side: what the other was told as read stays read.
  mark_unread: { is_marked_unread: true },
  pin: { is_pinned: true },
  unpin: { is_pinned: false },
  mute: { is_muted: true },
  unmute: { is_muted: false },
  archive: { is_archived: true },
  restore: { is_archived: false },
  delete_for_me: {
    is_listed: false,
    is_pinned: false,
    is_archived: false,
    is_marked_unread: false,
  },
};

function change(tools: Tools, side: Side, action: PreferenceAction): void {
  const { db } = tools;
  // The newest message gives the position up to which mark_read advances the receipt and
  // delete_for_me clears. In a conversation without messages, mark_read moves no receipt and just
  // drops the reminder.
  const [last] = messagesBefore(db, side, 1);
  if (action === 'mark_read' && last) advanceReceipt(tools, side, 'read', last.position);
  if (action === 'delete_for_me') {
    db.update('chat_side', side.id, { cleared_position: last?.position });
    settleNotices(tools, side);
  }
  db.update('chat_side', side.id, changes[action]);
}

function hide({ db }: Tools, side: Side, messageId: string): void {
  // The check comes before ensureMark, so an id that has no position for this side leaves no row
  // in chat_mark.
  if (!positionOf(db, side, messageId)) refuse(404, 'message_not_found');
  ensureMark(db, side, messageId);
  const sql = 'UPDATE chat_mark SET is_hidden = 1 WHERE message_id = ? AND context_id = ?';
  db.run(sql, messageId, side.context_id);
}

export default defineProcedure({
  name: 'manage_chat_preferences',
  actor: 'context',
  onlyLooks: true,
  accepts: command,
  check: reply,
  handler(call) {
    const { db, context, payload } = call;
    const { context_type, context_id, conversation_id } = payload;
    const side = sideOf(db, context, conversation_id);
    const done = { success: true as const, conversation_id };
    announceChat(call, context.id);
    if (payload.action === 'hide_message') {
      hide(call, side, payload.message_id);
      announceUnreadChat(call, context.id);
      return { ...done, context_type, context_id, hidden_message_id: payload.message_id };
    }
    change(call, side, payload.action);
    announceUnreadChat(call, context.id);
    // `side` was read before the change and still holds the old preferences, so the side is read
    // again for the reply.
    const preferences = preferencesOf(sideOf(db, context, conversation_id));
    return { ...done, ...actorOf(side), action: payload.action, preferences };
  },
});
