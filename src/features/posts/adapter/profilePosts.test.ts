/*
 * Runs the profile operations through the opened post services and compares what would be sent.
 * One table gives a valid command and the exact body for it, a separate test covers the picture
 * upload because it travels as a form, and a last table holds commands that must fail before
 * sending. The shared scope is spread into each command first, so a row can add members or replace
 * a valid one.
 */
import { expect, it } from 'vitest';
import { openPosts as open } from './post.fixtures.ts';
import type { ProfilePostService } from './profilePosts.records.ts';
import { idOf } from './replies.fixtures.ts';

/**
 * Distinct ids make a swapped member visible: a comment id sent as the post id would fail the
 * comparison.
 */
const [post, comment, image, request, grant, poll] = [1, 2, 3, 4, 5, 6].map(idOf);
const scope = {
  context_type: 'worker',
  context_id: 'owner',
  viewer_context_type: 'company',
  viewer_context_id: 'c1',
  expected_account_id: idOf(9),
};
/**
 * The visitor as reads send it; `visitor` below is the same person as the one who acts.
 */
const viewer = { viewer_context_type: 'company', viewer_context_id: 'c1' };
const visit = { profile_visitor: true, profile_context_id: 'owner' };
const visitor = { context_type: 'company', context_id: 'c1', ...visit };
/**
 * These members go out under their own names and unchanged, so they are spread into both the
 * command and the expected body.
 */
const change = { post_id: post, mutation_id: request, expected_revision: 0, grant_epoch: grant };
/**
 * The content is a single space. With an image it is sent as empty text; without one the comment
 * is refused, as the last table shows.
 */
const remark = { post_id: post, client_id: request, content: ' ', parent_id: null, mentions: [] };

// The rows hold the operation, its members beyond the scope, and the body. Saving shows a
// translation: `saved: false` goes out as `action: 'unsave'`. In the last row `post_id` and
// `profile_post_id` differ, because that operation reads both from the command instead of copying
// one into the other.
it.each<[keyof ProfilePostService, object, object]>([
  [
    'getProfilePosts',
    {},
    {
      author_context_type: 'worker',
      author_context_id: 'owner',
      ...viewer,
      profile_visitor: true,
      limit: 10,
    },
  ],
  ['toggleProfilePostLike', { ...change, liked: true }, { ...visitor, ...change, liked: true }],
  [
    'toggleProfilePostSave',
    { ...change, saved: false },
    { ...visitor, ...change, action: 'unsave' },
  ],
  ['getProfilePostPoll', { post_id: post }, { ...visitor, action: 'get', post_id: post }],
  [
    'voteProfilePostPoll',
    { ...change, poll_key: poll, option_index: 0 },
    { ...visitor, ...change, action: 'vote', poll_key: poll, option_index: 0 },
  ],
  [
    'getProfilePostComments',
    { post_id: post },
    { ...viewer, ...visit, post_id: post, profile_post_id: post, limit: 50 },
  ],
  [
    'createProfilePostComment',
    { ...remark, grant_epoch: grant, image_asset_id: image },
    {
      ...visitor,
      ...remark,
      action: 'create',
      content: '',
      profile_post_id: post,
      grant_epoch: grant,
      image_asset_id: image,
    },
  ],
  [
    'deleteProfilePostComment',
    { post_id: post, comment_id: comment, grant_epoch: grant },
    {
      ...visitor,
      action: 'delete_comment',
      post_id: post,
      profile_post_id: post,
      comment_id: comment,
      grant_epoch: grant,
    },
  ],
  [
    'getProfilePostCommentImageStatus',
    { post_id: post, grant_epoch: grant, request_id: request },
    {
      ...visitor,
      action: 'get_status',
      profile_post_id: post,
      grant_epoch: grant,
      request_id: request,
    },
  ],
  [
    'discardProfilePostCommentImage',
    { post_id: post, grant_epoch: grant, id: image },
    { ...visitor, action: 'delete', profile_post_id: post, grant_epoch: grant, id: image },
  ],
  [
    'getProfilePostCommentMediaUrl',
    { post_id: post, comment_id: comment, id: image },
    {
      ...viewer,
      ...visit,
      action: 'get_comment_url',
      post_id: post,
      profile_post_id: post,
      comment_id: comment,
      id: image,
    },
  ],
  [
    'getProfilePostMediaUrl',
    { id: image, post_id: comment, profile_post_id: post },
    {
      ...viewer,
      ...visit,
      action: 'get_post_url',
      id: image,
      post_id: comment,
      profile_post_id: post,
    },
  ],
])('%s names the profile that is visited', async (operation, command, body) => {
  const { call, sent, me } = open();
  // The signed-in account is set to the one that the command expects.
  me.id = scope.expected_account_id;
  await call(operation, { ...scope, ...command });
  // The whole body is compared, so a surplus member with a value fails too. This also shows that
  // `expected_account_id` is not sent.
  expect(sent[0]?.body).toEqual(body);
});

