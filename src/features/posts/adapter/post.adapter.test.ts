/*
 * Follows commands through the post adapter to the requests that leave it, and replies back to
 * what the caller gets. The first group sends its commands with a helper that tolerates a 503,
 * because the fake backend answers with an empty object that fits hardly any operation; the second
 * group feeds in a sample page and looks at the results. Requests gather in sent in the order in
 * which they were made, so the expected lists depend on the order of the calls. Each test opens
 * its own client, so none sees the requests of another.
 */
import { describe, expect, it } from 'vitest';
import { fakeClient } from '#backend/caller.fixtures.ts';
import { scriptedClient } from '#backend/hintChannels.fixtures.ts';
import { createPostAdapter, type PostAdapter } from './post.adapter.ts';
import { as, asViewer, me, openPosts as open } from './post.fixtures.ts';
import { idOf, sampleFeedPage, samplePost } from './replies.fixtures.ts';

/**
 * Ties the table to the adapter: a row with an operation that the adapter does not have fails type
 * checking.
 */
type Name = keyof PostAdapter;

/**
 * map gives back a string[] of unknown length; the cast states the six entries, so that each name
 * is a plain string.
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
 * Joined to every command of the table and absent from every expected body: the account is
 * compared before sending and is not part of the request.
 */
const account = { expected_account_id: 'me' };

