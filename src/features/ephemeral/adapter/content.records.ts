/*
 * Checks the rows that the backend sends and reshapes them for the screens. A reply first passes
 * `contentRow` or `commentRow`, which demand little more than an id; `toContentRow` or
 * `toCommentRow` then fills in what the rest of the code relies on, and the record functions add
 * the names that stories, Reels and comments are shown by. Files are never addressed here: the
 * records carry null for an address, and the media ids stay in the row. The row types are derived
 * from these functions, so changing a rule changes the types with it.
 */
import {
  type Checked,
  contextType,
  count,
  dateTime,
  ephemeralId,
  flag,
  having,
  integer,
  maybe,
  oneOf,
  optional,
  text,
  wholeList,
} from '#core/data/exact.ts';
import type { LocalImageResource } from '#core/identity/screenRuntime.ts';
import { storyDefaults } from './presentation.records.ts';
import { readStoryPresentation } from './storedPresentation.records.ts';

const words = maybe(text());
const time = maybe(dateTime);

/**
 * No member is demanded, not even a name: `nameOf` looks through three of them.
 */
const card = having({
  context_type: maybe(contextType),
  context_id: words,
  name: words,
  display_name: words,
  full_name: words,
  /** What they do, in their own words. */
  role: words,
  professional_label: words,
  location: words,
  avatar: words,
  avatar_url: words,
  avatar_asset_id: words,
});

/** A story or Reel as the backend gives it to one viewer; what else it says is up to the backend. */
export const contentRow = having({
  id: ephemeralId,
  revision: maybe(integer(1)),
  kind: maybe(oneOf('story', 'reel')),
  state: words,
  author_context_type: maybe(contextType),
  author_context_id: words,
  author: maybe(card),
  /** A story's picture or video; a Reel's video, then its cover: so none may be left out. */
  media_ids: maybe(wholeList(text(1))),
  media_type: maybe(oneOf('image', 'video')),
  primary_media_type: maybe(oneOf('image', 'video')),
  presentation: maybe(having({})),
  privacy: words,
  audience_workers: maybe(flag),
  audience_companies: maybe(flag),
  lifetime: words,
  highlight_title: words,
  caption: words,
  title: words,
  category: words,
  price_label: words,
  created_at: time,
  updated_at: time,
  published_at: time,
  expires_at: time,
  viewer_has_liked: maybe(flag),
  viewer_has_seen: maybe(flag),
  like_revision: maybe(count),
  view_revision: maybe(count),
  not_interested_revision: maybe(count),
  likes_count: maybe(count),
  views_count: maybe(count),
  comments_count: maybe(count),
  can_register_view: maybe(flag),
  can_edit: maybe(flag),
});
/**
 * Here the revision and the media ids may still be missing; in a `ContentRow` they are always set.
 */
type GivenRow = Checked<typeof contentRow>;

/** Revision 0 stands for one that the backend did not say: until it does, nothing can be changed. */
export const toContentRow = (row: GivenRow) => ({
  ...row,
  revision: row.revision ?? 0,
  media_ids: row.media_ids ?? [],
});
export type ContentRow = ReturnType<typeof toContentRow>;

/** A row with what a later reply says of it. */
export const updatedRow = (row: ContentRow, news: GivenRow): ContentRow => ({
  ...row,
  ...news,
  revision: news.revision ?? row.revision,
  media_ids: news.media_ids ?? row.media_ids,
});

/**
 * Only the id has to be there. `toCommentRow` makes up for the other members that its callers
 * need.
 */
export const commentRow = having({
  id: ephemeralId,
  content_id: maybe(ephemeralId),
  revision: maybe(integer(1)),
  text: words,
  created_at: time,
  request_id: words,
  context_type: maybe(contextType),
  context_id: words,
  author: maybe(card),
  can_delete: optional(flag),
  can_report: optional(flag),
  can_block: optional(flag),
});
/**
 * `reelId` is the Reel that was asked about, and stands in when a comment does not name its
 * content. A revision of 0 means the same as in a content row: the backend gave none.
 */
export const toCommentRow = (row: Checked<typeof commentRow>, reelId: string) => ({
  ...row,
  content_id: row.content_id ?? reelId,
  revision: row.revision ?? 0,
  text: row.text ?? '',
  created_at: row.created_at ?? '',
});
export type CommentRow = ReturnType<typeof toCommentRow>;

