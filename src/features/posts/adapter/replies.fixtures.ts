/*
 * Holds ready-made backend replies for the tests of the post adapter, all built from a few shared
 * pieces. One author and one post run through them: the post is an item of the feed page and the
 * body of the detail, and its id and poll are repeated in the replies about hiding, reposting and
 * voting. Change a shared piece and every reply that uses it changes too, so members that must
 * agree, such as the two poll options and their counts, have to be edited together. The keys of
 * `sampleReplies` are the export names of the rules in `replies.records.ts`, since the test looks
 * up each rule by that key.
 */
import type { Checked } from '#core/data/exact.ts';
import type { ActivityItem, feedPage, post, postDetail } from './post.records.ts';

/** The `n`th id of a test. */
export const idOf = (n: number) => `00000000-0000-4000-8000-${String(n).padStart(12, '0')}`;

/**
 * Serves as author of the post and of the comment, and as the one person in the likes page. The
 * post and the comment repeat `context_id` as `author_context_id`, and the two must stay equal:
 * reading a post drops an `_author` whose id differs.
 */
const sara = {
  context_type: 'worker',
  context_id: idOf(1),
  name: 'Sara Conti',
  alias: 'sara.conti',
  avatar: null,
  avatar_asset_id: idOf(2),
  label: 'Restauratrice',
} as const;

/** A post with everything that the backend says about one. */
export const samplePost = {
  id: idOf(10),
  revision: 3,
  author_context_type: 'worker',
  author_context_id: sara.context_id,
  _author: sara,
  creator_full_name: sara.name,
  content: 'Grazie @luca.bianchi per il ponteggio!',
  mentions: [{ context_type: 'worker', context_id: idOf(3), token_alias: 'luca.bianchi' }],
  created_date: '2026-03-02T08:30:00.123456+00:00',
  updated_date: '2026-03-02T08:30:00Z',
  type: 'poll',
  privacy: 'public',
  media: [{ id: idOf(11), url: null }],
  poll: { question: 'Quando si riparte?', options: ['Lunedì', 'Martedì'] },
  poll_key: idOf(12),
  poll_votes: { '0': 2, '1': 1 },
  location: 'Torino',
  external_link: 'https://esempio.it/cantiere',
  tags: ['restauro'],
  likes_count: 4,
  comments_count: 1,
  reposts_count: 0,
  is_liked: false,
  is_saved: true,
  reposted: false,
  can_edit: false,
  is_repost: false,
  original_post_id: null,
  original_post: null,
  repost_text: null,
  saved_entry_id: null,
  hidden_entry_id: null,
} satisfies Checked<typeof post>;

/**
 * The prefix of the id has to name the same kind as `kind`. The test turns this into a like by
 * changing both along with `text`, and expects a `like:` id under the kind `comment` to be
 * refused.
 */
export const sampleActivity = {
  id: `comment:${idOf(20)}`,
  kind: 'comment',
  actor: { context_type: 'company', context_id: idOf(4), name: 'Edilnord', avatar: null },
  text: 'Ottimo!',
  created_date: '2026-03-02T09:00:00Z',
} satisfies ActivityItem;

/**
 * Says that more follows, so it also carries a cursor. The likes page in `sampleReplies` shows the
 * other end of a list, with `has_more` false and a null cursor.
 */
export const sampleFeedPage = {
  items: [samplePost],
  has_more: true,
  next_cursor: { id: samplePost.id },
  activity_snapshot: '1:1:0',
} satisfies Checked<typeof feedPage>;

/**
 * `can_edit` stands twice, here and inside the post. The test lists the outer one among the
 * members that `getDetail` cannot do without, and not the inner one.
 */
export const samplePostDetail = {
  success: true,
  can_edit: false,
  post: samplePost,
  activity_snapshot: '1:1:0',
} satisfies Checked<typeof postDetail>;

/**
 * Typed as the literal `true`, since the rules accept no other value for a finished command.
 */
const success = true as const;

/** Replies to what people do with posts, by the names of their rules. */
export const sampleReplies = {
  likesPage: { items: [sara], has_more: false, next_cursor: null, likes_count: 1, count: 1 },
  likeReply: { liked: true, likes_count: 5 },
  saveReply: { saved: true, saved_entry_id: idOf(13) },
  savedPostRemoved: { success, saved: false, post_id: samplePost.id, already_applied: false },
  hideReply: { success, hidden: true, post_id: samplePost.id },
  unhideReply: {
    success,
    hidden: false,
    hidden_entry_id: null,
    already_applied: false,
    post_id: samplePost.id,
  },
  repostState: {
    success,
    post_id: samplePost.id,
    reposted: true,
    reposts_count: 1,
    repost: { id: idOf(14) },
  },
  pollState: {
    success,
    poll_key: samplePost.poll_key,
    poll: samplePost.poll,
    counts: [2, 1],
    total: 3,
    viewer_option: 1,
  },
  commentsPage: {
    items: [
      {
        id: idOf(21),
        parent_id: null,
        client_id: idOf(22),
        author_context_type: 'worker',
        author_context_id: sara.context_id,
        _author: sara,
        content: 'Complimenti',
        mentions: [],
        created_date: '2026-03-02T09:30:00Z',
        can_delete: true,
        reactions: { counts: { '👍': 2 }, viewer_reaction: '👍' },
        image: null,
      },
    ],
    has_more: false,
    next_cursor: null,
    limited: false,
  },
  commentWritten: { success, comment: { id: idOf(21) } },
  doneReply: { success },
  reportReply: { success, already_reported: false },
  mediaSaved: { item: { id: idOf(11) } },
  mediaStatus: { file_state: 'ready', item: { id: idOf(11) } },
  mediaAddress: { signed_url: 'https://files.example/a?token=b' },
  mentionCapabilities: {
    ok: true,
    version: 'post-mentions-v1',
    post_mentions: true,
    context_type: 'worker',
    context_id: sara.context_id,
    max_mentions: 20,
    notification_policy: 'reference_only',
  },
  newsPage: {
    success,
    context_type: 'worker',
    context_id: sara.context_id,
    items: [
      {
        id: idOf(30),
        title: 'Nuovo contratto',
        source: 'La Gazzetta del Lavoro',
        summary: 'Cosa cambia.',
        category: 'normativa',
        published_date: '2026-03-01T10:00:00Z',
        url: 'https://notizie.example/contratto',
        revision: 1,
      },
    ],
    can_publish: false,
    has_more: false,
    next_offset: 1,
  },
  newsWritten: {
    success,
    context_type: 'worker',
    context_id: sara.context_id,
    article_id: idOf(30),
    revision: 2,
  },
} as const;
