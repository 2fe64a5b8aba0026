import { exact, oneOf, optional, text, uuid } from '#core/data/exact.ts';
import { reportReasons } from '#features/posts/adapter/moderation.records.ts';
import { reportReply } from '#features/posts/adapter/replies.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { newId } from '../../core/tools.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { readablePost } from '../../domain/posts/access.ts';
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

export default defineProcedure({
  name: 'report_post_content',
  actor: 'context',
  accepts: command,
  anyRole: true,
  check: reportReply,
  handler(call) {
    const { db, context, payload, now } = call;
    const { content_type, content_id, reason, details } = payload;
    const comment = content_type === 'comment' ? readableComment(call, context, content_id) : null;
    const post = readablePost(db, context, comment?.post_id ?? content_id);
    if ((comment ?? post).author_id === context.id) refuse(400, 'own_content');

    const isNew = !db.get(
      'SELECT 1 FROM post_report WHERE content_id = ? AND reporter_id = ?',
      content_id,
      context.id,
    );
    if (isNew) {
      db.insert('post_report', {
        id: newId(),
        content_type,
        content_id,
        reporter_type: context.type,
        reporter_id: context.id,
        reason,
        details,
        created_at: now,
      });
      db.run(
        `UPDATE post SET status = 'pending' WHERE id = ?1 AND status = 'approved' AND ?2 <=
           (SELECT count(*) FROM post_report WHERE content_id = ?1 AND status = 'pending')`,
        content_id,
        alarm,
      );
      tellModerators(call);
    }
    return { success: true as const, already_reported: !isNew };
  },
});
