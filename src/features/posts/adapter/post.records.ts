import {
  agreeing,
  also,
  anything,
  both,
  type Checked,
  contextType,
  count,
  flag,
  having,
  ifGiven,
  integer,
  list,
  mapOf,
  maybe,
  nullable,
  oneOf,
  optional,
  type Rule,
  text,
  timestamp,
  uuidString,
  wholeList,
  dateTime,
} from '#core/data/exact.ts';
import { characterCount, isRecord, isUuidString } from '#core/data/guards.ts';
import type { ContextType } from '#core/identity/scope.ts';

/*
 * Here are posts and the pages that hold them; the replies to everything that people do with posts
 * are in replies.records.ts. All are open records: the backend may add members, and a screen reads
 * none that has no rule. What must agree with the command (the same post, the same context) is
 * compared by whoever sent the command.
 */

export const identity = {
  name: maybe(text()),
  alias: maybe(text()),
  avatar: maybe(text()),
  avatar_asset_id: maybe(uuidString),
  label: maybe(text()),
};
const author = having({
  context_type: maybe(contextType),
  context_id: maybe(text(1, 120)),
  ...identity,
  professional_label: maybe(text()),
});
export type PostAuthor = Checked<typeof author>;

export const media = having({ id: uuidString, url: maybe(text()) });
export type PostMedia = Checked<typeof media>;

export const poll = having({ question: text(1), options: wholeList(text(1), 6, 2) });
export type PostPollQuestion = Checked<typeof poll>;

/** One that names nobody is drawn as plain text. */
const mention = having({
  context_type: maybe(text()),
  context_id: maybe(text()),
  token_alias: maybe(text()),
});

interface Signed {
  author_context_type?: ContextType | null;
  author_context_id?: string | null;
  _author?: PostAuthor | null;
}

/** What posts and comments have in common. */
export const written = {
  author_context_type: maybe(contextType),
  author_context_id: maybe(text(1, 120)),
  /** With it the card needs no second read for name and picture: see `signed`. */
  _author: maybe(author),
  content: maybe(text()),
  mentions: maybe(list(mention)),
  created_date: maybe(timestamp),
};

/** Nothing is shown under the name of somebody else. */
export const signed = <T extends Signed>(rule: Rule<T>): Rule<T> =>
  agreeing(
    rule,
    '_author',
    ({ _author, author_context_type, author_context_id }) =>
      agree(_author?.context_type, author_context_type) &&
      agree(_author?.context_id, author_context_id),
  );
const agree = (one: unknown, other: unknown) => !one || !other || one === other;

const postMembers = {
  id: uuidString,
  ...written,
  creator_full_name: maybe(text()),
  revision: maybe(integer(1)),
  updated_date: maybe(timestamp),
  type: maybe(text()),
  privacy: maybe(text()),
  media: maybe(list(media)),
  poll: maybe(poll),
  /** Names this version of the poll; a vote carries it. */
  poll_key: maybe(text(1)),
  /** By option: a poll on screen is read again when they change. */
  poll_votes: maybe(mapOf(count)),
  location: maybe(text()),
  external_link: maybe(text()),
  tags: maybe(list(anything)),
  likes_count: maybe(count),
  comments_count: maybe(count),
  /** Null when it is not disclosed. */
  reposts_count: maybe(count),
  is_liked: maybe(flag),
  is_saved: maybe(flag),
  reposted: maybe(flag),
  can_edit: maybe(flag),
  is_repost: maybe(flag),
  original_post_id: maybe(uuidString),
  /** What the reposter says about it. */
  repost_text: maybe(text()),
  /** Only in the collections of saved and of hidden posts. */
  saved_entry_id: maybe(uuidString),
  hidden_entry_id: maybe(uuidString),
  /** Shown if `activityPreview` accepts it: a bad one must not cost the post. */
  activity: optional(anything),
  activity_snapshot: maybe(text()),
};

