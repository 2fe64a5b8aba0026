/*
 * Files a report on published content or on one comment below it, once for each reporting party.
 * The handler finds the subject, refuses a party that reports itself, and lets the table drop
 * repeats.
 */
import { characters, exact, maybe, oneOf, uuid } from '#core/data/exact.ts';
import { ephemeralReportReasons } from '#features/ephemeral/adapter/ephemeralParts.records.ts';
import { reportReply } from '#features/ephemeral/adapter/ephemeralReplies.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { publishedContent } from '../../domain/ephemeral/access.ts';
import { isHeard } from '../../domain/ephemeral/records.ts';

const command = exact({
  ...actingMembers,
  command_id: uuid,
  content_id: uuid,
  comment_id: maybe(uuid),
  reason: oneOf(...ephemeralReportReasons),
  details: maybe(characters(0, 1000)),
});

export default defineProcedure({
  name: 'report_ephemeral_content',
  actor: 'context',
  accepts: command,
  idempotency: ({ command_id }) => command_id,
  check: reportReply,
  handler(call) {
    const { db, context, now, payload } = call;
    const { content_id, comment_id, reason, details } = payload;
    const content = publishedContent(call, content_id);
    // Naming the writer author_id gives comments and content the same shape for the check on own
    // content. The first parameter, the acting party, isn't used in this text itself but is left
    // for isHeard.
    const sql = `SELECT context_id AS author_id FROM ephemeral_comment
      WHERE content_id = ?2 AND id = ?3 AND ${isHeard}`;
    const subject = comment_id ? db.get(sql, context.id, content_id, comment_id) : content;
    if (!subject) refuse(404, 'comment_not_found');
    if (subject.author_id === context.id) refuse(400, 'own_content');
    // A report on the content itself carries the content's id twice, so that the second column is
    // filled in both cases.
    const report = [content_id, comment_id ?? content_id, context.id, reason, details, now];
    const added = db.run(
      'INSERT OR IGNORE INTO ephemeral_report VALUES (?, ?, ?, ?, ?, ?)',
      ...report,
    );
    return { success: true, already_reported: added === 0 };
  },
});
