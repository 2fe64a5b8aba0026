/*
 * Joins the operations that are sent with the types of their commands and with the rules that
 * their replies must meet. A reply is first read by its rule, in places then compared with the
 * command that asked for it, and for written posts brought into one shape. A reply that does not
 * fit ends in the error code given beside the rule, so callers do not work with half-understood
 * data. The two exported tables are bound to a sender elsewhere, and postIds serves reads that
 * need no more than ids.
 */
import { call, echoes } from '#backend/call.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import { type Checked, checkReply, either, readReply } from '#core/data/exact.ts';
import { isRecord } from '#core/data/guards.ts';
import { commands } from './commands.records.ts';
import type {
  Actor,
  Author,
  FeedCommand,
  ImageRef,
  Named,
  NewComment,
  OfPost,
  Page,
  PostPatch,
  PostRef,
  Report,
  Revised,
  Viewer,
} from './commandTypes.records.ts';
import { comments } from './comments.records.ts';
import { interactions } from './interactions.records.ts';
import { pictures } from './media.records.ts';
import { moderation } from './moderation.records.ts';
import {
  collectionPage,
  dataWritten,
  feedPage,
  idsPage,
  isEditable,
  postDetail,
  type PostRecord,
  postWritten,
} from './post.records.ts';
import { reads } from './reads.records.ts';
import * as replies from './replies.records.ts';

/** The post of a reply that is about this very post, with the right to edit it. */
export function validatePostDetailReceipt(reply: unknown, postId: string | undefined): PostRecord {
  // A reply that breaks the rule gives no detail, and one about another post is treated the same
  // way: both end in a 503. An undefined postId matches no post, so it fails too.
  const detail = readReply(postDetail, reply);
  if (!detail || detail.post.id !== postId)
    throw createBackendError(503, 'POST_DETAIL_UNAVAILABLE');
  const { post, can_edit, activity_snapshot } = detail;
  // can_edit of the reply replaces the one inside the post, and the post's own snapshot is used
  // when the reply has none. Editability is tested on the raw post, because the one already read
  // may have lost what did not fit and would look whole. If the test fails, _incomplete warns an
  // editor that saving would erase something; if it passes, spreading false adds nothing.
  return {
    ...post,
    can_edit,
    activity_snapshot: activity_snapshot ?? post.activity_snapshot,
    ...(!isEditable((reply as { post: unknown }).post) && { _incomplete: true }),
  };
}

/**
 * Both kinds of failure share one code, so the 403 is what marks a refusal. It has to be tested
 * before checkReply, which would treat the refusal as one more reply that does not fit.
 */
function readMediaAddress(data: unknown) {
  const code = 'POST_MEDIA_URL_UNAVAILABLE';
  // A plain no must also end the device's copy of the picture.
  if (isRecord(data) && data.success === false) throw createBackendError(403, code);
  return checkReply(replies.mediaAddress, data, code);
}

const badPage = 'INVALID_POST_FEED_PAGE';
/**
 * The rule depends on the command: 'saved' and 'hidden' need a whole list, while 'liked' or no
 * collection at all takes the ordinary feed page.
 */
const getFeed = call<FeedCommand>(reads.getFeed).repliesTo(
  ({ collection }) =>
    collection === 'saved' || collection === 'hidden' ? collectionPage : feedPage,
  badPage,
);
/** Of a collection, for controls that only ask whether a post is in it. */
export const postIds = call<FeedCommand>(reads.getFeed).replies(idsPage, badPage);
/**
 * The backend may answer a write with the post under post or under data; both are accepted.
 */
const written = either(postWritten, dataWritten);
/**
 * Callers can read post in either case: { success: true, data: p } becomes { success: true, data:
 * p, post: p }, and a reply that has post already is passed on as it is.
 */
const withPost = (reply: Checked<typeof written>) =>
  'post' in reply ? reply : { ...reply, post: reply.data };
/**
 * One call under two names below, so creating with and without pictures checks its reply in the
 * same way.
 */
const create = call<Author & PostPatch & { request_id: string }>(commands.create)
  .replies(written, 'INVALID_POST_RECEIPT')
  .gives(withPost);

/**
 * The where conditions catch replies that are well formed but contradict the command. For hidePost
 * without an action, hidden: false is refused; with 'unhide', hidden: true is refused; a reply
 * without hidden passes in both cases. toggleRepost must get back the same post and the same
 * reposted value, whereas getRepostState compares the post alone, since its command states no
 * wish. For comments, a first page asked for without a cursor passes, because its next cursor
 * differs from undefined. unhide picks its rule by whether the command names the hidden entry or
 * the post.
 */
