import type { Database } from '../../core/database.ts';
import type { Tools } from '../../core/tools.ts';
import { companySightOf } from '../companies/sight.ts';
import { isPresent } from '../identities.ts';
import { sightOf } from '../workers/sight.ts';
import { linkStatus, selectSides, type Side } from './conversations.ts';
import { announceChat } from './hints.ts';

/** Whether somebody is here, and was, is theirs to show: by the same choice as on their profile. */
export function showsPresence(db: Database, side: Side, status: string): boolean {
  if (status !== 'accepted') return false;
  const viewer = { id: side.context_id };
  const sight =
    side.other_type === 'worker'
      ? sightOf(db, viewer, side.other_id)
      : companySightOf(db, viewer, side.other_id);
  return sight?.sections.online_presence ?? false;
}

/** The demo world is not told in the order of its days: only the latest counts. */
export function noteActivity({ db, now }: Tools, { id }: { id: string }): void {
  db.run(
    `INSERT INTO chat_presence VALUES (?, ?)
     ON CONFLICT DO UPDATE SET seen_at = max(seen_at, excluded.seen_at)`,
    id,
    now,
  );
}

/** Somebody has come or gone: whoever talks with them, and may know, sees it at once. */
export function noteAttendance(tools: Tools, id: string): void {
  const { db } = tools;
  // Whoever has just erased their account leaves no trace by going.
  if (!isPresent(db, id)) return;
  noteActivity(tools, { id });
  const own = 'SELECT conversation_id FROM chat_side WHERE context_id = ?1';
  const partners = db
    .all<Side>(`${selectSides} WHERE conversation_id IN (${own}) AND other_id = ?1`, id)
    .filter((side) => showsPresence(db, side, linkStatus(db, side)))
    .map((side) => side.context_id);
  announceChat(tools, ...new Set(partners));
}
