import { exact, integer, optional, uuid } from '#core/data/exact.ts';
import { commentsPage } from '#features/posts/adapter/replies.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { viewingMembers } from '../../domain/contexts.ts';
import { pageCursor, readPage } from '../../domain/cursors.ts';
import { readablePost } from '../../domain/posts/access.ts';
import { commentRecords, countComments } from '../../domain/posts/comments.ts';

const asked = exact({
  post_id: uuid,
  ...viewingMembers,
  limit: optional(integer(1, 150)),
  cursor: pageCursor,
});

export default defineProcedure({
  name: 'get_post_comments',
  actor: 'reader',
  accepts: asked,
  check: commentsPage,
  handler({ db, reader, payload }) {
    const { limit = 50, cursor, ...scope } = payload;
    readablePost(db, reader, payload.post_id);
    const page = readPage(
      db,
      `SELECT id, created_at FROM post_comment
       WHERE post_id = ?2 AND (created_at, id) < (?3, ?4)
         AND author_id NOT IN (SELECT other_id FROM network_wall WHERE context_id = ?1)
       ORDER BY created_at DESC, id DESC LIMIT ?5`,
      [reader.id, payload.post_id],
      { cursor, limit, scope },
    );
    const ids = page.items.map(({ id }) => id);
    const items = commentRecords({ db }, reader, ids);
    const comments_count = countComments({ db }, payload.post_id);
    return { success: true, ...page, items, comments_count };
  },
});
