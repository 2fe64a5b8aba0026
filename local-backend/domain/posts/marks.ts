import { newId, type Tools } from '../../core/tools.ts';
import type { Context, Reader } from '../contexts.ts';
import { subjectOf } from './access.ts';

type Call = Tools & { context: Context };
type Mark = 'liked' | 'saved' | 'hidden';

/**
 * What is saved stays when somebody else takes back the repost in which it was found, and what is hidden does
 * not come back with the next one. A like is for whoever posted.
 */
const keptPost = ({ db }: Pick<Tools, 'db'>, kind: Mark, postId: string) =>
  kind === 'liked' ? postId : subjectOf(db, postId);

/** A condition on marks: none of those whom a block keeps apart from `?1`. */
export const isInReach =
  'context_id NOT IN (SELECT other_id FROM network_wall WHERE context_id = ?1)';

/** Sets or clears a mark, and says whether that changed anything. */
export function setMark(call: Call, kind: Mark, postId: string, wanted: boolean): boolean {
  const { db, context, now } = call;
  const changes = wanted
    ? db.run(
        'INSERT OR IGNORE INTO post_mark VALUES (?, ?, ?, ?, ?, ?)',
        newId(),
        kind,
        keptPost(call, kind, postId),
        context.type,
        context.id,
        now,
      )
    : db.run(
        'DELETE FROM post_mark WHERE post_id = ? AND context_id = ? AND kind = ?',
        keptPost(call, kind, postId),
        context.id,
        kind,
      );
  return changes > 0;
}

/** The id of the entry in the context's collection. */
export function markId(call: Call, kind: Mark, postId: string): string | null {
  const { db, context } = call;
  const sql = 'SELECT id FROM post_mark WHERE post_id = ? AND context_id = ? AND kind = ?';
  return db.get<{ id: string }>(sql, keptPost(call, kind, postId), context.id, kind)?.id ?? null;
}

/** As many as the reader can find. */
export function countLikes({ db }: Pick<Tools, 'db'>, reader: Reader, postId: string): number {
  const sql = `SELECT count(*) AS likes FROM post_mark
    WHERE post_id = ?2 AND kind = 'liked' AND ${isInReach}`;
  return db.get<{ likes: number }>(sql, reader.id, postId)!.likes;
}
