/*
 * Lets an admin list the reports on chat messages, look at one and decide on it. Reports that
 * count as the admin's own affairs are left out of the list and go through refuseOwnAffair when
 * asked for by id. A review passes a revision check, records the decision and then writes status
 * and revision to the report.
 */
import { either, exact, integer, oneOf, optional, uuidString } from '#core/data/exact.ts';
import { reportReply, reportsPage } from '#features/chat/sync/replies.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { ownAffairs, recordDecision, refuseOwnAffair } from '../../domain/admin/decisions.ts';
import { pageCursor, readPage } from '../../domain/cursors.ts';

const command = either(
  exact({ action: oneOf('list'), limit: optional(integer(1, 100)), cursor: pageCursor }),
  either(
    exact({ action: oneOf('get'), id: uuidString }),
    exact({
      action: oneOf('review'),
      id: uuidString,
      status: oneOf('reviewed', 'dismissed'),
      expected_revision: integer(1, 999_999_999),
    }),
  ),
);
const reply = either(reportsPage, reportReply);

interface Report {
  id: string;
  status: string;
  revision: number;
  created_at: string;
}

/** Moderators see the reported message, and nothing else of its conversation. */
const reports = `SELECT r.*, m.content, m.media_type, m.author_type, m.author_id
  FROM chat_report r JOIN chat_message m ON m.id = r.message_id`;
/**
 * Pairs compare by created_at first and by id when the times are equal, the same order as the
 * sort, so two reports of one moment are neither skipped nor repeated at a page border.
 */
const newest = `${reports} WHERE r.id NOT IN (${ownAffairs}) AND (r.created_at, r.id) < (?, ?)
  ORDER BY r.created_at DESC, r.id DESC LIMIT ?`;

export default defineProcedure({
  name: 'manage_chat_reports',
  actor: 'admin',
  accepts: command,
  check: reply,
  handler(call) {
    const { db, account, payload } = call;
    const success = true as const;
    if (payload.action === 'list') {
      const { cursor, limit = 50 } = payload;
      const scope = { list: 'chat_reports' };
      return { success, ...readPage<Report>(db, newest, [account.id], { cursor, limit, scope }) };
    }
    const report =
      db.get<Report>(`${reports} WHERE r.id = ?`, payload.id.toLowerCase()) ??
      refuse(404, 'report_not_found');
    refuseOwnAffair(call, report.id);
    if (payload.action === 'get') return { success, report };
    // Two admins who both read revision 4 cannot both decide: the first moves it to 5, and the
    // second gets 409.
    if (report.revision !== payload.expected_revision) refuse(409, 'report_changed');
    const { status: decision } = payload;
    recordDecision(call, { subject_type: 'chat_report', subject_id: report.id, decision });
    const change = { status: payload.status, revision: report.revision + 1 };
    db.update('chat_report', report.id, change);
    return { success, report: { ...report, ...change } };
  },
});
