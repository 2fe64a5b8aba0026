/*
 * Closes the requests still pending for a party that leaves: connections asked in either direction
 * are cancelled, follows asked of it lose their request status, and the other side of each gets a
 * hint on the notifications channel.
 */
import notifications from '../channels/notifications.ts';
import type { Tools } from '../core/tools.ts';
import type { Party } from './contexts.ts';
import { changeTie, otherSide } from './network.ts';

/** For a party that leaves: nobody would answer what it was asked, or hear what it is answered. */
export function endRequests(tools: Tools, party: Party): void {
  const { db, hint } = tools;
  const waiting = `SELECT id, revision FROM network_connection
    WHERE status = 'pending' AND ? IN (asker_id, asked_id)`;
  for (const { id, revision } of db.all<{ id: string; revision: number }>(waiting, party.id)) {
    const other = otherSide(db, party, id)!;
    changeTie(tools, party, other, { status: 'cancelled', revision: revision + 1 });
    hint(notifications, other.id);
  }
  // The follow rows stay; RETURNING hands back the followers to hint from the same statement that
  // clears them.
  const askedForTheirName = db.all<{ id: string }>(
    `UPDATE network_follow SET request_status = NULL
     WHERE target_id = ? AND request_status = 'pending' RETURNING follower_id AS id`,
    party.id,
  );
  for (const { id } of askedForTheirName) hint(notifications, id);
}