/** A row with its presentation spread out. */
export function toLegacyStoryRecord(row: ContentRow) {
  // A presentation that cannot be read does not fail the story: with `overlays: 7` the record gets
  // an empty list. Each missing part falls back on its own default.
  const shown = readStoryPresentation(row.presentation);
  // The row is spread first, so the members below replace those of the same name, such as
  // `caption`. `native_draft` keeps the row as it came, with its id and revision, for a draft that
  // is continued later.
  return {
    ...row,
    native_draft: row,
    media_url: null as string | null,
    media_type: row.media_type ?? row.primary_media_type ?? null,
    caption: row.caption ?? '',
    job_category: row.category ?? 'altro',
    overlays: shown.overlays ?? [],
    audio: shown.audio ?? storyDefaults.audio,
    media_transform: shown.media_transform ?? storyDefaults.media_transform,
    filter_id: shown.filter_id ?? storyDefaults.filter_id,
    saved_as_highlight: row.lifetime === 'highlight',
    is_draft: row.state === 'draft',
    created_date: row.created_at,
  };
}

/**
 * With `||` an empty name counts as missing too, so `{ name: '', display_name: 'Ada' }` gives
 * "Ada".
 */
const nameOf = ({ author }: { author?: Checked<typeof card> | null }) =>
  author?.name || author?.display_name || author?.full_name;

/**
 * What the backend says about having seen the story wins, even when it says false. Only without
 * that does the view's revision decide: 3 means seen, while 0 or none means not seen.
 */
export const toStoryRecord = (row: ContentRow) => ({
  ...toLegacyStoryRecord(row),
  creator_name: nameOf(row),
  creator_profile_image: row.author?.avatar_url ?? null,
  _author: row.author,
  native_media: true,
  viewer_has_seen: row.viewer_has_seen ?? (row.view_revision ?? 0) > 0,
});
export type Story = ReturnType<typeof toStoryRecord>;

export const toFlashReelRecord = (row: ContentRow) => ({
  ...row,
  native_media: true,
  media: { type: row.media_type, src: null as string | null },
  thumbnail_url: null,
  author_context_key: `${row.author_context_type}:${row.author_context_id}`,
  liked_by_current_viewer: row.viewer_has_liked,
  creator_name: nameOf(row),
});
export type FlashReel = ReturnType<typeof toFlashReelRecord>;

/**
 * Gives the comment a second set of names beside its own. The key joins type and id, as in
 * `worker:ada`, the same form that a Reel's `author_context_key` has.
 */
export const toFlashReelComment = (row: CommentRow) => ({
  ...row,
  flash_reel_id: row.content_id,
  content: row.text,
  created_date: row.created_at,
  client_id: row.request_id,
  creator_context_type: row.context_type,
  creator_context_id: row.context_id,
  creator_context_key: `${row.context_type}:${row.context_id}`,
  creator_display_name: nameOf(row),
  native_context: true,
});
export type FlashReelComment = ReturnType<typeof toFlashReelComment>;

/** As much of a story or Reel as it takes to show its files. */
export interface MediaItem {
  id?: string | null;
  revision?: number | null;
  kind?: string | null;
  state?: string | null;
  privacy?: string | null;
  author_context_type?: string | null;
  author_context_id?: string | null;
  media_ids?: readonly string[] | null;
  media_type?: string | null;
  expires_at?: string | null;
}

/** Only the cover of a Reel that everybody may see is kept on the device. */
export function toReelCoverImageResource(reel: MediaItem): LocalImageResource | null {
  const { id, revision, author_context_type: type, author_context_id: authorId } = reel;
  // The order of the ids matters: the video comes first, then the cover. With a single id there is
  // no cover, and the result is null.
  const [video, cover] = reel.media_ids ?? [];
  const isPublic = reel.kind === 'reel' && reel.state === 'published' && reel.privacy === 'public';
  // A cover with the video's own id is no separate picture, so it is refused as well.
  if (!isPublic || !id || !cover || cover === video) return null;
  // `MediaItem` allows null and any string here, so the values are checked again with the rules of
  // the row. The checks also narrow the types for the resource below.
  if (!integer(1)(revision) || !contextType(type) || !authorId) return null;
  return {
    kind: 'ephemeral',
    contentKind: 'reel',
    contentId: id,
    authorContextType: type,
    authorContextId: authorId,
    assetId: cover,
    revision,
  };
}
