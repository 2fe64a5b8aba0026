import { beforeEach, expect, it, vi } from 'vitest';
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

const activity = { version: 1, items: [sampleActivity] };
const ruleNamed = new Map<string, unknown>(Object.entries(replies));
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
  vi.spyOn(console, 'warn').mockReturnValue();
});

/** What screens only hand on. */
const opaque = /(?:^|\.)(?:tags|next_cursor)(?:$|\.)/;

it.each(rules)('%s: a value of another type counts as missing', (_name, rule, sample) => {
  expect(rule(sample)).toBe(true);
  expect(readReply(rule, sample)).toBe(sample);
  const mutations = [...mutationsOf(sample)].filter(({ path }) => !opaque.test(path));
  const without = new Map(
    mutations.filter(({ kind }) => kind === 'less').map(({ path, value }) => [path, value]),
  );
  const wrong = mutations.filter(({ kind, path }) => kind === 'type' && without.has(path));
  const read = (values: unknown[]) => values.map((value) => readReply(rule, value));
  expect(wrong.filter(({ value }) => rule(value))).toEqual([]);
  expect(read(wrong.map(({ value }) => value))).toEqual(
    read(wrong.map(({ path }) => without.get(path))),
  );
});

it.each<[string, Rule<unknown>, unknown, string]>([
  [
    'post',
    post,
    { ...samplePost, _author: null, media: [], mentions: [], poll: null },
    'id author_context_type author_context_id',
  ],
  ['page', feedPage, { ...sampleFeedPage, items: [] }, 'items has_more'],
  [
    'reposting',
    replies.repostState,
    sampleReplies.repostState,
    'success post_id reposted reposts_count repost repost.id',
  ],
  ['like', replies.likeReply, sampleReplies.likeReply, 'liked'],
])('%s: says what cannot be missing', (_name, rule, sample, members) => {
  const less = [...mutationsOf(sample)].filter(({ kind }) => kind === 'less');
  expect(less.filter(({ value }) => !readReply(rule, value)).map(({ path }) => path)).toEqual(
    members.split(' '),
  );
});

it('reads a page whatever is wrong with its rows', () => {
  const command = {} as never;
  const pages = [
    demandedOf(postCalls.getFeed, command, sampleFeedPage),
    demandedOf(postCalls.getLikes, command, sampleReplies.likesPage),
    demandedOf(postCalls.getComments, command, sampleReplies.commentsPage),
  ];
  expect(pages).toEqual(pages.map(() => ['items', 'has_more']));
});

const { pollState, repostState, likesPage, hideReply } = sampleReplies;
const like = { ...sampleActivity, id: `like:${idOf(20)}`, kind: 'like', text: null };
const shown = (...items: unknown[]) => ({ version: 1, items });

it.each<[string, Rule<unknown>, unknown]>([
  ['votes that do not add up', replies.pollState, { ...pollState, total: 4 }],
  ['a vote for no option', replies.pollState, { ...pollState, viewer_option: 2 }],
  ['counts of other options', replies.pollState, { ...pollState, counts: [1, 1, 1] }],
  ['a repost that is none', replies.repostState, { ...repostState, repost: null }],
  ['a post both hidden and shown', replies.hideReply, { ...hideReply, hidden: true }],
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
  expect(readReply(rule, reply)).toBeUndefined();
});

it.each([
  ['https://notizie.example/a', true],
  ['http://notizie.example/a', false],
  ['https://sara@notizie.example/a', false],
  ['https://localhost/a', false],
  ['javascript:alert(1)', false],
])('news may lead to %s: %s', (link, allowed) => {
  expect(replies.isNewsSourceLink(link)).toBe(allowed);
});
