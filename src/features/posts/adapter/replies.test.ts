/*
 * Checks the reply rules and the rows of `postCalls` against the shared samples, mostly through
 * tables. Each rule first meets its own sample, then damaged copies of it, to show that a member
 * of the wrong type is treated like one that is absent. Further tables fix which members a call
 * cannot do without, which replies count as a yes, and which contradictions make a whole reply
 * unreadable. The refusal cases start from a good sample and break one thing, so they prove
 * something only while that sample itself passes.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { Call } from '#backend/call.records.ts';
import { demandedOf, mutationsOf } from '#backend/mutations.fixtures.ts';
import { readReply, type Rule, whole } from '#core/data/exact.ts';
import { postCalls } from './postCalls.records.ts';
import { activityPreview, feedPage, post, postDetail } from './post.records.ts';
import {
  idOf,
  sampleActivity,
  sampleFeedPage,
  samplePost,
  samplePostDetail,
  sampleReplies,
} from './replies.fixtures.ts';
import * as replies from './replies.records.ts';

/**
 * The bare sample is a single event, while the rule reads a versioned list of them.
 */
const activity = { version: 1, items: [sampleActivity] };
/**
 * Holds every export of the module, lists and helper functions included, hence the `unknown`
 * values and the cast at the lookup below.
 */
const ruleNamed = new Map<string, unknown>(Object.entries(replies));
/**
 * A key in `sampleReplies` without an export of the same name yields an undefined rule, and its
 * test then fails on calling it. A renamed rule therefore needs its sample renamed too.
 */
const rules: [string, Rule<unknown>, unknown][] = [
  ['post', post, samplePost],
  ['feedPage', feedPage, sampleFeedPage],
  ['postDetail', postDetail, samplePostDetail],
  ['activityPreview', activityPreview, activity],
  ...Object.entries(sampleReplies).map(([name, sample]): [string, Rule<unknown>, unknown] => [
    name,
    ruleNamed.get(name) as Rule<unknown>,
    sample,
  ]),
];

beforeEach(() => {
  // Set again before each test, so warnings from the reading code stay out of the test output.
  vi.spyOn(console, 'warn').mockReturnValue();
});

/** What screens only hand on, and what refuses a reply where it is given and wrong. */
const opaque = /(?:^|\.)(?:tags|next_cursor)(?:$|\.)|^(?:success|hidden|post\.original_post)$/;

it.each(rules)('%s: a value of another type counts as missing', (_name, rule, sample) => {
  expect(rule(sample)).toBe(true);
  // `toBe` asks for the very same object: a reply with nothing to leave out is handed on without a
  // copy.
  expect(readReply(rule, sample)).toBe(sample);
  // `tags` and `next_cursor` are skipped at any depth with all that lies below them, but `success`
  // and `hidden` only at the top of a reply.
  const mutations = [...mutationsOf(sample)].filter(({ path }) => !opaque.test(path));
  // Keyed by path, so that each wrongly typed copy can be compared with the copy that lacks the
  // same member.
  const without = new Map(
    mutations.filter(({ kind }) => kind === 'less').map(({ path, value }) => [path, value]),
  );
  // A path without such a counterpart has nothing to be compared with and is passed over.
  const wrong = mutations.filter(({ kind, path }) => kind === 'type' && without.has(path));
  const read = (values: unknown[]) => values.map((value) => readReply(rule, value));
  // The bare rule must refuse each wrong value. An empty list is expected so that a failure prints
  // the ones that slipped through.
  expect(wrong.filter(({ value }) => rule(value))).toEqual([]);
  // Reading is milder than the rule. For `likeReply`, a `likes_count` of the wrong type has to
  // read just like a reply without it, while a wrong `liked` has to end like a missing `liked`.
  expect(read(wrong.map(({ value }) => value))).toEqual(
    read(wrong.map(({ path }) => without.get(path))),
  );
});

const { pollState, repostState, likesPage } = sampleReplies;
const { original_post: _none, ...ownPost } = samplePost;
/**
 * The saved items carry nothing but an id, which is why that row also demands `items.0.id`, while
 * the plain feed demands no member of an item.
 */
const saved = { ...sampleFeedPage, items: [{ id: samplePost.id }] };
const { id: post_id } = samplePost;

// Each row gives a call, its command, a good reply and the paths that must be there, separated by
// spaces. The command matters: `getFeed` demands more of its items when it asks for the saved
// collection.
it.each<[keyof typeof postCalls, object, object, string]>([
  ['getFeed', {}, sampleFeedPage, 'items has_more'],
  ['getFeed', { collection: 'saved' }, saved, 'items items.0 items.0.id has_more'],
  [
    'getDetail',
    { post_id },
    { ...samplePostDetail, post: ownPost },
    'success can_edit post post.id post.revision post.author_context_type post.author_context_id',
  ],
  ['getLikes', {}, likesPage, 'items'],
  ['create', {}, { success: true, post: samplePost }, 'success post post.id'],
  ['create', {}, { success: true, data: samplePost }, 'success data data.id'],
  ['togglePostLike', {}, sampleReplies.likeReply, 'liked'],
  ['toggleSavePost', {}, sampleReplies.saveReply, 'saved'],
  [
    'removeSavedPost',
    { post_id },
    sampleReplies.savedPostRemoved,
    'success saved post_id already_applied',
  ],
  [
    'unhide',
    { hidden_id: post_id },
    sampleReplies.unhideReply,
    'success hidden hidden_entry_id already_applied post_id',
  ],
  [
    'getRepostState',
    { post_id },
    repostState,
    'success post_id reposted reposts_count repost repost.id',
  ],
  ['getComments', {}, sampleReplies.commentsPage, 'items has_more'],
  ['createPostComment', {}, { success: true, comment_id: post_id }, 'success comment_id'],
  ['deletePostComment', {}, { success: true }, 'success'],
  ['reportPost', {}, sampleReplies.reportReply, 'success already_reported'],
])('%s %j: says what cannot be missing', (name, command, reply, members) => {
  const row = postCalls[name] as Call<object, unknown>;
  // Compares whole lists, so a member newly demanded, one no longer demanded and a changed order
  // all fail.
  expect(demandedOf(row, command, reply)).toEqual(members.split(' '));
});

