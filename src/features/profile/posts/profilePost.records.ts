/*
 * Turns a profile visitor into the scope objects that replies must repeat, and holds the rules for
 * the posts and comments in those replies. The post scope is the base that the comment and poll
 * scopes extend, and `isScope` compares an echo with whichever of them was expected. Small rules
 * for pictures, polls and authors are composed into `profilePost` and `profileComment`, where
 * `also` adds the conditions that tie members to one another. The order and poll helpers work on
 * entries that these rules have let through.
 */
import {
  also,
  anything,
  both,
  type Checked,
  characters,
  contextIdText,
  contextType,
  count,
  distinct,
  exact,
  flag,
  having,
  integer,
  list,
  mapOf,
  nullable,
  oneOf,
  optional,
  type Rule,
  text,
  uuidString,
  whole,
  zonedTimestamp,
  wholeList,
} from '#core/data/exact.ts';
import { isPlainDataObject } from '#core/data/guards.ts';
import type { ContextType } from '#core/identity/scope.ts';
import { profilePath } from '#core/routing/paths.ts';
import { maxCommentLength } from '#features/posts/adapter/comments.records.ts';
import { post as cardPost, type PostRecord } from '#features/posts/adapter/post.records.ts';
import { commentReaction } from '#features/posts/adapter/replies.records.ts';
import { microsecondInstant } from '#features/profile/reviews/reviews.records.ts';

/* The posts of a profile and their comments as a visitor reads them. One bad entry refuses its page. */

export const postsPageSize = 20;
export const commentsPageSize = 50;

/** Who looks at whose profile. */
export interface ProfileVisitor {
  readonly accountId: string;
  readonly targetId: string;
  readonly viewerContextType: ContextType;
  readonly viewerContextId: string;
}

/**
 * The member names are compared with the echo as they stand here, so a member added to this object
 * must also be in the replies, or `isScope` refuses them.
 */
export const postScopeOf = (visitor: ProfileVisitor) => ({
  account_id: visitor.accountId,
  author_context_type: 'worker',
  author_context_id: visitor.targetId,
  viewer_context_type: visitor.viewerContextType,
  viewer_context_id: visitor.viewerContextId,
  profile_visitor: true,
});
/**
 * `view` sets this scope apart: a reply with the bare post scope, or with that of a poll, does not
 * pass for one about comments.
 */
export const commentScopeOf = (visitor: ProfileVisitor, post_id: string) => ({
  ...postScopeOf(visitor),
  post_id,
  view: 'post_comments',
});
/**
 * `post_id` is the post on the profile and `poll_post_id` the one that holds the poll. The two
 * differ for a repost.
 */
export const pollScopeOf = (visitor: ProfileVisitor, post_id: string, poll_post_id: string) => ({
  ...postScopeOf(visitor),
  post_id,
  poll_post_id,
  view: 'post_poll',
});
export type ProfileScope = ReturnType<typeof postScopeOf>;
export type CommentScope = ReturnType<typeof commentScopeOf>;

/** Every reply repeats its scope, with no member more or less. */
export function isScope(echo: unknown, expected: ProfileScope): boolean {
  // Each expected value becomes a rule that accepts only that value. The members are taken at run
  // time, so a comment or poll scope is compared with its additional members too, although the
  // parameter's type names only the post scope.
  const members = Object.entries(expected).map(([name, value]) => [name, oneOf(value)]);
  return exact(Object.fromEntries(members))(echo);
}

/**
 * Walks nested lists and objects. The outermost value has depth 0, so a value at depth 24 still
 * passes and one at 25 is refused, which also ends the walk on a cyclic object. `undefined`, `NaN`
 * and infinite numbers are refused.
 */
export function isJsonValue(value: unknown, depth = 0): boolean {
  if (depth > 24) return false;
  if (Array.isArray(value) || isPlainDataObject(value)) {
    return Object.values(value).every((member) => isJsonValue(member, depth + 1));
  }
  return value === null || Number.isFinite(value) || ['string', 'boolean'].includes(typeof value);
}

export interface Entry {
  readonly id: string;
  readonly created_date: string;
}

/**
 * Strict order by time, then by id without regard to case. At the same instant `a1` is older than
 * `b2`. An entry is not older than itself, so a repeated entry does not count as a step back in
 * time.
 */
export function isOlderEntry(one: Entry, other: Entry): boolean {
  const gap = microsecondInstant(other.created_date) - microsecondInstant(one.created_date);
  return gap > 0n || (gap === 0n && one.id.toLowerCase() < other.id.toLowerCase());
}

export const imageType = oneOf('image/jpeg', 'image/png', 'image/webp');
/**
 * The lower bound is left to the caller: a picture in a post or comment needs 12 bytes, one in an
 * upload receipt only 1. The upper bound is 10,485,760 bytes for both.
 */
export const imageMembers = (minBytes: number) => ({
  id: uuidString,
  mime_type: imageType,
  content_bytes: integer(minBytes, 10 * 1024 * 1024),
  created_date: zonedTimestamp,
  updated_date: zonedTimestamp,
});

const mediaItem = also(
  exact({
    ...imageMembers(12),
    asset_id: uuidString,
    media_type: oneOf('image'),
    order: integer(0, 7),
  }),
  ({ id, asset_id }) => id === asset_id,
);
/**
 * No two pictures may share an id or an `order`. Gaps are accepted: two pictures with the orders 0
 * and 5 pass.
 */