export const postCalls = {
  getFeed,
  getFeedPosts: getFeed,
  getDetail: call<PostRef & Viewer & { activity_preview?: true }>(reads.getDetail).readsWith(
    (data, { post_id, id }) => validatePostDetailReceipt(data, post_id ?? id),
  ),
  getLikes: call<OfPost & Viewer & Page>(reads.getLikes).replies(
    replies.likesPage,
    'INVALID_POST_LIKES_PAGE',
  ),

  create,
  createPostWithMedia: create,
  updatePostWithMedia: call<Author & PostPatch & Revised>(commands.updatePostWithMedia)
    .replies(written, 'INVALID_POST_RECEIPT')
    .gives(withPost),
  deletePost: call<Author & Revised>(commands.deletePost).replies(
    replies.acceptedReply,
    'INVALID_POST_DELETION',
  ),

  togglePostLike: call<Actor<'liker_'> & OfPost & { liked: boolean }>(
    interactions.togglePostLike,
  ).replies(replies.likeReply, 'INVALID_POST_LIKE_RESULT'),
  toggleSavePost: call<Actor<'saver_'> & OfPost & { saved: boolean }>(
    interactions.toggleSavePost,
  ).replies(replies.saveReply, 'INVALID_POST_SAVE_RESULT'),
  removeSavedPost: call<Named<''> & OfPost & { saved_entry_id: string }>(
    interactions.removeSavedPost,
  )
    .replies(replies.savedPostRemoved, 'INVALID_POST_SAVE_RESULT')
    .where(echoes('post_id')),
  hidePost: call<Actor<'saver_'> & OfPost & { action?: 'hide' | 'unhide' }>(interactions.hidePost)
    .replies(replies.hideReply, 'INVALID_POST_HIDING')
    .where(({ hidden }, { action }) => hidden !== (action === 'unhide')),
  unhide: call<Actor<'saver_'> & (OfPost | { hidden_id: string })>(interactions.unhide)
    .repliesTo(
      (command): typeof replies.hideReply =>
        'hidden_id' in command ? replies.unhideReply : replies.hideReply,
      'INVALID_POST_HIDING',
    )
    .where(({ hidden }) => hidden !== true),
  getRepostState: call<Actor<'reposter_'> & OfPost>(interactions.getRepostState)
    .replies(replies.repostState, 'INVALID_REPOST_RECEIPT')
    .where(echoes('post_id')),
  toggleRepost: call<Actor<'reposter_'> & OfPost & { reposted: boolean }>(interactions.toggleRepost)
    .replies(replies.repostState, 'INVALID_REPOST_RECEIPT')
    .where(echoes('post_id', 'reposted')),
  getPoll: call<Actor<'voter_'> & OfPost>(interactions.getPoll).replies(
    replies.pollState,
    'POST_POLL_RESPONSE_INVALID',
  ),
  votePoll: call<Actor<'voter_'> & OfPost & { poll_key: string; option_index: number }>(
    interactions.votePoll,
  ).replies(replies.pollState, 'POST_POLL_RESPONSE_INVALID'),

  getComments: call<OfPost & Viewer & Page>(comments.getComments)
    .replies(replies.commentsPage, 'INVALID_COMMENT_PAGE')
    // A page that leads to itself would be loaded for ever.
    .where(
      (page, { cursor }) =>
        !page.has_more || JSON.stringify(page.next_cursor) !== JSON.stringify(cursor),
      'COMMENT_CURSOR_NOT_ADVANCING',
    ),
  createPostComment: call<NewComment>(comments.createPostComment).replies(
    replies.commentWritten,
    'INVALID_COMMENT_RECEIPT',
  ),
  deletePostComment: call<Author & OfPost & { comment_id: string }>(
    comments.deletePostComment,
  ).replies(replies.doneReply, 'INVALID_COMMENT_RECEIPT'),
  toggleCommentReaction: call<
    Actor & { comment_id: string; reaction: replies.CommentReaction | null }
  >(interactions.toggleCommentReaction).replies(replies.acceptedReply, 'INVALID_COMMENT_RECEIPT'),

  reportPost: call<Report<'post_id' | 'content_id'>>(moderation.reportPost).replies(
    replies.reportReply,
    'INVALID_REPORT_RECEIPT',
  ),
  reportComment: call<Report<'comment_id' | 'commentId' | 'content_id'>>(
    moderation.reportComment,
  ).replies(replies.commentReportReply, 'INVALID_REPORT_RECEIPT'),
  listPending: moderation.listPending,
};

/** What only the post workflow uses: pictures, and whether people can be mentioned. */
export const postMediaCalls = {
  savePostMedia: call<Named<''> & { request_id: string; file: Blob }>(
    pictures.savePostMedia,
  ).replies(replies.mediaSaved, 'INVALID_POST_MEDIA_RECEIPT'),
  getPostMediaStatus: call<Named<''> & { request_id: string }>(pictures.getPostMediaStatus).replies(
    replies.mediaStatus,
    'INVALID_POST_MEDIA_RECEIPT',
  ),
  getPostMediaDraftUrl: call<Named<''> & { id: string }>(pictures.getPostMediaDraftUrl).replies(
    replies.acceptedReply,
    'INVALID_POST_MEDIA_RECEIPT',
  ),
  deletePostMedia: call<Named<''> & { id: string }>(pictures.deletePostMedia).readsWith(() => {}),
  getPostMediaUrl: call<ImageRef>(pictures.getPostMediaUrl).readsWith(readMediaAddress),
  getPostCommentMediaUrl: call<ImageRef & { comment_id: string }>(
    pictures.getPostCommentMediaUrl,
  ).readsWith(readMediaAddress),
  getPostMentionCapabilities: reads.getPostMentionCapabilities,
};
