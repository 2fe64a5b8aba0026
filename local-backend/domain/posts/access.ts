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

/** Whether the reader `?1` may see it, whatever it reposts; `post` is a name of that table. */
export const isOpen = (post: string) => `
  ${post}.status <> 'rejected'
  AND ${post}.author_id NOT IN (SELECT other_id FROM network_wall WHERE context_id = ?1)
  AND (${post}.author_id = ?1 OR ${post}.author_id NOT IN company_resting)
  AND (${post}.privacy = 'public' OR ${post}.author_id = ?1 OR (${post}.privacy = 'followers'
    AND ${post}.author_id IN (SELECT other_id FROM network_circle WHERE context_id = ?1)))`;

/**
 * The one rule of who reads a post: a condition on the table `post`, where `?1` is the reader's
 * id. A repost shows nobody a post that they could not read.
 */
export const isReadable = `(${isOpen('post')} AND (post.original_id IS NULL OR EXISTS
  (SELECT 1 FROM post o WHERE o.id = post.original_id AND ${isOpen('o')})))`;

/** A condition on comments: none from across a block. `?1` is the reader's id. */
export const isCommentInReach =
  'author_id NOT IN (SELECT other_id FROM network_wall WHERE context_id = ?1)';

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

/** The author's own post, as it was when the change was written. */
export function ownPost(db: Database, context: Context, id: string, revision: number): PostRow {
  const post = readablePost(db, context, id);
  if (post.author_id !== context.id) refuse(403, 'not_allowed');
  return post.revision === revision ? post : refuse(409, 'post_changed');
}