export const isProfilePostMediaList = distinct(
  distinct(wholeList(mediaItem, 8), ({ id }) => id),
  ({ order }) => order,
);

/**
 * Text with outer spaces is refused, not trimmed, so what passes can be compared and shown as it
 * is.
 */
const words = (max: number) => also(characters(1, max), (value) => value === value.trim());
/**
 * Two to six options. `Yes` and `yes` count as the same option, so a poll with both is refused.
 */
export const isPollDefinition = exact({
  question: words(180),
  options: distinct(wholeList(words(300), 6, 2), (option) => option.toLowerCase()),
});

/**
 * Both sides are checked first, so a post without a poll gives false instead of failing on null.
 * The options are compared in order, because votes refer to them by index.
 */
export const isSamePollDefinition = (one: unknown, other: unknown) =>
  isPollDefinition(one) &&
  isPollDefinition(other) &&
  one.question === other.question &&
  JSON.stringify(one.options) === JSON.stringify(other.options);

const interaction = exact({
  like_revision: count,
  save_revision: count,
  /** The visitor's present right to write on this post; every command carries it back. */
  grant_epoch: uuidString,
  can_write: flag,
});

export interface ProfilePost extends PostRecord {
  created_date: string;
  interaction?: Checked<typeof interaction>;
}

/**
 * A poll and its key come together or not at all, and a post of type `poll` must have both.
 */
const anyPost = also(
  having({
    id: uuidString,
    author_context_type: contextType,
    author_context_id: contextIdText,
    type: oneOf('text', 'image', 'poll', 'repost'),
    status: oneOf('approved'),
    privacy: oneOf('public', 'followers'),
    revision: integer(1),
    created_date: zonedTimestamp,
    updated_date: zonedTimestamp,
    content: text(),
    media: isProfilePostMediaList,
    poll: nullable(isPollDefinition),
    poll_key: nullable(uuidString),
  }),
  ({ type, poll, poll_key }) => (poll ? poll_key !== null : poll_key === null && type !== 'poll'),
);
/**
 * `is_liked` and `likes_count` may be anything until `interaction` is present; then they must be a
 * flag and a count, because likes are changed from there.
 */
const visitorsState = also(
  having({
    author_context_type: oneOf('worker'),
    interaction: optional(interaction),
    is_liked: optional(anything),
    likes_count: optional(anything),
    is_saved: flag,
    saved_entry_id: nullable(uuidString),
    hidden_entry_id: nullable(uuidString),
    can_edit: oneOf(false),
  }),
  (post) => !post.interaction || (flag(post.is_liked) && count(post.likes_count)),
);
/**
 * The carried post is held to `anyPost` alone, so it needs no visitor's state of its own. It may
 * not be a repost itself, which keeps the nesting at one level.
 */
const carriesOriginal = also(
  having({ original_post_id: uuidString, original_post: anyPost }),
  ({ original_post_id, original_post: { id, type } }) =>
    id === original_post_id && type !== 'repost',
);

/**
 * The cast claims the whole of `ProfilePost`: the compiler will not notice when a member is added
 * to that interface without a rule here.
 */
export const profilePost = both(
  whole(both(anyPost, visitorsState)),
  also(cardPost, (post) => isJsonValue(post) && (post.type !== 'repost' || carriesOriginal(post))),
) as Rule<unknown> as Rule<ProfilePost>;

/** A repost shows the poll of the post that it carries. */
export const pollHolderOf = (post: ProfilePost) => post.original_post ?? post;

/**
 * `URL.parse` gives null for a malformed address where the constructor would throw.
 */
const avatarAddress = also(text(), (address) => {
  const url = URL.parse(address);
  return url !== null && /^https?:$/.test(url.protocol) && !url.username && !url.password;
});
const commentAuthor = also(
  exact({
    context_type: contextType,
    context_id: contextIdText,
    type: contextType,
    name: characters(1, 4000),
    label: characters(1, 4000),
    alias: nullable(characters(0, 120)),
    avatar: nullable(avatarAddress),
    avatar_asset_id: nullable(uuidString),
    profile_path: text(),
  }),
  (author) => author.type === author.context_type && author.profile_path === profilePath(author),
);

/**
 * `client_id` is null in what is read. A reaction is counted from 1, so one that nobody gave must
 * be absent, not 0. The author is named twice, and both must agree.
 */
export const profileComment = also(
  whole(
    exact({
      id: uuidString,
      post_id: uuidString,
      content: characters(0, maxCommentLength),
      parent_id: nullable(uuidString),
      client_id: oneOf(null),
      created_date: zonedTimestamp,
      author_context_type: contextType,
      author_context_id: contextIdText,
      _author: commentAuthor,
      mentions: list(anything as Rule<never>, 0),
      image_url: oneOf(null),
      image: nullable(exact(imageMembers(12))),
      reactions: exact({
        counts: also(mapOf(integer(1)), (all) =>
          Object.keys(all).every((key) => commentReaction(key)),
        ),
        viewer_reaction: nullable(commentReaction),
      }),
      can_delete: flag,
    }),
  ),
  ({ id, parent_id, _author, author_context_type, author_context_id }) =>
    parent_id !== id &&
    _author.context_type === author_context_type &&
    _author.context_id === author_context_id,
);
export type ProfileComment = Checked<typeof profileComment>;
