/*
 * Files a context's report on a message that someone else wrote in one of its conversations. One
 * query both finds the message and proves that the reporter has a side there; a report is then
 * stored unless this reporter already has one for the message.
 */
import { characters, exact, oneOf, optional, text } from '#core/data/exact.ts';
import { chatReportReasons, reportedReply } from '#features/chat/sync/replies.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { newId } from '../../core/tools.ts';
import { actingMembers } from '../../domain/contexts.ts';

const command = exact({
  ...actingMembers,
  conversation_id: optional(text(1, 120)),
  content_type: oneOf('message'),
  content_id: text(1, 120),
  reason: oneOf(...chatReportReasons),
  details: characters(0, 1000),
});

/**
 * The join leaves only messages of conversations where the context has a side. Without a
 * conversation_id, ifnull compares the column with itself, so that condition excludes nothing.
 */
const received = `SELECT author_id FROM chat_message JOIN chat_side USING (conversation_id)
  WHERE chat_message.id = ? AND context_id = ? AND conversation_id = ifnull(?, conversation_id)`;

export default defineProcedure({
  name: 'report_chat_message',
  actor: 'context',
  accepts: command,
  check: reportedReply,
  handler({ db, context, payload, now }) {
    const { content_type, content_id, conversation_id, reason, details } = payload;
    const message = db.get<{ author_id: string }>(
      received,
      content_id,
      context.id,
      conversation_id,
    );
    if (!message) refuse(404, 'message_not_found');
    if (message.author_id === context.id) refuse(400, 'own_message');
    const earlier = 'SELECT 1 FROM chat_report WHERE message_id = ? AND reporter_id = ?';
    const already_reported = db.get(earlier, content_id, context.id) !== undefined;
    // A repeated report is answered as a success with already_reported true, and the first reason
    // and details stay as they were.
    if (!already_reported) {
      db.insert('chat_report', {
        id: newId(),
        message_id: content_id,
        reporter_type: context.type,
        reporter_id: context.id,
        reason,
        details,
        created_at: now,
      });
    }
    return { success: true as const, already_reported, content_type, content_id };
  },
});