describe('what is sent', () => {
  // A row holds the operation, its command, the name that is called and the body. Roles are
  // translated on the way: liker_context_type arrives as context_type, plain context_type given to
  // getFeed arrives as viewer_context_type, and the author's names pass through getFeed unchanged.
  // Some members are left out, such as an offset of 0, a null parent_id or an empty image_url,
  // whereas a null cursor or a null reaction is kept because it says something.
  it.each<[Name, object, string, object]>([
    [
      'getFeed',
      { ...me, feed_mode: 'following', limit: 20, offset: 0 },
      'get_post_feed',
      { ...asViewer, feed_mode: 'following', limit: 20 },
    ],
    [
      'getFeedPosts',
      { ...me, ...asViewer, collection: 'hidden', cursor: null },
      'get_post_feed',
      { ...asViewer, collection: 'hidden', cursor: null },
    ],
    [
      'getFeed',
      { ...as('author'), cursor: { at: 1 } },
      'get_post_feed',
      { ...as('author'), cursor: { at: 1 } },
    ],
    ['getDetail', { id: post, ...asViewer }, 'get_post_detail', { post_id: post, ...asViewer }],
    [
      'getLikes',
      { post_id: post, ...asViewer, limit: 120, cursor: null },
      'get_post_likes',
      { post_id: post, ...asViewer, limit: 120, cursor: null },
    ],
    ['getPostMentionCapabilities', { ...me, anything: 1 }, 'get_post_mention_capabilities', me],
    [
      'togglePostLike',
      { ...as('liker'), post_id: post, liked: false },
      'manage_post_like',
      { ...me, post_id: post, liked: false },
    ],
    [
      'toggleSavePost',
      { ...as('saver'), post_id: post, saved: true },
      'manage_post_collection',
      { ...me, action: 'save', post_id: post },
    ],
    [
      'toggleSavePost',
      { ...as('actor'), post_id: post, saved: false },
      'manage_post_collection',
      { ...me, action: 'unsave', post_id: post },
    ],
    [
      'hidePost',
      { ...me, post_id: post },
      'manage_post_collection',
      { ...me, action: 'hide', post_id: post },
    ],
    [
      'hidePost',
      { ...me, post_id: post, action: 'unhide' },
      'manage_post_collection',
      { ...me, action: 'unhide', post_id: post },
    ],
    [
      'unhide',
      { ...me, hidden_id: other },
      'manage_post_collection',
      { ...me, action: 'unhide', hidden_id: other },
    ],
    [
      'removeSavedPost',
      { ...me, post_id: post, saved_entry_id: other },
      'remove_saved_post',
      { ...me, post_id: post, saved_entry_id: other },
    ],
    [
      'getRepostState',
      { ...as('reposter'), post_id: post },
      'manage_post_repost',
      { ...me, action: 'get', post_id: post },
    ],
    [
      'toggleRepost',
      { ...me, post_id: post, reposted: true },
      'manage_post_repost',
      { ...me, action: 'set', post_id: post, reposted: true },
    ],
    [
      'getPoll',
      { ...as('voter'), post_id: post },
      'manage_post_poll_vote',
      { ...me, action: 'get', post_id: post },
    ],
    [
      'votePoll',
      { ...me, post_id: post, poll_key: poll, option_index: 5 },
      'manage_post_poll_vote',
      { ...me, action: 'vote', post_id: post, poll_key: poll, option_index: 5 },
    ],
    [
      'toggleCommentReaction',
      { ...me, comment_id: comment, reaction: null },
      'manage_post_comment_reaction',
      { ...me, comment_id: comment, reaction: null },
    ],
    [
      'getComments',
      { post_id: post, limit: 150 },
      'get_post_comments',
      { post_id: post, limit: 150 },
    ],
    [
      'createPostComment',
      {
        ...me,
        post_id: post,
        client_id: request,
        content: ' Ciao @Luca ',
        mentions: ['worker:luca:x'],
        parent_id: null,
      },
      'manage_post_comment',
      {
        ...me,
        post_id: post,
        action: 'create',
        client_id: request,
        content: 'Ciao @Luca',
        mentions: [{ context_type: 'worker', alias: 'luca' }],
      },
    ],
    [
      'createPostComment',
      {
        ...me,
        post_id: post,
        client_id: request,
        content: '  ',
        image_asset_id: image,
        image_url: '',
      },
      'manage_post_comment',
      {
        ...me,
        post_id: post,
        action: 'create',
        client_id: request,
        content: '',
        image_asset_id: image,
      },
    ],
    [
      'deletePostComment',
      { ...me, post_id: post, comment_id: comment },
      'manage_post_comment',
      { ...me, post_id: post, action: 'delete', comment_id: comment },
    ],
    [
      'reportPost',
      { ...as('reporter'), post_id: post, reason: 'hate', details: 'x' },
      'report_post_content',
      { ...me, content_type: 'post', content_id: post, reason: 'hate_or_abuse', details: 'x' },
    ],
    [
      'reportComment',
      { ...me, commentId: comment },
      'report_post_content',
      { ...me, content_type: 'comment', content_id: comment, reason: 'other' },
    ],
    ['listPending', {}, 'manage_post_moderation', { action: 'list_pending' }],
    [
      'listPending',
      { queue: 'reports', limit: 100 },
      'manage_post_moderation',
      { action: 'list_reports', limit: 100 },
    ],
    [
      'deletePost',
      { ...me, id: post, expected_revision: 3 },
      'manage_post',
      { ...me, action: 'delete', post_id: post, expected_revision: 3 },
    ],
    [
      'getPostMediaStatus',
      { ...me, request_id: request },
      'post-media',
      { ...me, action: 'get_status', request_id: request },
    ],
    [
      'getPostMediaDraftUrl',
      { ...me, id: image },
      'post-media',
      { ...me, action: 'get_url', id: image },
    ],
    ['deletePostMedia', { ...me, id: image }, 'post-media', { ...me, action: 'delete', id: image }],
    [
      'getPostMediaUrl',
      { id: image, post_id: post, ...asViewer },
      'post-media',
      { action: 'get_post_url', id: image, post_id: post, ...asViewer },
    ],
    [
      'getPostCommentMediaUrl',
      { id: image, post_id: post, comment_id: comment, moderation: true },
      'post-media',
      {
        action: 'get_comment_url',
        id: image,
        post_id: post,
        comment_id: comment,
        moderation: true,
      },
    ],
  ])('%s %j', async (operation, command, name, body) => {
    const { send, sent } = open();
    await send(operation, { ...command, ...account });
    // The list has one entry, so a second request would fail the row as well. toEqual passes over
    // members that are undefined, so a body may hold such a member without failing.
    expect(sent).toEqual([{ name, body, authorization: 'Bearer token' }]);
  });

  it('writes only what a command names of a post, in the form that the backend keeps', async () => {
    const { send, sent } = open();
    const written = {
      content: 'Ciao @Luca',
      privacy: 'connections',
      external_link: ' HTTPS://Esempio.it ',
      media_ids: [image],
      poll: { question: ' Quando? ', options: ['Oggi ', 'Domani'] },
      mentions: [{ context_type: 'worker', context_id: 'w2', alias: 'Luca' }],
    };
    // What changes on the way: 'connections' becomes 'followers', the link loses its spaces and
    // capitals and gains a closing slash, the poll's texts are trimmed and the alias is put in
    // lower case. Content and media_ids come from the spread and must arrive as they were written.
    const patch = {
      ...written,
      privacy: 'followers',
      external_link: 'https://esempio.it/',
      poll: { question: 'Quando?', options: ['Oggi', 'Domani'] },
      mentions: [{ context_type: 'worker', context_id: 'w2', alias: 'luca' }],
    };
    // Members that a command may still carry; they cause no refusal and must not turn up in the
    // patch.
    const older = { type: 'text', original_post_id: null, file_urls: [] };
    await send('create', { ...me, ...written, ...older, request_id: request });
    // A null poll is dropped on creating, which leaves a patch of just the empty content. The
    // update below keeps it as poll: null, since there it is a change to the post.
    await send('createPostWithMedia', { ...me, content: '', poll: null, request_id: request });
    await send('updatePostWithMedia', { ...me, post_id: post, expected_revision: 1, poll: null });
    expect(sent.map(({ body }) => body)).toEqual([
      { ...me, action: 'create', request_id: request, patch },
      { ...me, action: 'create', request_id: request, patch: { content: '' } },
      { ...me, action: 'update', post_id: post, expected_revision: 1, patch: { poll: null } },
    ]);
  });

  it('sends a picture in a form', async () => {
    const { send, sent } = open();
    const file = new Blob(['x'], { type: 'image/png' });
    await send('savePostMedia', { ...me, file, request_id: request });
    // The file is taken out first because it is compared loosely below, while the text members
    // must match exactly.
    const { file: received, ...members } = Object.fromEntries(sent[0]!.body as FormData);
    expect(members).toEqual({ ...me, action: 'save', request_id: request });
    // A form turns a Blob into a File. A Blob has no name and the standard would fill in 'blob',
    // so 'image' shows that the adapter names it.
    expect(received).toMatchObject({ name: 'image', size: 1, type: 'image/png' });
  });

  it('sends a moderator’s decision together with its id', async () => {
    const { send, sent } = open();
    // No target is named, so the decision is about a post, and 'rejected' leads to
    // set_post_status.
    const decision = { decision_reason: 'spam', command_id: request, expected_revision: 2 };
    await send('updateModerationStatus', post, 'rejected', decision);
    // A content revision is accepted here because the status is 'actioned'. Reason and command id
    // are both left out, which is allowed as long as neither comes alone. The target picks
    // review_report and is not sent itself.
    const actioned = { target: 'report', expected_revision: 1, expected_content_revision: 4 };
    await send('updateModerationStatus', other, 'actioned', actioned);
    expect(sent.map(({ body }) => body)).toEqual([
      { action: 'set_post_status', id: post, status: 'rejected', ...decision },
      {
        action: 'review_report',
        id: other,
        status: 'actioned',
        expected_revision: 1,
        expected_content_revision: 4,
      },
    ]);
  });
});