// An empty object is enough for the first three calls, which a plain no still refuses.
// `reportComment` is shown with an explicit `success`.
it.each<[keyof typeof postCalls, object, boolean]>([
  ['deletePost', {}, true],
  ['hidePost', {}, true],
  ['toggleCommentReaction', {}, true],
  ['reportComment', { success: true }, true],
  ['getFeed', { success: false, items: [], has_more: false }, false],
  ['deletePost', { success: false }, false],
  ['hidePost', { hidden: false }, false],
  ['toggleCommentReaction', { success: false }, false],
])('%s: %j is a yes: %s', (name, reply, isYes) => {
  const row = postCalls[name] as Call<object, unknown>;
  // A call may refuse a reply by throwing or by returning something falsy. Both count as a no
  // here.
  const isRead = () => {
    try {
      return Boolean(row.read(reply, {}));
    } catch {
      return false;
    }
  };
  expect(isRead()).toBe(isYes);
});

it('leaves out an author of somebody else, and says what an editor would lose', () => {
  // The id no longer matches `author_context_id`, so the author is dropped and the rest of the
  // post stays.
  const strange = { ...samplePost, _author: { ...samplePost._author, context_id: 'eve' } };
  expect(readReply(post, strange)).toEqual({ ...samplePost, _author: undefined });
  const read = (changes: object) =>
    postCalls.getDetail.read(
      { ...samplePostDetail, post: { ...samplePost, ...changes } },
      { post_id },
    );
  expect(read({})._incomplete).toBeUndefined();
  // An unreadable media entry does not fail the read. It is left out and the post is marked,
  // whereas the untouched post above carries no mark.
  expect(read({ media: [{ id: 'lost' }] })).toMatchObject({ media: [], _incomplete: true });
});

/**
 * Id prefix, kind and text change together, because a like has no words. Even an empty text is
 * refused below, so null is not the same as ''.
 */
const like = { ...sampleActivity, id: `like:${idOf(20)}`, kind: 'like', text: null };
const shown = (...items: unknown[]) => ({ version: 1, items });

// The poll rows break one check each. The sample has two options and counts 2 + 1 = 3, so a total
// of 4 fails the sum and option 2 lies past the last index, 1. The counts 1, 1, 1 still add up to
// 3 and are caught only by their number.
it.each<[string, Rule<unknown>, unknown]>([
  ['votes that do not add up', replies.pollState, { ...pollState, total: 4 }],
  ['a vote for no option', replies.pollState, { ...pollState, viewer_option: 2 }],
  ['counts of other options', replies.pollState, { ...pollState, counts: [1, 1, 1] }],
  ['a repost that is none', replies.repostState, { ...repostState, repost: null }],
  ['more likes, but no way to them', replies.likesPage, { ...likesPage, has_more: true }],
  ['a written comment without its id', replies.commentWritten, { success: true, comment: null }],
  [
    'a post that reposts itself',
    postDetail,
    { ...samplePostDetail, post: { ...samplePost, original_post: samplePost } },
  ],
  [
    'a post without its revision',
    postDetail,
    { ...samplePostDetail, post: { ...samplePost, revision: null } },
  ],
  ['a like with words', whole(activityPreview), shown({ ...like, text: '' })],
  [
    'a comment called a like',
    whole(activityPreview),
    shown({ ...like, kind: 'comment', text: 'Ciao' }),
  ],
  ['the same event twice', whole(activityPreview), shown(like, like)],
  [
    'words that turn the sentence round',
    whole(activityPreview),
    shown({ ...sampleActivity, text: 'Ciao\u202e' }),
  ],
  [
    'seven events',
    whole(activityPreview),
    shown(...[1, 2, 3, 4, 5, 6, 7].map((n) => ({ ...like, id: `like:${idOf(n)}` }))),
  ],
])('refuses %s', (_name, rule, reply) => {
  // Undefined means that the whole reply is refused, not that the faulty member is left out.
  expect(readReply(rule, reply)).toBeUndefined();
});

// Apart from the first, each link fails for a reason of its own: no TLS, a user name before the
// host, a host without a dot, and a scheme other than https.
it.each([
  ['https://notizie.example/a', true],
  ['http://notizie.example/a', false],
  ['https://sara@notizie.example/a', false],
  ['https://localhost/a', false],
  ['javascript:alert(1)', false],
])('news may lead to %s: %s', (link, allowed) => {
  expect(replies.isNewsSourceLink(link)).toBe(allowed);
});
