/*
 * Gives a single post as the reader sees it, with recent activity added on request. It uses the
 * same record builders as the feed, with a list of one id.
 */
import { exact, oneOf, optional, uuid } from '#core/data/exact.ts';
import { postDetail } from '#features/posts/adapter/post.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { viewingMembers } from '../../domain/contexts.ts';
import { readablePost } from '../../domain/posts/access.ts';
import { withActivity } from '../../domain/posts/activity.ts';
import { postRecords } from '../../domain/posts/records.ts';

const asked = exact({
  post_id: uuid,
  ...viewingMembers,
  activity_preview: optional(oneOf(true)),
});

export default defineProcedure({
  name: 'get_post_detail',
  actor: 'reader',
  accepts: asked,
  check: postDetail,
  handler(call) {
    const { db, reader, payload } = call;
    const { post_id, activity_preview } = payload;
    // Must come before the records are built: the assertions below rely on an unreadable or
    // unknown post having been refused here.
    readablePost(db, reader, post_id);
    const records = postRecords(call, reader, [post_id]);
    const [post] = activity_preview ? withActivity(call, reader, records) : records;
    return { success: true as const, can_edit: post!.can_edit, post: post! };
  },
});
