import { newId, type Tools } from '../core/tools.ts';
import type { Party } from './contexts.ts';

/** Both are connected from now on, whatever was between them. */
export function connect({ db, now }: Tools, asker: Party, asked: Party): void {
  disconnect({ db }, asker, asked);
  db.insert('network_connection', {
    id: newId(),
    asker_type: asker.type,
    asker_id: asker.id,
    asked_type: asked.type,
    asked_id: asked.id,
    status: 'accepted',
    created_at: now,
    accepted_at: now,
  });
}

/** Neither sees or reaches the other until the block is lifted. */
export function block({ db, now }: Tools, blocker: Party, blocked: Party): void {
  disconnect({ db }, blocker, blocked);
  db.run(
    'INSERT OR IGNORE INTO network_block VALUES (?, ?, ?, ?, ?)',
    blocker.type,
    blocker.id,
    blocked.type,
    blocked.id,
    now,
  );
}

function disconnect({ db }: Pick<Tools, 'db'>, one: Party, other: Party): void {
  db.run(
    `DELETE FROM network_connection
     WHERE min(asker_id, asked_id) = min(?1, ?2) AND max(asker_id, asked_id) = max(?1, ?2)`,
    one.id,
    other.id,
  );
}

/** Whether one of the two blocked the other. */
export function isApart(db: Tools['db'], one: string, other: string): boolean {
  const sql = 'SELECT 1 FROM network_wall WHERE context_id = ? AND other_id = ?';
  return db.get(sql, one, other) !== undefined;
}
