import chat from '../../channels/chat.ts';
import type { Tools } from '../../core/tools.ts';

/** Whoever talks with this one sees at once whether it still shows when it is here. */
export function announcePresence(tools: Tools, contextId: string): void {
  const sql = 'SELECT DISTINCT other_id AS id FROM chat_side WHERE context_id = ?';
  announceChat(tools, ...tools.db.all<{ id: string }>(sql, contextId).map(({ id }) => id));
}

/** These contexts read their conversations again. */
export function announceChat({ hint }: Tools, ...contextIds: string[]): void {
  for (const id of contextIds) hint(chat, id);
}
