/*
 * Handles a visitor's images on a profile: showing them, uploading and discarding them, and
 * deleting a comment along with its image. Payloads with a `grant_epoch` go to `write`, the others
 * to `showImage`. Both resolve the context themselves, since the function runs for the account,
 * and open a visit before doing anything else. The usual side does the work, except for deleting a
 * comment, which happens here.
 */
import { type Checked, either, exact, oneOf, uuid } from '#core/data/exact.ts';
import { doneReply } from '#features/posts/adapter/replies.records.ts';
import { commentScopeOf } from '#features/profile/posts/profilePost.records.ts';
import { defineFunction } from '../../../core/procedure.ts';
import { refuse } from '../../../core/refusal.ts';
import { actingContext, actingMembers, viewingMembers } from '../../contexts.ts';
import { countComments, deletableComment } from '../comments.ts';
import { announceActivity, tellModerators } from '../notices.ts';
import { type Call, openVisit, type Usual, visitMembers, visitorSide } from './visit.ts';

const onPost = { ...visitMembers, profile_post_id: uuid };
const looking = { ...onPost, ...viewingMembers, id: uuid, post_id: uuid };
const writing = { ...onPost, ...actingMembers, grant_epoch: uuid };
const reads = either(
  exact({ ...looking, action: oneOf('get_post_url') }),
  exact({ ...looking, action: oneOf('get_comment_url'), comment_id: uuid }),
);
/**
 * Each action is tied to the id it needs: an upload goes by `request_id`, a discarded image by
 * `id`, a comment by its post and its own id.
 */
const writes = either(
  exact({ ...writing, action: oneOf('save', 'get_status'), request_id: uuid }),
  either(
    exact({ ...writing, action: oneOf('delete'), id: uuid }),
    exact({ ...writing, action: oneOf('delete_comment'), post_id: uuid, comment_id: uuid }),
  ),
);
const command = either(reads, writes);
const success = true as const;

function showImage(call: Call, sent: Checked<typeof reads>, usual: Usual) {
  // The members that belong to the visit are taken off, so the usual side gets only the request it
  // knows.
  const { profile_visitor: _, profile_context_id, profile_post_id, ...asked } = sent;
  const { viewer_context_type: type, viewer_context_id: id } = asked;
  const viewer = actingContext(call.db, call.account.id, type, id);
  const post = openVisit(call, viewer, profile_context_id).post(profile_post_id);
  // With repost R of A on the profile, the image of A may be asked for through R. That holds for
  // the post's image only: comments must be those of R itself.
  const isCarried = sent.action === 'get_post_url' && sent.post_id === post.original_id;
  if (sent.post_id !== post.id && !isCarried) refuse(404, 'image_not_found');
  return usual<{ success: true }>(call, asked);
}

/**
 * The check for writing comes before the branches, so all four actions need a valid grant on the
 * profile's post.
 */
function write(call: Call, sent: Checked<typeof writes>, usual: Usual) {
  const { grant_epoch } = sent;
  const context = actingContext(call.db, call.account.id, sent.context_type, sent.context_id);
  const visit = openVisit(call, context, sent.profile_context_id);
  const { id: post_id } = visit.writablePost(sent.profile_post_id, grant_epoch);
  const receipt = { success, profile_scope: commentScopeOf(visit.visitor, post_id), grant_epoch };
  const draft = { ...visit.acting, action: sent.action };

  // This reply goes back as the usual side gives it, without the receipt of the other actions.
  if (sent.action === 'delete') return usual<{ success: true }>(call, { ...draft, id: sent.id });
  if (sent.action !== 'delete_comment') {
    const { request_id } = sent;
    const { item, file_state } = usual<Record<string, unknown>>(call, { ...draft, request_id });
    return { ...receipt, request_id, item, ...(sent.action === 'get_status' && { file_state }) };
  }

  const { comment_id } = sent;
  // A comment that is already gone isn't an error: nothing is deleted or announced, and the reply
  // says `already_deleted`, so a client can repeat the request after a lost answer.
  const comment = deletableComment(call, context, comment_id);
  if (comment) {
    // The grant was checked for this post only, so it mustn't serve to delete a comment under
    // another.
    if (comment.post_id !== post_id) refuse(404, 'comment_not_found');
    // Must come before the DELETE, as it looks for a pending report on the comment while that
    // still exists.
    tellModerators(call, comment_id);
    call.db.run('DELETE FROM post_comment WHERE id = ?', comment_id);
    announceActivity(call, post_id);
  }
  // The comments are counted after the DELETE, so the number no longer includes this one.
  return {
    ...receipt,
    function_version: 'supabase-worker-public-post-comment-delete-v1',
    action: 'delete',
    post_id,
    comment_id,
    already_applied: !comment,
    already_deleted: !comment,
    comments_count: countComments(call, context, post_id),
    media_deleted: true,
  };
}

/** Also deletes a visitor's comment, since its image goes with it. */
export const withProfileMedia = visitorSide((name, usual) =>
  defineFunction({
    name,
    actor: 'account',
    accepts: command,
    check: doneReply,
    // Only the shapes for writing have a `grant_epoch`, so its presence both picks the branch and
    // narrows the type.
    handler: (call) =>
      'grant_epoch' in call.payload
        ? write(call, call.payload, usual)
        : showImage(call, call.payload, usual),
  }),
);
