/*
 * Writes and deletes comments under a post for the acting context. Creating checks the post, the
 * content, the image and the parent before it stores anything, then tells those concerned and
 * builds the reply by reading the comment back. A repeated create goes through that same reading,
 * with only the comment's id remembered. Deleting a comment that is no longer there counts as
 * already done. The procedure is exported inside `withProfileCommenting`.
 */
import {
  also,
  type Checked,
  contextType,
  count,
  either,
  exact,
  flag,
  list,
  oneOf,
  optional,
  text,
  uuid,
} from '#core/data/exact.ts';
import { characterCount } from '#core/data/guards.ts';
import { isBlank } from '#core/data/visible.ts';
import { commentWritten } from '#features/posts/adapter/replies.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { type Account, newId, type Tools } from '../../core/tools.ts';
import { actingMembers, type Context } from '../../domain/contexts.ts';
import { readablePost } from '../../domain/posts/access.ts';
import {
  commentRecords,
  countComments,
  deletableComment,
  readableComment,
} from '../../domain/posts/comments.ts';
import { keeperOf, requireImages } from '../../domain/posts/images.ts';
import { resolveCommentMentions } from '../../domain/posts/mentions.ts';
import { announceActivity, tellModerators, tellOfComment } from '../../domain/posts/notices.ts';
import { withProfileCommenting } from '../../domain/posts/visitors/commands.ts';

const target = { ...actingMembers, post_id: uuid };
const mention = exact({
  context_type: contextType,
  context_id: optional(text(1, 120)),
  alias: text(1),
});
/**
 * Text with spaces at its ends is refused, not trimmed, and 4000 characters are still accepted. An
 * empty text passes here because a comment may consist of an image alone.
 */
const content = also(text(), (value) => value === value.trim() && characterCount(value) <= 4000);
const create = exact({
  ...target,
  action: oneOf('create'),
  client_id: uuid,
  content,
  parent_id: optional(uuid),
  mentions: optional(list(mention, 20)),
  image_asset_id: optional(uuid),
});
const remove = exact({ ...target, action: oneOf('delete'), comment_id: uuid });
const command = either(create, remove);

const removed = exact({
  success: oneOf(true),
  post_id: uuid,
  comment_id: uuid,
  comments_count: count,
  already_applied: flag,
});
const reply = either(commentWritten, removed);

type Call = Tools & { account: Account; context: Context };

function createComment(call: Call, comment: Checked<typeof create>): string {
  const { db, context, media, now } = call;
  const { post_id, parent_id, image_asset_id: image } = comment;
  const post = readablePost(db, context, post_id);
  // Only here are text and image seen together, so this is where a comment with neither is
  // refused.
  if (isBlank(comment.content) && !image) refuse(400, 'comment_empty');
  if (image) requireImages(call, [image]);
  const parent = parent_id ? readableComment(call, context, parent_id) : undefined;
  // Without this a reply could hang under one post while its parent stands under another. The
  // refusal is a 404, as if the parent did not exist.
  if (parent && parent.post_id !== post_id) refuse(404, 'comment_not_found');

  const id = newId();
  const mentions = resolveCommentMentions(db, context, comment);
  db.insert('post_comment', {
    id,
    post_id,
    parent_id,
    client_id: comment.client_id,
    author_type: context.type,
    author_id: context.id,
    content: comment.content,
    mentions,
    image_id: image,
    created_at: now,
  });
  // The keeper is made from the new comment's id and its author's context, which ties the image to
  // this comment.
  if (image) media.keep(keeperOf('post_comment', id, context.id), [image]);
  tellOfComment(call, { by: context, post, parent, mentions });
  return id;
}

/**
 * Serves the first answer and the repeated one alike. The comment must be readable at that moment,
 * so repeating a create after the comment was deleted is refused and does not bring the text back.
 */
function writtenReply(call: Call, comment_id: string) {
  const { post_id } = readableComment(call, call.context, comment_id);
  const [comment] = commentRecords(call, call.context, [comment_id]);
  const comments_count = countComments(call, call.context, post_id);
  return { success: true as const, post_id, comment_id, comment: comment!, comments_count };
}

const commenting = defineProcedure({
  name: 'manage_post_comment',
  actor: 'context',
  accepts: command,
  // A delete needs no key, since a second one finds no comment and changes nothing.
  idempotency: (sent) => (sent.action === 'create' ? sent.client_id : null),
  check: reply,
  handler(call) {
    const { db, context, payload } = call;
    const { post_id } = payload;
    if (payload.action === 'create') {
      const comment_id = createComment(call, payload);
      announceActivity(call, post_id);
      return writtenReply(call, comment_id);
    }
    const { comment_id } = payload;
    const comment = deletableComment(call, context, comment_id);
    // The comment must belong to the post that the command names, because the announcement and the
    // count below go by that `post_id`.
    if (comment && comment.post_id !== post_id) refuse(404, 'comment_not_found');
    if (comment) {
      // The moderators are told before the row goes, while the comment can still be looked up by
      // its id.
      tellModerators(call, comment_id);
      db.run('DELETE FROM post_comment WHERE id = ?', comment_id);
      announceActivity(call, post_id);
    } else {
      // The reply counts the post's comments, which not everybody may know.
      readablePost(db, context, post_id);
    }
    // Counted after the delete and for this context, so two people may get different numbers for
    // the same post when one of them cannot see some comments.
    const comments_count = countComments(call, context, post_id);
    const already_applied = !comment;
    return { success: true as const, post_id, comment_id, comments_count, already_applied };
  },
  remember: ({ comment_id }) => ({ comment_id: comment_id! }),
  again: (call) => writtenReply(call, call.first.comment_id),
});

export default withProfileCommenting(commenting);
