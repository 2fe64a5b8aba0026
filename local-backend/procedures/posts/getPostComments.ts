/*
 * Gives one page of a post's comments together with the count for the whole post. Access to the
 * post is settled first, then the page fixes ids and order, and the full records are built from
 * those ids.
 */
import { exact, integer, optional, uuid } from '#core/data/exact.ts';
import { commentsPage } from '#features/posts/adapter/replies.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { viewingMembers } from '../../domain/contexts.ts';
import { pageCursor } from '../../domain/cursors.ts';
import { readablePost } from '../../domain/posts/access.ts';
import { commentRecords, countComments, readCommentsPage } from '../../domain/posts/comments.ts';
import { withProfileComments } from '../../domain/posts/visitors/reads.ts';

const asked = exact({
  post_id: uuid,
  ...viewingMembers,
  limit: optional(integer(1, 150)),
  cursor: pageCursor,
});

const comments = defineProcedure({
  name: 'get_post_comments',
  actor: 'reader',
  accepts: asked,
  check: commentsPage,
  handler({ db, reader, payload }) {
    // What remains in scope is the post and the viewer, handed on with the cursor to the page
    // reader.
    const { limit = 50, cursor, ...scope } = payload;
    readablePost(db, reader, payload.post_id);
    const page = readCommentsPage({ db }, reader, payload.post_id, { cursor, limit, scope });
    const ids = page.items.map(({ id }) => id);
    const items = commentRecords({ db }, reader, ids);
    const comments_count = countComments({ db }, reader, payload.post_id);
    // The order matters: items must follow the spread, or the bare rows of the page would replace
    // the records.
    return { success: true, ...page, items, comments_count };
  },
});

export default withProfileComments(comments);
