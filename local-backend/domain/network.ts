import type { ConnectionStatus } from '#features/network/connections/connection.records.ts';
import { newId, type Tools } from '../core/tools.ts';
import { announceTie } from './chat/ties.ts';
import type { Party } from './contexts.ts';

interface Connection {
  id: string;
  asker_type: Party['type'];
  asker_id: string;
  asked_type: Party['type'];
  asked_id: string;
  /** `rejected`, `cancelled` and `removed` are as good as none; their row counts the changes. */
  status: 'pending' | 'accepted' | 'rejected' | 'cancelled' | 'removed';
  revision: number;
}

/** How one party stands towards another. */
interface Tie {
  status: ConnectionStatus['status'];
  direction: 'incoming' | 'outgoing';
  /** Null where there is nothing but, maybe, a past. */
  id: string | null;
  revision: number;
}

const ofPair = `min(asker_id, asked_id) = min(?1, ?2) AND max(asker_id, asked_id) = max(?1, ?2)`;

export function tieBetween(db: Tools['db'], one: Party, other: Party): Tie {
  const found = db.get<Connection>(
    `SELECT * FROM network_connection WHERE ${ofPair}`,
    one.id,
    other.id,
  );
  const { id = null, revision = 0 } = found ?? {};
  if (isApart(db, one.id, other.id)) {
    const isMine = db.get(
      'SELECT 1 FROM network_block WHERE blocker_id = ? AND blocked_id = ?',
      one.id,
      other.id,
    );
    return {
      status: 'blocked',
      direction: isMine ? 'outgoing' : 'incoming',
      id: other.id,
      revision,
    };
  }
  const direction = found?.asker_id === one.id ? 'outgoing' : 'incoming';
  if (found?.status === 'pending')
    return { status: `pending_${direction}`, direction, id, revision };
  if (found?.status === 'accepted') return { status: 'accepted', direction, id, revision };
  return { status: 'none', direction, id: null, revision };
}

/** The other side of a connection that the party belongs to. */
export function otherSide(db: Tools['db'], party: Party, connectionId: string): Party | null {
  const sides = db.get<Connection>('SELECT * FROM network_connection WHERE id = ?', connectionId);
  if (sides?.asker_id === party.id) return { type: sides.asked_type, id: sides.asked_id };
  if (sides?.asked_id === party.id) return { type: sides.asker_type, id: sides.asker_id };
  return null;
}

/** Writes what became of a pair, and gives the connection's id. */
export function changeTie(
  tools: Tools,
  one: Party,
  other: Party,
  change: Pick<Connection, 'status' | 'revision'>,
): string {
  const { db, now } = tools;
  announceTie(tools, one, other);
  const sql = `SELECT id FROM network_connection WHERE ${ofPair}`;
  const { id = newId() } = db.get<{ id: string }>(sql, one.id, other.id) ?? {};
  if (change.status !== 'pending') {
    const accepted_at = change.status === 'accepted' ? now : null;
    db.update('network_connection', id, { ...change, accepted_at });
    return id;
  }
  db.run('DELETE FROM network_connection WHERE id = ?', id);
  db.insert('network_connection', {
    id,
    asker_type: one.type,
    asker_id: one.id,
    asked_type: other.type,
    asked_id: other.id,
    created_at: now,
    ...change,
  });
  return id;
}

/** Both are connected from now on, whatever was between them. */
export function connect({ db, now }: Tools, asker: Party, asked: Party): void {
  db.run(`DELETE FROM network_connection WHERE ${ofPair}`, asker.id, asked.id);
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
export function block(tools: Tools, blocker: Party, blocked: Party): void {
  const { db, now } = tools;
  announceTie(tools, blocker, blocked);
  const pair = [blocker.id, blocked.id];
  // The row stays and counts on, so that a command built before the block meets a conflict.
  db.run(
    `UPDATE network_connection SET status = 'removed', accepted_at = NULL, revision = revision + 1
     WHERE status IN ('pending', 'accepted') AND ${ofPair}`,
    ...pair,
  );
  db.run(
    'DELETE FROM network_follow WHERE follower_id IN (?1, ?2) AND target_id IN (?1, ?2)',
    ...pair,
  );
  db.run(
    'INSERT OR IGNORE INTO network_block VALUES (?, ?, ?, ?, ?)',
    blocker.type,
    blocker.id,
    blocked.type,
    blocked.id,
    now,
  );
}

/** Lifts one's own block. What it ended does not come back. */
export function unblock(tools: Tools, blocker: Party, blocked: Party): void {
  const { db } = tools;
  announceTie(tools, blocker, blocked);
  const sql = 'DELETE FROM network_block WHERE blocker_id = ? AND blocked_id = ?';
  db.run(sql, blocker.id, blocked.id);
}

/** Whether one of the two blocked the other. */
export function isApart(db: Tools['db'], one: string, other: string): boolean {
  const sql = 'SELECT 1 FROM network_wall WHERE context_id = ? AND other_id = ?';
  return db.get(sql, one, other) !== undefined;
}
