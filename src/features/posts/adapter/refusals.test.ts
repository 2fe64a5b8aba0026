/*
 * Lists commands that the post services must refuse, with the error expected for each. The first
 * table calls many operations and also checks that nothing was sent; the second covers moderation
 * decisions, which take their id and status as separate arguments. Most rows start from a shared
 * base command and add or change little, so the code points at that one difference. Where a
 * command breaks two rules, the row also fixes which refusal comes first.
 */
import { describe, expect, it } from 'vitest';
import type { PostAdapter } from './post.adapter.ts';
import { as, asViewer, me, openPosts as open } from './post.fixtures.ts';
import { idOf } from './replies.fixtures.ts';

/**
 * Taking the names from the adapter makes a misspelt or removed operation a type error.
 */
type Name = keyof PostAdapter;

/**
 * `map` returns an array of unknown length; the cast to a tuple gives each name the plain type
 * `string`.
 */
const [post, other, comment, image, request, poll] = [1, 2, 3, 4, 5, 6].map(idOf) as [
  string,
  string,
  string,
  string,
  string,
  string,
];

/**
 * A base for edits with revision 1. Revision 0 is refused for `deletePost`, unlike in the profile
 * commands, where 0 is valid.
 */
const change = { ...me, post_id: post, expected_revision: 1 };
/**
 * The request id is part of the base because `create` without one already fails with
 * `INVALID_POST_ID`, which would hide the fault a row is about.
 */
const creation = { ...me, request_id: request };
/**
 * Carries text and a client id, so a row only has to replace or add the member under test.
 */
const remark = { ...me, post_id: post, client_id: request, content: 'Ciao' };
/**
 * Options are passed one by one, which keeps the poll rows short: `pollOf('Quando?', 'Oggi')` is a
 * poll with a single option.
 */
const pollOf = (question: string, ...options: string[]) => ({
  ...creation,
  poll: { question, options },
});

