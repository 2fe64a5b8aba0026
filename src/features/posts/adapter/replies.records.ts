import { isSecureAddress } from '#core/routing/address.ts';
import {
  also,
  both,
  type Checked,
  contextType,
  count,
  decimal,
  exact,
  flag,
  having,
  ifGiven,
  integer,
  mapOf,
  maybe,
  nullable,
  oneOf,
  optional,
  type Rule,
  text,
  uuidString,
  wholeList,
  dateTime,
} from '#core/data/exact.ts';
import { continues, identity, media, paged, poll, signed, written } from './post.records.ts';

const done = oneOf(true);

/** To commands whose end needs no proof: only a plain no refuses it. */
export const acceptedReply = having({ success: ifGiven(done) });

/* Likes and saves. */

/** A person who does not show themselves has a label, and no context to open. */
const liker = having({ context_type: maybe(contextType), context_id: maybe(text()), ...identity });
export const likesPage = also(
  having({
    ...paged(liker),
    has_more: maybe(flag),
    likes_count: maybe(count),
    count: maybe(count),
  }),
  continues,
);
export type LikesPage = Checked<typeof likesPage>;

export const likeReply = having({ liked: flag, likes_count: maybe(count) });
export const saveReply = having({ saved: flag, saved_entry_id: maybe(uuidString) });
export const savedPostRemoved = having({
  success: done,
  saved: oneOf(false),
  post_id: uuidString,
  already_applied: flag,
});

/** To hiding a post and to showing it again. */
export const hideReply = having({
  success: ifGiven(done),
  hidden: ifGiven(flag),
  post_id: maybe(uuidString),
});
/** To showing one again that is named by its place in the list of hidden posts. */
export const unhideReply = having({
  success: done,
  hidden: oneOf(false),
  hidden_entry_id: oneOf(null),
  already_applied: flag,
  post_id: nullable(uuidString),
});

/* Reposts and polls: the same reply to reading the state and to changing it. */

export const repostState = also(
  having({
    success: done,
    post_id: uuidString,
    reposted: flag,
    reposts_count: nullable(count),
    repost: nullable(having({ id: text(1) })),
  }),
  ({ reposted, repost }) => reposted === (repost !== null),
);
export type RepostState = Checked<typeof repostState>;

export const pollState = also(
  having({
    success: done,
    poll_key: text(1),
    poll,
    counts: wholeList(count),
    total: count,
    viewer_option: nullable(count),
    /** Said only to the visitors of a profile. */
    can_vote: maybe(flag),
  }),
  ({ poll: { options }, counts, total, viewer_option }) =>
    counts.length === options.length &&
    counts.reduce((sum, votes) => sum + votes, 0) === total &&
    (viewer_option ?? 0) < options.length,
);
export type PollState = Checked<typeof pollState>;

/* Comments. */

export const commentReactions = ['👍', '❤️', '😂', '😮', '😢', '🙏'] as const;
export type CommentReaction = (typeof commentReactions)[number];
export const commentReaction = oneOf(...commentReactions);

const comment = signed(
  having({
    id: text(1),
    ...written,
    parent_id: maybe(text(1)),
    client_id: maybe(text(1)),
    can_delete: maybe(flag),
    reactions: maybe(
      having({
        counts: maybe(mapOf(both(decimal, count))),
        viewer_reaction: maybe(commentReaction),
      }),
    ),
    image: maybe(media),
  }),
);
export type PostComment = Checked<typeof comment>;

/** `limited` on the first page: the backend holds back older comments. */
export const commentsPage = also(
  having({ ...paged(comment), limited: maybe(flag), comments_count: maybe(count) }),
  continues,
);
export type CommentsPage = Checked<typeof commentsPage>;

export const commentWritten = also(
  having({
    success: done,
    comment: maybe(having({ id: text(1) })),
    comment_id: maybe(text(1)),
  }),
  ({ comment, comment_id }) => Boolean(comment ?? comment_id),
);

/* The rest. */

/** To whatever needs no more than a yes. */
export const doneReply = having({ success: done });
export const reportReply = having({ success: done, already_reported: flag });
export const commentReportReply = having({ success: done, already_reported: maybe(flag) });

export const mediaSaved = having({ item: having({ id: uuidString }) });
export const mediaStatus = having({
  file_state: maybe(text()),
  item: maybe(having({ id: uuidString })),
});
export const mediaAddress = having({ signed_url: isSecureAddress as Rule<string> });

export const mentionCapabilities = exact({
  ok: done,
  version: oneOf('post-mentions-v1'),
  post_mentions: done,
  context_type: contextType,
  context_id: text(1, 120),
  max_mentions: oneOf(20),
  notification_policy: oneOf('reference_only'),
});
export type MentionCapabilities = Checked<typeof mentionCapabilities>;

/* News. */

export const newsCategories = [
  'economia',
  'finanza',
  'startup',
  'normativa',
  'hr',
  'sindacati',
  'sicurezza',
  'welfare',
  'formazione',
  'pa',
  'logistica',
  'tecnologia',
] as const;
export type NewsCategory = (typeof newsCategories)[number];

/** News lead out of the application, so only to a named host over TLS. */
export function isNewsSourceLink(link: unknown): link is string {
  const url = typeof link === 'string' ? URL.parse(link) : null;
  return url?.protocol === 'https:' && !url.username && !url.password && url.hostname.includes('.');
}

const article = having({
  id: text(1),
  title: text(),
  source: text(),
  summary: text(),
  category: oneOf(...newsCategories),
  published_date: dateTime,
  url: isNewsSourceLink as Rule<string>,
  revision: optional(count),
});
export type NewsArticle = Checked<typeof article>;

const newsScope = { success: done, context_type: contextType, context_id: text(1) };
export const newsPage = having({
  ...newsScope,
  items: wholeList(article, 100),
  can_publish: flag,
  has_more: flag,
  next_offset: count,
});
export const newsWritten = having({ ...newsScope, article_id: text(1), revision: integer(1) });