/** A repost carries the post that it reposts, and that one carries no further post. */
const carrying = { ...postMembers, original_post: maybe(signed(having(postMembers))) };
export const post = signed(having(carrying));
/** On a company's page, where posts may go by other ids than everywhere else. */
export const pagePost = signed(having({ ...carrying, id: text(1) }));

export interface PostRecord extends Checked<typeof post> {
  /** Marks of this device, for a post that the backend has not confirmed. */
  _optimistic?: boolean;
  _offline?: boolean;
  _failed?: boolean;
  /** Something in it could not be read: who saved it again would erase that. */
  _incomplete?: boolean;
}

/** What an editor starts from and saves again as a whole. */
export const isEditable = having({
  content: maybe(text()),
  media: maybe(wholeList(media)),
  mentions: maybe(wholeList(mention)),
  poll: maybe(poll),
  location: maybe(text()),
  external_link: maybe(text()),
});

export const paged = <T>(item: Rule<T>) => ({
  items: list(item),
  has_more: flag,
  /** Sent back as it came; never read. */
  next_cursor: optional(anything),
});
export const continues = (page: { has_more?: boolean | null; next_cursor?: unknown }) =>
  !page.has_more || isRecord(page.next_cursor);

const feed = {
  success: ifGiven(oneOf(true)),
  ...paged(post),
  next_offset: optional(anything),
  /** The state of the activity channel up to which the activity of these posts holds. */
  activity_snapshot: maybe(text()),
};
/** A feed, a profile's posts, or the liked ones. */
export const feedPage = having(feed);
/** What somebody saved or hid: a post that is missing there could not be taken out again. */
export const collectionPage = having({ ...feed, items: wholeList(post) });
export type FeedPage = Checked<typeof feedPage>;

/** The same as a list of no more than ids. */
export const idsPage = having({
  ...paged(having({ id: uuidString, saved_entry_id: maybe(uuidString) })),
  has_more: maybe(flag),
});

const done = oneOf(true);
/** A post on its own page, of which more must be known than in a list. */
const identified = having({
  id: uuidString,
  revision: integer(1),
  author_context_type: contextType,
  author_context_id: text(1, 120),
  original_post: ifGiven(
    nullable(
      having({ id: uuidString, author_context_type: contextType, author_context_id: text() }),
    ),
  ),
});
export const postDetail = also(
  having({
    success: done,
    can_edit: flag,
    post: both(identified, post),
    activity_snapshot: maybe(text()),
  }),
  ({ post: { id, original_post } }) => original_post?.id !== id,
);

/** To a post created or changed; a change also says whether it had been carried out before. */
const applied = { success: done, already_applied: maybe(flag) };
export const postWritten = having({ ...applied, post });
/** The same, with the post under another name. */
export const dataWritten = having({ ...applied, data: post });

// oxlint-disable-next-line no-control-regex
const misleading = /[\u0000-\u001f\u007f\u202a-\u202e\u2066-\u2069]/;
/** Words of others inside a sentence of ours must not break or reorder it. */
const cleanText = (max: number) =>
  also(
    text(1),
    (value) => value === value.trim() && characterCount(value) <= max && !misleading.test(value),
  );

const activityItem = also(
  having({
    id: text(),
    kind: text(0, 7, /^(?:comment|like|repost)$/i),
    actor: having({
      context_type: contextType,
      context_id: cleanText(120),
      name: cleanText(160),
      avatar: maybe(text()),
    }),
    text: nullable(cleanText(160)),
    created_date: dateTime,
  }),
  ({ id, kind, text }) =>
    id.startsWith(`${kind}:`) &&
    isUuidString(id.slice(kind.length + 1)) &&
    (kind === 'comment') === (text !== null),
);
export type ActivityItem = Checked<typeof activityItem>;

/** What happened to a post lately: the `activity` of a post. */
export const activityPreview = also(
  having({ version: oneOf(1), items: list(activityItem, 6) }),
  ({ items }) => new Set(items.map(({ id }) => id)).size === items.length,
);
export type ActivityPreview = Checked<typeof activityPreview>;
