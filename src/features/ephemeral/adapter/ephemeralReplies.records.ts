/*
 * Describes the replies that the backend may give about stories and Reels, and turns the insights
 * into a form that can be shown. Most rules only check the shape; some add a condition between
 * members, which runs over the whole reply, such as ids that must differ or a file that must be
 * ready. Insights are the exception: their lists are let through unchecked and tidied afterwards,
 * member by member.
 */
import {
  also,
  anything,
  type Checked,
  contextType,
  count,
  dateTime,
  ephemeralId,
  exact,
  flag,
  having,
  ifGiven,
  integer,
  maybe,
  nullable,
  oneOf,
  optional,
  text,
  wholeList,
} from '#core/data/exact.ts';
import { isRecord } from '#core/data/guards.ts';
import { isSecureAddress } from '#core/routing/address.ts';
import { commentRow, contentRow } from './content.records.ts';

/**
 * Only `true` will do, so a reply with `success: false` does not pass as done.
 */
const success = oneOf(true);
export const anyReceipt = having({});
export const doneReply = having({ success });

/**
 * None of these members has to be there: a page may consist of its items alone.
 */
const paging = {
  success: optional(flag),
  next_cursor: maybe(text()),
  server_time: maybe(dateTime),
};
export const contentPage = having({ ...paging, items: wholeList(contentRow) });
export const commentPage = having({ ...paging, items: wholeList(commentRow) });
export const detailReply = having({ item: contentRow });

/**
 * The revision starts at 1, the lowest `expected_revision` that a following command may name.
 */
export const writtenRow = having({ id: ephemeralId, revision: integer(1) });
/** To a Reel archived or restored. */
export const lifecycleReply = having({ revision: maybe(integer(1)) });
export const interactionReply = having({ item: maybe(contentRow) });
export const reportReply = having({ already_reported: optional(flag) });
/**
 * The id is required, but the row and the new count may be missing, so callers must cope without
 * them.
 */
export const commentReceipt = having({
  id: ephemeralId,
  item: maybe(commentRow),
  comments_count: maybe(count),
});
export const commentRemoval = having({ comments_count: maybe(count) });

export const availabilityReply = having({
  success,
  context_type: contextType,
  context_id: text(),
  authors: wholeList(
    exact({ context_type: contextType, context_id: text(), has_visible_reels: flag }),
  ),
});

/**
 * The three asset ids must all differ. If the new thumbnail were the same as the previous one, the
 * set would hold 2 ids instead of 3 and the reply would be refused. The revision begins at 2, one
 * above the lowest that the request may expect.
 */
export const thumbnailReceipt = also(
  having({
    success,
    action: oneOf('replace_thumbnail'),
    id: ephemeralId,
    state: oneOf('published'),
    revision: integer(2),
    primary_asset_id: ephemeralId,
    thumbnail_asset_id: ephemeralId,
    previous_thumbnail_asset_id: ephemeralId,
    already_applied: flag,
  }),
  (ids) =>
    new Set([ids.primary_asset_id, ids.thumbnail_asset_id, ids.previous_thumbnail_asset_id])
      .size === 3,
);
export type ThumbnailReceipt = Checked<typeof thumbnailReceipt>;

/**
 * The lists may hold anything, so that one odd person does not cost the whole reply; `peopleOf`
 * sorts them out.
 */
export const insightsReply = having({
  views_count: maybe(count),
  likes_count: maybe(count),
  views: optional(anything),
  likes: optional(anything),
  has_more: maybe(having({ views: optional(anything), likes: optional(anything) })),
});

/**
 * An empty string is kept; only what is not a string becomes null.
 */
const textOf = (value: unknown) => (typeof value === 'string' ? value : null);

/**
 * Anything but a list counts as an empty one. Entries that are no records go before the cut, so
 * they take no place among the fifty: `[null, { id: 7 }]` gives one person, whose id is null
 * because 7 is not a string. Members not named here are dropped.
 */
const peopleOf = (people: unknown) =>
  (Array.isArray(people) ? people : [])
    .filter(isRecord)
    .slice(0, 50)
    .map((person) => ({
      id: textOf(person.id),
      display_name: textOf(person.display_name),
      avatar_url: textOf(person.avatar_url),
      context_type: textOf(person.context_type),
      context_id: textOf(person.context_id),
      avatar_asset_id: textOf(person.avatar_asset_id),
      first_viewed_at: textOf(person.first_viewed_at),
      created_date: textOf(person.created_date),
      updated_date: textOf(person.updated_date),
    }));

/** Who watched and who liked a story: the first fifty of each. */
export const toStoryInsights = (reply: Checked<typeof insightsReply>) => ({
  counts: { views: reply.views_count ?? null, likes: reply.likes_count ?? null },
  views: peopleOf(reply.views),
  likes: peopleOf(reply.likes),
  has_more: { views: reply.has_more?.views === true, likes: reply.has_more?.likes === true },
});
export type StoryInsights = ReturnType<typeof toStoryInsights>;

/**
 * The address must be a text and also pass `isSecureAddress`, and its `expires_in` may not go
 * beyond 60.
 */
export const addressReply = having({
  success,
  signed_url: also(text(), isSecureAddress),
  expires_in: integer(1, 60),
  mime_type: text(),
  duration_ms: maybe(count),
});
export type SignedMedia = Checked<typeof addressReply>;

const fileState = { file_state: ifGiven(oneOf('ready')) };
/** The reply or its item says that the file is ready. */
export const savedReply = also(
  having({
    ...fileState,
    item: having({ ...fileState, id: ephemeralId, request_id: text(), purpose: text() }),
  }),
  ({ file_state, item }) => Boolean(file_state ?? item.file_state),
);
/**
 * A file that was not found is a valid answer here and not an error. `item` may then be null, so
 * read `file_state` first.
 */
export const statusReply = having({
  success,
  file_state: oneOf('ready', 'pending_upload', 'pending_delete', 'not_found', 'deleted'),
  item: nullable(having({ id: ephemeralId, request_id: text() })),
});
export const discardReply = having({ discarded: oneOf(true) });

/** Until its files are gone too, a deletion has to be repeated. */
export const deletionReply = also(
  having({
    success,
    id: text(),
    revision: integer(1),
    media_deleted: oneOf(true),
    pending: optional(anything),
  }),
  ({ pending }) => pending !== true,
);