/**
 * `bytes` sets the exact size of the file, so a test can land on the limit or one byte past it.
 */
const picture = (bytes: number, type = 'image/webp') => ({
  ...{ post_id: post, grant_epoch: grant, request_id: request },
  file: new Blob([new Uint8Array(bytes)], { type }),
});
/**
 * Repeats the limit of `checkCommentImage` instead of importing it, so a change there has to be
 * made here as well.
 */
const tenMiB = 10 * 1024 * 1024;

it('sends a picture of up to 10 MiB in a form', async () => {
  const { call, sent, me } = open();
  me.id = scope.expected_account_id;
  await call('saveProfilePostCommentImage', { ...scope, ...picture(tenMiB) });
  // The file is split off because it comes back as a File object, while the other members can be
  // compared as plain values.
  const { file, ...members } = Object.fromEntries(sent[0]!.body as FormData);
  // Form values are text, so the boolean `profile_visitor` arrives as `'true'`.
  expect(members).toEqual({
    ...visitor,
    profile_visitor: 'true',
    action: 'save',
    profile_post_id: post,
    grant_epoch: grant,
    request_id: request,
  });
  // A plain Blob has no file name; the name `image` is given when the form is made.
  expect(file).toMatchObject({ name: 'image', size: tenMiB });
});

// Most rows sit just past a rule. `'owner '` is refused, not trimmed; limit 101 is one above the
// maximum; `tenMiB + 1` fails by a single byte, and the one-byte GIF by its type alone. The
// discard row lacks `grant_epoch`, and the media row lacks `comment_id`.
it.each<[keyof ProfilePostService, object, string]>([
  ['getProfilePosts', { context_type: 'company' }, 'INVALID_PROFILE_POST_SCOPE'],
  ['getProfilePosts', { context_id: 'owner ' }, 'INVALID_PROFILE_POST_SCOPE'],
  ['getProfilePosts', { post_id: post }, 'UNSUPPORTED_POST_FIELDS'],
  ['toggleProfilePostLike', { ...change }, 'INVALID_PROFILE_POST_COMMAND'],
  [
    'toggleProfilePostLike',
    { ...change, liked: true, saved: true },
    'INVALID_PROFILE_POST_COMMAND',
  ],
  [
    'toggleProfilePostLike',
    { ...change, liked: true, expected_revision: -1 },
    'INVALID_PROFILE_POST_COMMAND',
  ],
  [
    'voteProfilePostPoll',
    { ...change, poll_key: poll, option_index: 6 },
    'INVALID_PROFILE_POLL_COMMAND',
  ],
  ['getProfilePostComments', { post_id: post, limit: 101 }, 'INVALID_POST_COMMENTS_LIMIT'],
  [
    'createProfilePostComment',
    { ...remark, grant_epoch: grant },
    'INVALID_PROFILE_COMMENT_COMMAND',
  ],
  [
    'createProfilePostComment',
    { ...remark, grant_epoch: grant, content: 'Ciao', mentions: ['worker:luca:x'] },
    'INVALID_PROFILE_COMMENT_COMMAND',
  ],
  ['saveProfilePostCommentImage', picture(tenMiB + 1), 'INVALID_COMMENT_IMAGE'],
  ['saveProfilePostCommentImage', picture(1, 'image/gif'), 'INVALID_COMMENT_IMAGE'],
  ['discardProfilePostCommentImage', { post_id: post, id: image }, 'INVALID_PROFILE_IMAGE_COMMAND'],
  [
    'getProfilePostCommentMediaUrl',
    { post_id: post, id: image },
    'INVALID_PROFILE_COMMENT_MEDIA_SCOPE',
  ],
])('%s refuses an incomplete or foreign command: %#', async (operation, command, code) => {
  const { call, sent } = open();
  await expect(call(operation, { ...scope, ...command })).rejects.toMatchObject({
    status: 400,
    code,
  });
  // The refusal has to come before the request, so nothing may have been recorded as sent.
  expect(sent).toEqual([]);
});
