import chat from '../../channels/chat.ts';
import type { Tools } from '../../core/tools.ts';
import { isPresent } from '../identities.ts';

/** Whoever talks with this one sees at once whether it still shows when it is here. */
export function announcePresence(tools: Tools, contextId: string): void {
  const sql = 'SELECT DISTINCT other_id AS id FROM chat_side WHERE context_id = ?';
  announceChat(tools, ...tools.db.all<{ id: string }>(sql, contextId).map(({ id }) => id));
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

/** Somebody has come or gone. Whoever has just erased their account leaves no trace by going. */
export function noteAttendance(tools: Tools, id: string): void {
  if (!isPresent(tools.db, id)) return;
  noteActivity(tools, { id });
  announcePresence(tools, id);
}

/** These contexts read their conversations again. */
export function announceChat({ hint }: Tools, ...contextIds: string[]): void {
  for (const id of contextIds) hint(chat, id);
}
