/*
 * Turns post ids into the records that clients get, as one reader sees them. A single SQL
 * statement reads the posts together with the originals of reposts and works out counts, marks and
 * images per row. The identity cards of all their authors follow, and `postRecords` joins both in
 * memory, nesting each original in its repost. The ids themselves aren't checked for readability
 * here, so the caller must choose ones that the reader may see.
 */
import { profilePath } from '#core/routing/paths.ts';
import { refuse } from '../../core/refusal.ts';
import type { Tools } from '../../core/tools.ts';
import { mayAct, type Reader } from '../contexts.ts';
import { type IdentityCard, identityCards } from '../identities.ts';
import { isHeardUnder, isReadableAs, type PostRow } from './access.ts';
import { isInReach } from './marks.ts';

/**
 * SQLite has no booleans and no nested values: `reposted` is 0 or 1, while `poll_votes`, `marks`
 * and `images` are JSON text that `recordOf` parses.
 */
interface ReadRow extends PostRow {
  likes_count: number;
  comments_count: number;
  reposts_count: number;
  reposted: number;
  poll_votes: string;
  marks: string;
  images: string;
}

/** The images of a list of ids, in its order, as JSON. */
const imagesOf = (ids: string) => `
  (SELECT json_group_array(json_object('id', media_asset.id, 'asset_id', media_asset.id,
      'media_type', 'image', 'mime_type', mime_type, 'content_bytes', size,
      'created_date', media_asset.created_at, 'updated_date', media_asset.created_at,
      'order', key) ORDER BY key)
    FROM json_each(${ids}) JOIN media_asset ON media_asset.id = value)`;

/**
 * How many reposts of a post the reader can find; `original` is its id. A repost and its original share one
 * count: whoever reposts either reposts the latter.
 */
export const countReposts = (original: string) =>
  `(SELECT count(*) FROM post r WHERE r.original_id = ${original} AND ${isReadableAs('r')})`;

/**
 * For repost R of A and the ids [R], this gives R and A. A post that is no repost adds a NULL,
 * which is harmless under IN, but NOT IN on this set would match nothing.
 */
const withOriginals = `(SELECT value FROM json_each(?2)
  UNION SELECT original_id FROM post WHERE id IN (SELECT value FROM json_each(?2)))`;

/**
 * ?1 is the reader and ?2 the ids. For repost R of A, reposts are counted on A, likes and comments
 * on R itself. A mark is looked up on R, except a save, which lies on the subject that
 * `post_subject` names, if that is R or A. A repost still waiting for moderators counts as
 * `reposted`; a rejected one doesn't, so the reader isn't told that it stands.
 */
const readRows = `
  SELECT post.*,
    (SELECT count(*) FROM post_mark WHERE post_id = post.id AND kind = 'liked' AND ${isInReach})
      AS likes_count,
    (SELECT count(*) FROM post_comment WHERE post_id = post.id AND ${isHeardUnder(withOriginals)})
      AS comments_count,
    ${countReposts('ifnull(post.original_id, post.id)')} AS reposts_count,
    EXISTS (SELECT 1 FROM post r WHERE r.original_id = ifnull(post.original_id, post.id)
      AND r.author_id = ?1 AND r.status <> 'rejected') AS reposted,
    (SELECT json_group_object(option_index, votes) FROM (SELECT option_index, count(*) AS votes
      FROM post_vote WHERE post_id = post.id GROUP BY option_index)) AS poll_votes,
    (SELECT json_group_object(kind, id) FROM post_mark
      WHERE context_id = ?1 AND post_id IN (post.id, post.original_id) AND post_id =
        iif(kind = 'saved', (SELECT subject_id FROM post_subject s WHERE s.id = post.id), post.id))
      AS marks,
    ${imagesOf('post.media')} AS images
  FROM post WHERE id IN ${withOriginals}`;

/** Posts as the reader sees them, in the order of the ids: two queries, however many there are. */
export function postRecords(
  { db }: Pick<Tools, 'db'>,
  reader: Reader | null,
  ids: readonly string[],
) {
  // Keyed by id because SQL promises no order here, and because the originals come back mixed in
  // with the posts asked for.
  const rows = new Map(db.all<ReadRow>(readRows, reader?.id, ids).map((row) => [row.id, row]));
  const authors = identityCards(
    db,
    [...rows.values()].map(({ author_id }) => author_id),
  );

  // The type goes by the first match: a repost of a poll is a 'repost', and a post with both poll
  // and images is a 'poll'. Editing needs the author's very context: another context of the same
  // account gets `can_edit` false.
  function recordOf(row: ReadRow) {
    const marks: Record<string, string> = JSON.parse(row.marks);
    const author = authors.get(row.author_id)!;
    const isRepost = row.original_id !== null;
    return {
      id: row.id,
      revision: row.revision,
      type: isRepost ? 'repost' : row.poll ? 'poll' : row.media === '[]' ? 'text' : 'image',
      // Also while moderators look at it: readers need not know.
      status: 'approved',
      author_context_type: row.author_type,
      author_context_id: row.author_id,
      creator_full_name: author.name,
      _author: authorRecord(author),
      content: row.content,
      mentions: JSON.parse(row.mentions),
      media: JSON.parse(row.images),
      poll: row.poll && JSON.parse(row.poll),
      poll_key: row.poll_key,
      poll_votes: row.poll && JSON.parse(row.poll_votes),
      privacy: row.privacy,
      location: row.location,
      external_link: row.external_link,
      created_date: row.created_at,
      updated_date: row.updated_at,
      likes_count: row.likes_count,
      comments_count: row.comments_count,
      reposts_count: row.reposts_count,
      is_liked: 'liked' in marks,
      is_saved: 'saved' in marks,
      saved_entry_id: marks.saved ?? null,
      hidden_entry_id: marks.hidden ?? null,
      reposted: row.reposted === 1,
      can_edit: reader?.id === row.author_id && mayAct(reader),
      is_repost: isRepost,
      original_post_id: row.original_id,
      repost_text: isRepost ? row.content : null,
    };
  }

  // One missing id refuses the whole list instead of shortening it, so the result lines up with
  // `ids`, duplicates included. A missing original only leaves `original_post` null. One level of
  // nesting is enough, since reposting a repost points to the original.
  return ids.map((id) => {
    const row = rows.get(id) ?? refuse(404, 'post_not_found');
    const original = row.original_id && rows.get(row.original_id);
    return { ...recordOf(row), original_post: original ? recordOf(original) : null };
  });
}

/** Whoever wrote, liked or reposted. The picture is read by its id, for the one who looks. */
export function authorRecord({ type, id, name, label, alias, avatarAssetId }: IdentityCard) {
  // The type and the label each go out under two names with the same value, so a change to one
  // must reach both.
  return {
    context_type: type,
    context_id: id,
    type,
    name,
    label,
    professional_label: label,
    alias,
    avatar: null,
    avatar_asset_id: avatarAssetId,
    profile_path: profilePath({ context_type: type, context_id: id }),
  };
}
