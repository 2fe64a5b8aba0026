import { characters, integer, maybe, optional, text } from '#core/data/exact.ts';
import { radarView, type RadarView } from '#features/network/follows/follows.records.ts';
import notifications from '../channels/notifications.ts';
import type { Database } from '../core/database.ts';
import type { Tools } from '../core/tools.ts';
import { actingMembers, type Party } from './contexts.ts';

/** A row of `network_follow_seen`. */
export interface Follow {
  id: string;
  follower_type: Party['type'];
  follower_id: string;
  target_type: Party['type'];
  target_id: string;
  request_status: 'pending' | 'rejected' | 'approved' | null;
  /** The target must not learn who the follower is. */
  is_hidden: number;
  created_at: string;
}

export const radarQuestion = {
  ...actingMembers,
  view: radarView,
  search: optional(characters(0, 80)),
  limit: optional(integer(1, 50)),
  cursor: maybe(text()),
};

/** The kind of profile that a view of one's own Radar lists. */
export const followedType = (view: RadarView) => (view === 'companies' ? 'company' : 'worker');

export const privateLabel = ({ follower_type }: Follow) =>
  follower_type === 'company' ? 'Azienda anonima' : 'Professionista riservato';

export function isFollowing(db: Database, followerId: string, targetId: string): boolean {
  const sql = 'SELECT 1 FROM network_follow WHERE follower_id = ? AND target_id = ?';
  return db.get(sql, followerId, targetId) !== undefined;
}

/** SQL: in a company that is paused or closed nobody watches. */
export const isWatching = 'follower_id NOT IN company_resting';

export function followerCount(db: Database, targetId: string): number {
  const sql = `SELECT count(*) AS count FROM network_follow WHERE target_id = ? AND ${isWatching}`;
  return db.get<{ count: number }>(sql, targetId)!.count;
}

/** Who can be seen by name is asked for it no more. */
export const endAnsweredQuestions = (db: Database, followerId: string) =>
  db.run(
    `UPDATE network_follow SET request_status = NULL
     WHERE id IN (SELECT id FROM network_follow_seen
       WHERE follower_id = ? AND request_status = 'pending' AND NOT is_hidden)`,
    followerId,
  );

/** Those whom it has on its Radar see anew whether it watches, and who it is. */
export function announceWatching(
  { db, hint }: Pick<Tools, 'db' | 'hint'>,
  followerId: string,
): void {
  endAnsweredQuestions(db, followerId);
  const sql = 'SELECT target_id AS id FROM network_follow WHERE follower_id = ?';
  for (const { id } of db.all<{ id: string }>(sql, followerId)) hint(notifications, id);
}
