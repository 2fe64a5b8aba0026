/*
 * Tells whether the acting context has reposted a post, and sets or undoes that repost. A repost
 * is itself a row in `post` that points to its original, and a repost of a repost is led back to
 * the first one. The handler compares the wanted state with the stored one, writes only where they
 * differ, and then reads the state again for the reply.
 */
import { either, exact, flag, oneOf, uuid } from '#core/data/exact.ts';
import { repostState } from '#features/posts/adapter/replies.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { newId, type Tools } from '../../core/tools.ts';
import { announceOnCompanyPage } from '../../domain/companies/announce.ts';
import { actingMembers, type Context } from '../../domain/contexts.ts';
import { readablePost } from '../../domain/posts/access.ts';
import { announceActivity, tellOfPost } from '../../domain/posts/notices.ts';
import { countReposts } from '../../domain/posts/records.ts';
import { blankPost } from '../../domain/posts/writing.ts';

const target = { ...actingMembers, post_id: uuid };
const question = exact({ ...target, action: oneOf('get') });
const change = exact({ ...target, action: oneOf('set'), reposted: flag });
const command = either(question, change);

type Call = Tools & { context: Context };

/** The context's repost of a post, or of the one that this post shows. */
const findRepost = ({ db, context }: Call, postId: string) =>
  db.get<{ id: string; original_id: string }>(
    `SELECT id, original_id FROM post WHERE author_id = ? AND status <> 'rejected'
       AND original_id = (SELECT ifnull(original_id, id) FROM post WHERE id = ?)`,
    context.id,
    postId,
  );

/**
 * A rejected repost is not found by `findRepost`, so the handler gets here while the old row is
 * still stored. It is removed first, which leaves one repost for each context and original.
 */
function addRepost(call: Call, originalId: string): void {
  const { db, context, now } = call;
  // Only one that moderators have refused can be there.
  db.run('DELETE FROM post WHERE original_id = ? AND author_id = ?', originalId, context.id);
  db.insert('post', {
    ...blankPost,
    id: newId(),
    author_type: context.type,
    author_id: context.id,
    // Reaches whoever may read the original.
    privacy: 'public',
    original_id: originalId,
    created_at: now,
    updated_at: now,
  });
  // The original is read for its author, who is the one to be told.
  const { author_type: type, author_id: id } = readablePost(db, context, originalId);
  const news = { to: { type, id }, by: context, postId: originalId, once: true } as const;
  tellOfPost(call, 'post_repost', news);
}

export default defineProcedure({
  name: 'manage_post_repost',
  actor: 'context',
  accepts: command,
  anyRole: ({ action }) => action === 'get',
  check: repostState,
  handler(call) {
    const { db, context, payload } = call;
    const { post_id } = payload;
    // Either id will do. If post R shows P, asking about R or about P finds the same repost, and
    // `originalId` becomes P in both cases.
    const before = findRepost(call, post_id);
    // One's own repost can be taken back even when its original is out of reach by now.
    const originalId =
      before?.original_id ?? readablePost(db, context, post_id).original_id ?? post_id;
    // A `get`, or a `set` to the state that already holds, skips the writing, so repeating a
    // command neither adds a second repost nor announces anything.
    if (payload.action === 'set' && payload.reposted !== Boolean(before)) {
      announceOnCompanyPage(call, context, 'posts');
      if (before) {
        db.run('DELETE FROM post WHERE id = ?', before.id);
        // Both posts are named because the repost disappears and the original's count goes down.
        announceActivity(call, originalId, { post_ids: [before.id, originalId] });
      } else {
        addRepost(call, originalId);
        announceActivity(call, originalId, { has_new: true });
      }
    }
    // This asks by `originalId` and not by `post_id`, which may be the very repost that was just
    // deleted and would then lead to no original.
    const after = findRepost(call, originalId);
    const repost = after ? { id: after.id } : null;
    // '?2' is the place of `originalId` in the parameters, so the order of the two values below
    // must stay.
    const { reposts_count } = db.get<{ reposts_count: number }>(
      `SELECT ${countReposts('?2')} AS reposts_count`,
      context.id,
      originalId,
    )!;
    return { success: true as const, post_id, reposted: repost !== null, reposts_count, repost };
  },
});
