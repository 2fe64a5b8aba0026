/*
 * Takes a reader's report of a post or comment and stores it as one row for each reporter and
 * content. The content is first resolved to something the reporter can read and did not write. A
 * report that adds or reopens a row may then put the post before the moderators, and they are
 * told. A repeat changes nothing and still succeeds, marked as already reported.
 */
import { exact, oneOf, optional, text, uuid } from '#core/data/exact.ts';
import { reportReasons } from '#features/posts/adapter/moderation.records.ts';
import { reportReply } from '#features/posts/adapter/replies.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { newId } from '../../core/tools.ts';
import { actingMembers, noteActing } from '../../domain/contexts.ts';
import { readablePost, subjectOf } from '../../domain/posts/access.ts';
import { readableComment } from '../../domain/posts/comments.ts';
import { tellModerators } from '../../domain/posts/notices.ts';

const command = exact({
  ...actingMembers,
  content_type: oneOf('post', 'comment'),
  content_id: uuid,
  reason: oneOf(...reportReasons),
  details: optional(text(0, 2000)),
});

/** So many people's reports put the post itself before the moderators. It stays until they decide. */
const alarm = 3;

/** One from each reader, and another once the author has rewritten what moderators decided about. */
const report = `INSERT INTO post_report
    (id, content_type, content_id, reporter_type, reporter_id, reason, details, created_at)
  VALUES (?1, ?2, ?3, ?4, ?5, ?6, ?7, ?8)
  ON CONFLICT (content_id, reporter_id) DO UPDATE SET status = 'pending', revision = revision + 1,
    reason = excluded.reason, details = excluded.details, created_at = excluded.created_at
  WHERE status <> 'pending' AND ifnull(decided_revision, 0) < ?9`;

export default defineProcedure({
  name: 'report_post_content',
  actor: 'context',
  accepts: command,
  anyRole: true,
  check: reportReply,
  handler(call) {
    const { db, account, context, payload, now } = call;
    // Every role may report: whoever has done so decides no more about what their company reported.
    noteActing(db, account.id, context.id);
    const { content_type: type, reason, details } = payload;
    const comment = type === 'comment' ? readableComment(call, context, payload.content_id) : null;
    // A bare repost resolves to the post it shows, so the report and the check for own content
    // concern the original's author.
    const post = readablePost(db, context, comment?.post_id ?? subjectOf(db, payload.content_id));
    const { id, author_id } = comment ?? post;
    if (author_id === context.id) refuse(400, 'own_content');

    const reporter = [context.type, context.id];
    // For a comment the SQL compares with NULL, which is never true, so its report is not
    // reopened. A post decided about at revision 2 is reportable again from revision 3.
    const revision = comment ? null : post.revision;
    const isNew =
      db.run(report, newId(), type, id, ...reporter, reason, details, now, revision) > 0;
    // No row changes when the conflict clause's condition fails, so a repeat neither counts
    // towards the alarm nor tells anyone.
    if (isNew) {
      // The report just stored is counted, so the third pending one meets 3 <= 3. A comment's id
      // matches no post here.
      db.run(
        `UPDATE post SET status = 'pending' WHERE id = ?1 AND status = 'approved' AND ?2 <=
           (SELECT count(*) FROM post_report WHERE content_id = ?1 AND status = 'pending')`,
        id,
        alarm,
      );
      tellModerators(call);
    }
    return { success: true as const, already_reported: !isNew };
  },
});
