import type { Database } from '../../core/database.ts';
import type { Tools } from '../../core/tools.ts';
import type { Party } from '../contexts.ts';
import { announceChat } from './hints.ts';

/* What connections and blocks need of the chat. The rest of the chat builds on them. */

/** The conversation of two, if one of them ever opened it: that in which they write. */
export function conversationBetween(db: Database, one: string, other: string): string | null {
  const sql = `SELECT c.id FROM chat_side JOIN chat_conversation c ON c.id = conversation_id
    WHERE context_id = ? AND other_id = ?
    ORDER BY EXISTS (SELECT 1 FROM chat_message m WHERE m.conversation_id = c.id) DESC,
      source_type = 'connection' DESC`;
  return db.get<{ id: string }>(sql, one, other)?.id ?? null;
}

/** Whom the party talks to in one of its conversations. */
export function partnerIn(db: Database, party: Party, conversationId: string): Party | null {
  const sql = `SELECT other_type AS type, other_id AS id FROM chat_side
    WHERE conversation_id = ? AND context_id = ?`;
  return db.get<Party>(sql, conversationId, party.id) ?? null;
}

/** Whether two may write to each other has changed: their open windows must learn of it. */
export function announceTie(tools: Tools, one: Party, other: Party): void {
  const sql = 'SELECT 1 FROM chat_side WHERE context_id = ? AND other_id = ?';
  if (tools.db.get(sql, one.id, other.id)) announceChat(tools, one.id, other.id);
}
