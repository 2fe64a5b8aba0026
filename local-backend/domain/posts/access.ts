import type { Database } from '../../core/database.ts';
import { refuse } from '../../core/refusal.ts';
import type { Context, Party, Reader } from '../contexts.ts';

export interface PostRow {
  id: string;
  author_type: Party['type'];
  author_id: string;
  content: string;
  /** Lists and polls are JSON. */
  mentions: string;
  media: string;
  poll: string | null;
  poll_key: string | null;
  privacy: string;
  location: string | null;
  external_link: string | null;
  original_id: string | null;
  status: string;
  revision: number;
  created_at: string;
  updated_at: string;
}

/**
 * Whether `reader` may see the post of that name, whatever it reposts. An audience reaches no further
 * than its author's profile.
 */
const isOpen = (post: string, reader: string) => `${post}.status <> 'rejected'
  AND (${post}.author_id = ${reader} OR (${post}.privacy <> 'private'
    AND ${post}.author_id NOT IN company_resting
    AND ${post}.author_id NOT IN (SELECT other_id FROM network_wall WHERE context_id = ${reader})
    AND (${post}.privacy = 'public'
        AND NOT EXISTS (SELECT 1 FROM worker_withdrawn WHERE id = ${post}.author_id)
      OR ${post}.author_id IN (SELECT other_id FROM network_circle WHERE context_id = ${reader}))))`;

/**
 * The one rule of who reads a post: a condition on the table `post`, or on its other name, where `?1`
 * is the reader's id. A repost shows nobody a post that they could not read, and rests while whoever
 * reposted it can't read it either: under their name it would stand where they can't take it back.
 */
export const isReadableAs = (post: string) => `(${isOpen(post, '?1')}
  AND (${post}.original_id IS NULL OR EXISTS (SELECT 1 FROM post shown
    WHERE shown.id = ${post}.original_id AND ${isOpen('shown', '?1')}
      AND ${isOpen('shown', `${post}.author_id`)})))`;
export const isReadable = isReadableAs('post');

/**
 * A condition on `post_comment`, where `?1` is the reader's id and `posts` the SQL list of the posts that are
 * read: none whose writer a block keeps apart from the reader, nor from whose post it is. The latter, who could
 * not see such a comment, could not have it taken down either. Blocks are looked up once for each post: a page
 * of the feed may count thousands of comments.
 */
export const isHeardUnder = (posts: string) => `NOT EXISTS (
  WITH unheard AS MATERIALIZED (
    SELECT post.id AS post_id, other_id AS author_id
    FROM post JOIN post shown ON shown.id IN (post.id, post.original_id)
      JOIN network_wall ON context_id IN (?1, shown.author_id)
    WHERE post.id IN ${posts})
  SELECT 1 FROM unheard
  WHERE unheard.post_id = post_comment.post_id AND unheard.author_id = post_comment.author_id)`;

export function findReadablePost(
  db: Database,
  reader: Pick<Reader, 'id'>,
  id: string,
): PostRow | undefined {
  const sql = `SELECT * FROM post WHERE id = ?2 AND ${isReadable}`;
  return db.get<PostRow>(sql, reader.id, id);
}

/** A post that somebody may not read does not exist for them. */
export function readablePost(db: Database, reader: Pick<Reader, 'id'>, id: string): PostRow {
  return findReadablePost(db, reader, id) ?? refuse(404, 'post_not_found');
}

/** What somebody means who saves or reports a post: a repost without words only shows its original. */
export function subjectOf(db: Database, postId: string): string {
  const sql = 'SELECT subject_id FROM post_subject WHERE id = ?';
  return db.get<{ subject_id: string }>(sql, postId)?.subject_id ?? postId;
}

function unchangedOwn(post: PostRow, context: Context, revision: number): PostRow {
  if (post.author_id !== context.id) refuse(403, 'not_allowed');
  return post.revision === revision ? post : refuse(409, 'post_changed');
}

/** The author's own post, as it was when the change was written. */
export const ownPost = (db: Database, context: Context, id: string, revision: number): PostRow =>
  unchangedOwn(readablePost(db, context, id), context, revision);

/** Also a repost that rests: refused as if it were gone, it would come back under its author's name. */
export function deletablePost(db: Database, context: Context, id: string, revision: number) {
  const sql = "SELECT * FROM post WHERE id = ? AND author_id = ? AND status <> 'rejected'";
  const own = db.get<PostRow>(sql, id, context.id);
  return unchangedOwn(own ?? readablePost(db, context, id), context, revision);
}