describe('what is refused before anything is sent', () => {
  // Each failure is written as status and code in one string, which also serves in the test's
  // title. Some rows need a second look. The context id of 120 letters has a leading space and is
  // measured untrimmed, at 121. `viewer_context_id: 'w2'` conflicts because the feed reads it and
  // `context_id` as the same viewer. The options `Oggi` and ` oggi ` count as equal despite case
  // and spaces. `getSavedPosts` does not know the `liker` prefix, so it reports unsupported
  // fields, not a missing scope.
  it.each<[Name, unknown, string]>([
    ['getFeed', null, '400 INVALID_POST_FEED'],
    ['getFeed', { ...me, post_ids: [], extra: 1 }, '501 POST_FEED_MODE_NOT_MIGRATED'],
    ['getFeed', { ...me, feed_mode: 'foryou' }, '501 POST_FEED_MODE_NOT_MIGRATED'],
    ['getFeed', { ...me, extra: 1 }, '400 UNSUPPORTED_POST_FIELDS'],
    ['getFeed', { ...me, offset: 20 }, '400 POST_FEED_CURSOR_REQUIRED'],
    ['getFeed', { ...me, activity_preview: false }, '400 INVALID_POST_ACTIVITY_PREVIEW'],
    ['getFeed', { ...me, collection: 'all' }, '400 INVALID_POST_COLLECTION'],
    [
      'getFeed',
      { ...me, collection: 'saved', feed_mode: 'following' },
      '400 INVALID_POST_COLLECTION',
    ],
    ['getFeed', { ...me, viewer_context_id: 'w2' }, '400 CONFLICTING_POST_SCOPE'],
    ['getFeed', { ...me, context_id: ` ${'w'.repeat(120)}` }, '400 INVALID_POST_CONTEXT'],
    ['getFeed', { ...me, context_id: ' ' }, '400 INVALID_POST_CONTEXT'],
    ['getFeed', {}, '400 POST_FEED_VIEWER_REQUIRED'],
    ['getFeed', { ...as('author'), feed_mode: 'following' }, '400 POST_FEED_VIEWER_REQUIRED'],
    ['getFeed', { ...me, limit: 51 }, '400 INVALID_POST_FEED_LIMIT'],
    ['getFeed', { ...me, cursor: [] }, '400 INVALID_POST_FEED_CURSOR'],
    ['getDetail', { post_id: post, id: other }, '400 CONFLICTING_POST_SCOPE'],
    ['getDetail', { id: 'post' }, '400 INVALID_POST_ID'],
    ['getDetail', { id: post, activity_preview: true }, '400 INVALID_POST_ACTIVITY_PREVIEW'],
    ['getLikes', { post_id: post, limit: 0 }, '400 INVALID_POST_LIKES_LIMIT'],
    ['getSavedPosts', { ...as('liker') }, '400 UNSUPPORTED_POST_FIELDS'],
    [
      'togglePostLike',
      { ...as('actor'), liker_context_id: 'w2', post_id: post, liked: true },
      '400 CONFLICTING_POST_SCOPE',
    ],
    ['togglePostLike', { ...me, post_id: post }, '400 POST_LIKED_STATE_REQUIRED'],
    ['toggleSavePost', { ...me, post_id: post, saved: 'true' }, '400 POST_SAVED_STATE_REQUIRED'],
    ['hidePost', { ...me, hidden_id: other }, '400 INVALID_POST_COLLECTION_REFERENCE'],
    ['unhide', { ...me, hidden_id: other, post_id: post }, '400 INVALID_POST_COLLECTION_REFERENCE'],
    ['unhide', { ...me, post_id: post, action: 'hide' }, '400 INVALID_POST_COLLECTION_ACTION'],
    [
      'removeSavedPost',
      { ...me, post_id: post, saved_entry_id: other },
      '400 POST_ACCOUNT_REQUIRED',
    ],
    ['removeSavedPost', { ...as('saver') }, '400 INVALID_SAVED_POST_FIELDS'],
    ['toggleRepost', { ...me, post_id: post }, '400 POST_REPOSTED_STATE_REQUIRED'],
    [
      'votePoll',
      { ...me, post_id: post, poll_key: poll, option_index: 6 },
      '400 INVALID_POLL_OPTION',
    ],
    [
      'toggleCommentReaction',
      { ...me, comment_id: comment },
      '400 COMMENT_REACTION_STATE_REQUIRED',
    ],
    [
      'toggleCommentReaction',
      { ...me, comment_id: comment, reaction: '❤' },
      '400 COMMENT_REACTION_STATE_REQUIRED',
    ],
    ['create', { ...creation, id: post }, '400 INVALID_POST_ACTION_FIELDS'],
    ['create', me, '400 INVALID_POST_ID'],
    ['create', { ...creation, type: 'repost' }, '501 POST_MEDIA_OR_SOCIAL_NOT_MIGRATED'],
    ['create', { ...creation, file_urls: ['x'] }, '501 POST_MEDIA_OR_SOCIAL_NOT_MIGRATED'],
    ['create', { ...creation, image_urls: [] }, '501 POST_MEDIA_OR_SOCIAL_NOT_MIGRATED'],
    ['create', { ...creation, media_ids: [image, image] }, '400 INVALID_POST_MEDIA'],
    ['create', { ...creation, external_link: 'esempio.it' }, '400 INVALID_POST_LINK'],
    ['create', { ...creation, external_link: 'javascript:alert(1)' }, '400 INVALID_POST_LINK'],
    ['create', pollOf('Quando?', 'Oggi', ' oggi '), '400 INVALID_POST_POLL'],
    ['create', pollOf('Quando?', 'Oggi'), '400 INVALID_POST_POLL'],
    ['create', pollOf('?'.repeat(181), 'Oggi', 'Domani'), '400 INVALID_POST_POLL'],
    ['updatePostWithMedia', { ...change, request_id: request }, '400 INVALID_POST_ACTION_FIELDS'],
    ['updatePostWithMedia', { ...change, mentions: [] }, '400 INVALID_POST_MENTIONS'],
    ['deletePost', { ...change, content: '' }, '400 INVALID_POST_ACTION_FIELDS'],
    ['deletePost', { ...change, expected_revision: 0 }, '400 POST_REVISION_REQUIRED'],
    ['savePostMedia', { ...creation, file: 'x' }, '400 POST_MEDIA_FILE_REQUIRED'],
    [
      'getPostMediaUrl',
      { id: image, post_id: post, moderation: true, ...asViewer },
      '400 INVALID_MODERATION_SCOPE',
    ],
    ['createPostComment', { ...remark, content: ' ' }, '400 INVALID_COMMENT_CONTENT'],
    ['createPostComment', { ...remark, content: '😀'.repeat(4001) }, '400 INVALID_COMMENT_CONTENT'],
    [
      'createPostComment',
      { ...remark, mentions: ['worker:luca:x'] },
      '400 INVALID_COMMENT_MENTIONS',
    ],
    [
      'createPostComment',
      { ...remark, image_url: 'https://a.b' },
      '501 COMMENT_LEGACY_URL_UNSUPPORTED',
    ],
    ['getComments', { post_id: post, limit: 151 }, '400 INVALID_POST_COMMENTS_LIMIT'],
    ['reportPost', { ...me, post_id: post, reason: 'noia' }, '400 INVALID_REPORT_REASON'],
    ['reportPost', { ...me, comment_id: comment }, '400 INVALID_REPORT_FIELDS'],
    [
      'reportComment',
      { ...me, commentId: comment, content_id: post },
      '400 CONFLICTING_POST_SCOPE',
    ],
    ['listPending', { queue: 'all' }, '400 INVALID_MODERATION_QUEUE'],
  ])('%s %j: %s', async (operation, command, failure) => {
    const { call, sent } = open();
    // For example, `'400 INVALID_POST_ID'` becomes the status text `400` and its code; the status
    // is turned back into a number for the comparison.
    const [status, code] = failure.split(' ');
    // The services report a refusal as a rejected promise, so the call is awaited through
    // `rejects`.
    await expect(call(operation, command)).rejects.toMatchObject({ status: Number(status), code });
    // A right code is not enough: a command that was sent and only then failed would be caught
    // here.
    expect(sent).toEqual([]);
  });

  // `expected_revision` has an upper bound too: 2_147_483_646 gets the same code as a missing one.
  // A `command_id` and a `decision_reason` belong together: the id alone lacks its reason, and the
  // reason alone fails as an invalid id. A decision about a report takes no content revision. An
  // `id` inside the decision is refused, since the post is already named by the first argument.
  it.each<[string, object, string]>([
    ['dismissed', { expected_revision: 1 }, 'INVALID_MODERATION_STATUS'],
    ['approved', {}, 'MODERATION_REVISION_REQUIRED'],
    ['approved', { expected_revision: 2_147_483_646 }, 'MODERATION_REVISION_REQUIRED'],
    [
      'reviewed',
      { target: 'report', expected_revision: 1, expected_content_revision: 1 },
      'INVALID_CONTENT_REVISION',
    ],
    ['approved', { expected_revision: 1, command_id: request }, 'MODERATION_REASON_REQUIRED'],
    ['approved', { expected_revision: 1, decision_reason: 'spam' }, 'INVALID_POST_ID'],
    ['approved', { expected_revision: 1, id: post }, 'INVALID_MODERATION_FIELDS'],
  ])('a decision "%s" %j: %s', async (status, decision, code) => {
    const { call } = open();
    // Only the code is compared here; the status and the list of sent requests are left to the
    // table above.
    await expect(call('updateModerationStatus', post, status, decision)).rejects.toMatchObject({
      code,
    });
  });
});
