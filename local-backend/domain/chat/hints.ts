import chat from '../../channels/chat.ts';
import type { Tools } from '../../core/tools.ts';

/** These contexts read their conversations again. */
export function announceChat({ hint }: Tools, ...contextIds: string[]): void {
  for (const id of contextIds) hint(chat, id);
}

/** Whether two may write to each other has changed: their open windows must learn of it. */
export function announceTie(tools: Tools, one: string, other: string): void {
  const sql = 'SELECT 1 FROM chat_side WHERE context_id = ? AND other_id = ?';
  if (tools.db.get(sql, one, other)) announceChat(tools, one, other);
}
