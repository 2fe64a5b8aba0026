import { exact, flag, oneOf, optional, uuid } from '#core/data/exact.ts';
import { repostState } from '#features/posts/adapter/replies.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { newId } from '../../core/tools.ts';
import { actingMembers, mayAct } from '../../domain/contexts.ts';
import { readablePost } from '../../domain/posts/access.ts';
import { announce, tellOfPost } from '../../domain/posts/notices.ts';
import { blankPost } from '../../domain/posts/writing.ts';

const command = exact({
  ...actingMembers,
  action: oneOf('get', 'set'),
  post_id: uuid,
  reposted: optional(flag),
});

export default defineProcedure({
  name: 'manage_post_repost',
  actor: 'context',
  accepts: command,
  check: repostState,
  handler(call) {
    const { db, context, payload, now } = call;
    const { action, post_id, reposted } = payload;
    const post = readablePost(db, context, post_id);
    const originalId = post.original_id ?? post_id;
    const findRepost = () =>
      db.get<{ id: string }>(
        'SELECT id FROM post WHERE original_id = ? AND author_id = ?',
        originalId,
        context.id,
      );
    const before = findRepost();
    if (action === 'set' && !mayAct(context)) refuse(403, 'not_allowed');
    if (action === 'set' && reposted !== Boolean(before)) {
      announce(call);
      if (before) db.run('DELETE FROM post WHERE id = ?', before.id);
      else {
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
        const { author_type: type, author_id: id } = readablePost(db, context, originalId);
        tellOfPost(call, 'post_repost', { to: { type, id }, by: context, postId: originalId });
      }
    }
    const repost = findRepost() ?? null;
    const { reposts_count } = db.get<{ reposts_count: number }>(
      'SELECT count(*) AS reposts_count FROM post WHERE original_id = ?',
      originalId,
    )!;
    return { success: true as const, post_id, reposted: repost !== null, reposts_count, repost };
  },
});
