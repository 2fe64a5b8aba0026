/*
 * Sets, replaces or clears the acting context's reaction to a comment that it may read, then
 * answers with the comment's reactions as they stand afterwards.
 */
import { exact, nullable, uuid } from '#core/data/exact.ts';
import { commentReaction, doneReply } from '#features/posts/adapter/replies.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { commentRecords, readableComment } from '../../domain/posts/comments.ts';

const command = exact({
  ...actingMembers,
  comment_id: uuid,
  reaction: nullable(commentReaction),
});

export default defineProcedure({
  name: 'manage_post_comment_reaction',
  actor: 'context',
  accepts: command,
  check: doneReply,
  handler(call) {
    const { db, context, payload } = call;
    const { comment_id, reaction } = payload;
    readableComment(call, context, comment_id);
    if (reaction) {
      // The values go in by position, so their order must follow the table's columns. A row with
      // the same key is replaced, so a new reaction takes the place of the old one.
      db.run('REPLACE INTO post_reaction VALUES (?, ?, ?)', comment_id, context.id, reaction);
    } else {
      const clear = 'DELETE FROM post_reaction WHERE comment_id = ? AND context_id = ?';
      // Clearing where there is no reaction deletes nothing and still succeeds.
      db.run(clear, comment_id, context.id);
    }
    const { reactions } = commentRecords(call, context, [comment_id])[0]!;
    return { success: true as const, comment_id, reactions };
  },
});
