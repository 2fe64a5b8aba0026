/*
 * Stores the images of posts and comments and signs addresses for them. Payloads with a `post_id`
 * ask for an image that is already in a post or comment, and go by the right to read it or to
 * moderate. The others concern images not yet placed, and need a context in which the account may
 * act. Both ways build their addresses in `addressOf`, where a missing image becomes a 404.
 */
import { type Checked, either, exact, oneOf, optional, uuid } from '#core/data/exact.ts';
import { doneReply } from '#features/posts/adapter/replies.records.ts';
import { admit } from '../core/actors.ts';
import type { Asset } from '../core/media.ts';
import { defineFunction } from '../core/procedure.ts';
import { refuse } from '../core/refusal.ts';
import type { Account, Tools } from '../core/tools.ts';
import {
  actingContext,
  actingMembers,
  mayAct,
  readerOf,
  viewingMembers,
} from '../domain/contexts.ts';
import { readablePost } from '../domain/posts/access.ts';
import { readableComment } from '../domain/posts/comments.ts';
import { findSentImage, imagePurpose, imageTypes, maxImageBytes } from '../domain/posts/images.ts';
import { withProfileMedia } from '../domain/posts/visitors/media.ts';

/**
 * `moderation` is either true or left out; false is not accepted.
 */
const onlooker = {
  id: uuid,
  post_id: uuid,
  ...viewingMembers,
  moderation: optional(oneOf(true)),
};
const upload = exact({ ...actingMembers, action: oneOf('save', 'get_status'), request_id: uuid });
const draft = exact({ ...actingMembers, action: oneOf('get_url', 'delete'), id: uuid });
const ofPost = exact({ ...onlooker, action: oneOf('get_post_url') });
const ofComment = exact({ ...onlooker, action: oneOf('get_comment_url'), comment_id: uuid });
const drafts = either(upload, draft);
const command = either(drafts, either(ofPost, ofComment));

type Call = Tools & { account: Account };

/** Pages ask anew before this has passed, so a copied address is soon worth nothing. */
const addressSeconds = 300;

/**
 * An asset offers a single time here, so it serves as both dates.
 */
const itemOf = ({ id, mime_type, size, created_at }: Asset) => ({
  id,
  mime_type,
  content_bytes: size,
  created_date: created_at,
  updated_date: created_at,
});

/**
 * Accepts a missing asset, so that callers can pass on the result of a lookup without checking it
 * first.
 */
const addressOf = ({ media }: Tools, asset: Asset | null | undefined) => ({
  success: true as const,
  ...media.address(asset ?? refuse(404, 'image_not_found'), addressSeconds),
});

function storeImage({ account, files, media }: Call, requestId: string): Asset {
  return media.store({
    accountId: account.id,
    purpose: imagePurpose,
    requestId,
    bytes: (files.file ?? refuse(400, 'file_required')).bytes,
    types: imageTypes,
    maxBytes: maxImageBytes,
  });
}

/** Images that are sent before the post or comment that they belong to. */
function manageDraft(call: Call, sent: Checked<typeof drafts>) {
  const { db, account } = call;
  const context = actingContext(db, account.id, sent.context_type, sent.context_id);
  if (!mayAct(context)) refuse(403, 'not_allowed');
  const success = true as const;
  if ('request_id' in sent) {
    const { action, request_id } = sent;
    // `save` stores the file and `get_status` only looks for it, after which both give the same
    // reply. An unknown request id therefore ends in a 404 for `get_status`.
    const asset =
      action === 'save'
        ? storeImage(call, request_id)
        : findSentImage(call, 'request_id', request_id);
    const item = itemOf(asset ?? refuse(404, 'image_not_found'));
    return { success, request_id, file_state: 'ready', item };
  }
  const asset = findSentImage(call, 'id', sent.id);
  if (sent.action === 'get_url') return addressOf(call, asset);
  // Deleting an image that is not found still succeeds, so the client can repeat the command.
  if (asset) call.media.discard(asset.id);
  return { success };
}

/**
 * `json_each` makes one row of each entry in the post's `media` list, so a post with images a and
 * b gives one match when b is asked for.
 */
const inPost = 'SELECT 1 FROM post, json_each(media) WHERE post.id = ? AND value = ?';
/** Moderators examine a shared post as part of the post that shares it. */
const inShared = `SELECT 1 FROM post AS shown JOIN post ON post.id = shown.original_id,
  json_each(post.media) WHERE shown.id = ? AND value = ?`;
/**
 * Post, image and comment must all match in one row. The right to read a comment thus covers no
 * image but its own.
 */
const inComment = 'SELECT 1 FROM post_comment WHERE post_id = ? AND image_id = ? AND id = ?';

/** An image shows itself to whoever may read the post, and to moderators. */
function showImage(call: Call, sent: Checked<typeof ofPost> | Checked<typeof ofComment>) {
  const { db, account, media } = call;
  const { id, post_id, moderation } = sent;
  // The flag is only the caller's wish: `admit` holds it against the account. It also replaces the
  // reader's checks, so moderators are not bound by what they could read themselves.
  if (moderation) admit('admin', account);
  else {
    const reader = readerOf(db, account, sent);
    if ('comment_id' in sent) readableComment(call, reader, sent.comment_id);
    else readablePost(db, reader, post_id);
  }
  // The right to read the post does not yet tie the image to it, which is what these queries do.
  // The shared post is searched only for moderators, and only when the post itself does not hold
  // the image. Another reader who asks for the original's image through the sharing post gets a
  // 404.
  const isThere =
    'comment_id' in sent
      ? db.get(inComment, post_id, id, sent.comment_id)
      : (db.get(inPost, post_id, id) ?? (moderation && db.get(inShared, post_id, id)));
  return addressOf(call, isThere && media.find(id));
}

const postMedia = defineFunction({
  name: 'post-media',
  actor: 'account',
  accepts: command,
  maxUploadBytes: maxImageBytes,
  check: doneReply,
  handler: (call) =>
    'post_id' in call.payload ? showImage(call, call.payload) : manageDraft(call, call.payload),
});

/**
 * The wrapped function is what gets served, so changes to the handler above must be seen together
 * with the wrapper.
 */
export default withProfileMedia(postMedia);
