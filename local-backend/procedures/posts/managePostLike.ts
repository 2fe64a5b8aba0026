/*
 * Sets or removes the acting context's like on a post that it may read, and answers with the new
 * count. The wanted state is named, not toggled, so sending the same command again changes
 * nothing. The procedure is exported inside `withProfileLikes`.
 */
import { exact, flag, uuid } from '#core/data/exact.ts';
import { likeReply } from '#features/posts/adapter/replies.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { readablePost } from '../../domain/posts/access.ts';
import { countLikes, setMark } from '../../domain/posts/marks.ts';
import { announceActivity, tellOfPost } from '../../domain/posts/notices.ts';
import { withProfileLikes } from '../../domain/posts/visitors/commands.ts';

const command = exact({
  ...actingMembers,
  post_id: uuid,
  liked: flag,
});

const like = defineProcedure({
  name: 'manage_post_like',
  actor: 'context',
  accepts: command,
  check: likeReply,
  handler(call) {
    const { db, context, payload } = call;
    const { post_id, liked } = payload;
    const post = readablePost(db, context, post_id);
    const isChanged = setMark(call, 'liked', post_id, liked);
    const to = { type: post.author_type, id: post.author_id };
    const news = { to, by: context, postId: post_id, once: true } as const;
    // Taking a like back or repeating one sends the author nothing; only a like that was really
    // added does.
    if (isChanged && liked) tellOfPost(call, 'post_like', news);
    // The activity is announced only after a real change, so `change_id` is null when the like
    // already stood as wanted.
    return {
      success: true,
      post_id,
      liked,
      likes_count: countLikes(call, context, post_id),
      change_id: isChanged ? announceActivity(call, post_id) : null,
    };
  },
});

export default withProfileLikes(like);
