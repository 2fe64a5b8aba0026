/*
 * Defines how posts are read: the feed, a single post, its likes and the mention capabilities.
 * Rules that span several members are separate checks, some of them on the names as they are sent.
 * The two collection commands at the end only prepare input for `getFeed`, which then applies its
 * own rules.
 */
import { check, given, type Operation, part, refused, unsent } from '#backend/operation.records.ts';
import { oneOf } from '#core/data/exact.ts';
import { actor, author, feedViewer, id, page, rpc, viewer } from './postParts.records.ts';

/**
 * Only `true` is accepted; whoever wants no preview leaves the member out, as `false` is refused.
 */
const preview = given('activity_preview', oneOf(true), 'INVALID_POST_ACTIVITY_PREVIEW');

/**
 * The refusals under `first` win over the others: `post_ids` together with an unknown member gives
 * 501, not 400. A feed needs a viewer unless it names an author and is neither a `following` feed
 * nor a collection.
 */
const getFeed = rpc(
  'get_post_feed',
  [
    // Later pages are asked for by cursor.
    unsent(given('offset', oneOf(0), 'POST_FEED_CURSOR_REQUIRED')),
    preview,
    given('collection', oneOf('saved', 'hidden', 'liked'), 'INVALID_POST_COLLECTION'),
    check(
      ({ collection, feed_mode }) => !collection || feed_mode !== 'following',
      'INVALID_POST_COLLECTION',
    ),
    author,
    feedViewer,
    check(
      (sent) =>
        'viewer_context_id' in sent ||
        ('author_context_id' in sent && sent.feed_mode !== 'following' && !sent.collection),
      'POST_FEED_VIEWER_REQUIRED',
    ),
    ...page('POST_FEED', 50),
  ],
  {
    noRecord: 'INVALID_POST_FEED',
    first: [
      refused(['following_ids', 'post_ids'], 'POST_FEED_MODE_NOT_MIGRATED', 501),
      given('feed_mode', oneOf('community', 'following'), 'POST_FEED_MODE_NOT_MIGRATED', 501),
    ],
  },
);

/**
 * `getDetail` takes the post as `post_id` or `id`, and two different values conflict. Its preview
 * also needs a viewer.
 */
export const reads = {
  getFeed,
  getDetail: rpc('get_post_detail', [
    id('post_id', 'id'),
    viewer,
    preview,
    check(
      (sent) => !sent.activity_preview || 'viewer_context_id' in sent,
      'INVALID_POST_ACTIVITY_PREVIEW',
    ),
  ]),
  getLikes: rpc('get_post_likes', [id('post_id'), viewer, ...page('POST_LIKES', 120)]),
  getPostMentionCapabilities: rpc('get_post_mention_capabilities', [actor('author_')], {
    members: 'any',
  }),
} satisfies Record<string, Operation>;

/**
 * Only the context is checked here. The page members are passed on as they came, for `getFeed` to
 * judge.
 */
const ownCollection = (role: string) =>
  rpc('get_post_feed', [
    actor(role),
    part(['limit', 'cursor', 'offset'], ({ limit, cursor, offset }) => ({ limit, cursor, offset })),
  ]);
/** They make a command for `getFeed` of one for somebody's own collection. */
export const collectionOf = { saved: ownCollection('saver_'), liked: ownCollection('liker_') };
