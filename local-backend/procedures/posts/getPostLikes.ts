/*
 * Lists who likes a post, newest like first, with the number of likes beside the page. Likes are
 * paged as marks, and each mark's context is then turned into an author record.
 */
import { exact, integer, optional, uuid } from '#core/data/exact.ts';
import { likesPage } from '#features/posts/adapter/replies.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { viewingMembers } from '../../domain/contexts.ts';
import { pageCursor, readPage } from '../../domain/cursors.ts';
import { identityCards } from '../../domain/identities.ts';
import { readablePost } from '../../domain/posts/access.ts';
import { countLikes, isInReach } from '../../domain/posts/marks.ts';
import { authorRecord } from '../../domain/posts/records.ts';

const asked = exact({
  post_id: uuid,
  ...viewingMembers,
  limit: optional(integer(1, 120)),
  cursor: pageCursor,
});

export default defineProcedure({
  name: 'get_post_likes',
  actor: 'reader',
  accepts: asked,
  check: likesPage,
  handler({ db, reader, payload }) {
    const { limit = 80, cursor, ...scope } = payload;
    // Refuses before any like is read, so that the list is no more open than its post.
    readablePost(db, reader, payload.post_id);
    // The reader is bound as ?1 and the post as ?2; the paging call supplies the cursor's time and
    // id and the limit.
    const page = readPage<{ id: string; context_id: string; created_at: string }>(
      db,
      `SELECT id, context_id, created_at FROM post_mark
       WHERE post_id = ?2 AND kind = 'liked' AND (created_at, id) < (?3, ?4)
         AND ${isInReach}
       ORDER BY created_at DESC, id DESC LIMIT ?5`,
      [reader.id, payload.post_id],
      { cursor, limit, scope },
    );
    // Cards are fetched together for the page and looked up by context, so the items keep the
    // order of the likes.
    const cards = identityCards(
      db,
      page.items.map(({ context_id }) => context_id),
    );
    const items = page.items.map(({ context_id }) => authorRecord(cards.get(context_id)!));
    return {
      success: true,
      ...page,
      items,
      likes_count: countLikes({ db }, reader, payload.post_id),
    };
  },
});
