/*
 * Lets an admin list waiting posts and reports and decide on them. A decision is first recorded
 * and then carried out on the post or the report, after which the change is announced. The lists
 * are read page by page from one query that serves both tables, and the raw rows are then turned
 * into records for the reply.
 */
import { either, exact, integer, maybe, oneOf, optional, uuid } from '#core/data/exact.ts';
import { decisionReasons } from '#features/posts/adapter/moderation.records.ts';
import { doneReply } from '#features/posts/adapter/replies.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { ownAffairs, recordDecision } from '../../domain/admin/decisions.ts';
import { pageCursor, readPage } from '../../domain/cursors.ts';
import {
  decideReport,
  decideWaitingPost,
  postsUnderReview,
  type ReportRow,
  reportRecords,
} from '../../domain/posts/moderation.ts';
import { announce } from '../../domain/posts/notices.ts';

const list = exact({
  action: oneOf('list_pending', 'list_reports'),
  limit: optional(integer(1, 100)),
  cursor: pageCursor,
});
const decision = {
  id: uuid,
  expected_revision: integer(1),
  decision_reason: maybe(oneOf(...decisionReasons)),
  command_id: optional(uuid),
};
const onPost = exact({
  action: oneOf('set_post_status'),
  status: oneOf('approved', 'rejected'),
  ...decision,
});
const onReport = exact({
  action: oneOf('review_report'),
  status: oneOf('reviewed', 'dismissed', 'actioned'),
  expected_content_revision: optional(integer(1)),
  ...decision,
});
const command = either(list, either(onPost, onReport));

/**
 * Pages run from newest to oldest, and the id settles the order among rows of the same moment, so
 * none is skipped or shown twice between pages. The table's name cannot be bound as a parameter
 * and comes from the handler's two constants.
 */
const pending = (table: string) => `
  SELECT * FROM ${table}
  WHERE status = 'pending' AND id NOT IN (${ownAffairs}) AND (created_at, id) < (?, ?)
  ORDER BY created_at DESC, id DESC LIMIT ?`;

export default defineProcedure({
  name: 'manage_post_moderation',
  actor: 'admin',
  accepts: command,
  // The lists have no `command_id`, as reading them again does no harm.
  idempotency: (sent) => ('command_id' in sent ? sent.command_id : null),
  check: doneReply,
  handler(call) {
    const { db, account, payload } = call;
    const success = true as const;
    // Only the two decisions carry a `status`, so its presence tells them from the lists.
    if ('status' in payload) {
      const subject_type = payload.action === 'set_post_status' ? 'post' : 'report';
      const { id: subject_id, status, decision_reason: reason } = payload;
      recordDecision(call, { subject_type, subject_id, decision: status, reason });
    }
    if (payload.action === 'set_post_status') {
      const { id, status, expected_revision } = payload;
      decideWaitingPost(call, id, expected_revision, status);
      announce(call);
      return { success, status, post_id: id };
    }
    if (payload.action === 'review_report') {
      const { id, status, expected_revision: revision } = payload;
      const contentRevision = payload.expected_content_revision;
      // The report's own revision and that of the reported content are separate: the first is
      // required, the second stays undefined when the command leaves it out.
      decideReport(call, id, status, { revision, contentRevision });
      announce(call);
      return { success, status, report_id: id };
    }
    const { action, limit = 50, cursor } = payload;
    const isPosts = action === 'list_pending';
    const table = isPosts ? 'post' : 'post_report';
    const scope = { action };
    // The account's id is bound before the cursor's pair and the limit, because `ownAffairs`
    // stands first in the query. The action goes along as scope, since a place in one list means
    // nothing in the other.
    const page = readPage<ReportRow>(db, pending(table), [account.id], { cursor, limit, scope });
    const ids = page.items.map(({ id }) => id);
    const items = isPosts ? postsUnderReview(call, ids) : reportRecords(call, page.items);
    // `items` comes after the spread so that the records replace the raw rows of the page.
    return { success, ...page, items };
  },
});
