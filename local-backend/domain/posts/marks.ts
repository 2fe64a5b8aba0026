import { newId, type Tools } from '../../core/tools.ts';
import type { Context } from '../contexts.ts';

type Call = Tools & { context: Context };
type Mark = 'liked' | 'saved' | 'hidden';

/** Sets or clears a mark, and says whether that changed anything. */
export function setMark(call: Call, kind: Mark, postId: string, wanted: boolean): boolean {
  const { db, context, now } = call;
  const changes = wanted
    ? db.run(
        'INSERT OR IGNORE INTO post_mark VALUES (?, ?, ?, ?, ?, ?)',
        newId(),
        kind,
        postId,
        context.type,
        context.id,
        now,
      )
    : db.run(
        'DELETE FROM post_mark WHERE post_id = ? AND context_id = ? AND kind = ?',
        postId,
        context.id,
        kind,
      );
  return changes > 0;
}

/** The id of the entry in the context's collection. */
export function markId({ db, context }: Call, kind: Mark, postId: string): string | null {
  const sql = 'SELECT id FROM post_mark WHERE post_id = ? AND context_id = ? AND kind = ?';
  return db.get<{ id: string }>(sql, postId, context.id, kind)?.id ?? null;
}

export function countLikes({ db }: Pick<Tools, 'db'>, postId: string): number {
  const sql = "SELECT count(*) AS likes FROM post_mark WHERE post_id = ? AND kind = 'liked'";
  return db.get<{ likes: number }>(sql, postId)!.likes;
}