describe('reads', () => {
  it('gives the ids of what somebody saved or likes', async () => {
    // The same reply serves both reads below. The entry gets an id of its own, so that the test
    // can tell it from the id of the post.
    const items = [{ ...samplePost, saved_entry_id: other }];
    const { call, sent } = open({ ...sampleFeedPage, items });
    const saved = await call('getSavedPosts', { ...as('saver'), ...account, limit: 5 });
    const liked = await call('getLikedPosts', { ...me, ...account, offset: 0 });
    expect(sent.map(({ body }) => body)).toEqual([
      { ...asViewer, collection: 'saved', limit: 5 },
      { ...asViewer, collection: 'liked' },
    ]);
    const post_ids = [samplePost.id];
    // The id of an item is that of the saved entry, and the post's own id stands beside it as
    // post_id.
    expect(saved).toMatchObject({ items: [{ id: other, post_id: samplePost.id }], post_ids });
    const { has_more, next_cursor } = sampleFeedPage;
    // Compared with toEqual and not with toMatchObject, so a liked page that also carried its
    // items would fail.
    expect(liked).toEqual({ post_ids, has_more, next_cursor });
  });

  it('stamps the activity that a page came with', async () => {
    const { client } = scriptedClient({
      topic: 'quillorant-post-activity',
      event: 'post_activity_changed',
    });
    const feed = fakeClient(() => ({ data: sampleFeedPage })).client;
    // Feed reads go to the fake that holds a page, and other calls to the scripted client, which
    // plays the part of the activity channel.
    const rpc: typeof feed.rpc = (name, args) =>
      (name === 'get_post_feed' ? feed : client).rpc(name, args);
    // The spread keeps the rest of the scripted client, so channels still come from it and rpc
    // alone is replaced.
    const adapter = createPostAdapter({ ...client, rpc });
    const scope = { context_type: 'worker', context_id: 'w1', ...account } as const;
    // The subscription has to be ready before the feed is read. One scope serves the subscription,
    // the read and the final question, since they must all mean the same channel.
    await adapter.subscribePostActivityEvents(() => {}, scope).ready;
    // activity_preview leads the read through the activity channel; without it the adapter makes
    // the plain request and passes the channel by.
    const { activity_snapshot } = await adapter.getFeed({ ...scope, activity_preview: true });
    expect(adapter.isPostActivityReady(scope, activity_snapshot)).toBe(true);
  });

  it('ends with the account and the screen that asked', async () => {
    const { call, sent } = open();
    // The later member wins over nothing in me; it names an account other than the one signed in,
    // which is enough to end the call.
    const command = { ...me, expected_account_id: 'you' };
    await expect(call('getFeed', command)).rejects.toMatchObject({ code: 'ACCOUNT_CHANGED' });
    // Plays a screen that has gone away: the error it throws must reach the caller unchanged.
    const assertCurrent = () => {
      throw new Error('gone');
    };
    await expect(call('getFeed', me, { assertCurrent })).rejects.toThrow('gone');
    // Both calls ended before a request went out, so a late command leaves no trace at the
    // backend.
    expect(sent).toEqual([]);
  });
});
