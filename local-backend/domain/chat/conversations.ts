import { text } from '#core/data/exact.ts';
import type { Database } from '../../core/database.ts';
import { refuse } from '../../core/refusal.ts';
import { newId, type Tools } from '../../core/tools.ts';
import { actingMembers, type Party } from '../contexts.ts';
import { tieBetween } from '../network.ts';
import { announceChat } from './hints.ts';

/** A conversation as one of its two contexts has it. */
export interface Side {
  id: string;
  conversation_id: string;
  context_type: Party['type'];
  context_id: string;
  other_type: Party['type'];
  other_id: string;
  is_listed: number;
  is_pinned: number;
  is_muted: number;
  is_archived: number;
  is_marked_unread: number;
  cleared_position: number;
  delivered_position: number;
  read_position: number;
  read_at: string | null;
  source_type: 'connection' | 'application';
  title: string | null;
  closed_at: string | null;
}

export const conversationMembers = { ...actingMembers, conversation_id: text(1, 120) };

export const selectSides = `SELECT s.*, c.source_type, c.title, c.closed_at
  FROM chat_side s JOIN chat_conversation c ON c.id = s.conversation_id`;

/** A conversation of others does not exist. */
export function sideOf(db: Database, { id }: { id: string }, conversationId: string): Side {
  const sql = `${selectSides} WHERE conversation_id = ? AND context_id = ?`;
  return db.get<Side>(sql, conversationId, id) ?? refuse(404, 'conversation_not_found');
}

export const otherSideOf = (db: Database, side: Side) =>
  sideOf(db, { id: side.other_id }, side.conversation_id);

export const otherPartyOf = (side: Side): Party => ({ type: side.other_type, id: side.other_id });

export const actorOf = (side: Side) => ({
  actor_context_type: side.context_type,
  actor_context_id: side.context_id,
});

export const preferencesOf = (side: Side) => ({
  isPinned: side.is_pinned === 1,
  isMuted: side.is_muted === 1,
  isArchived: side.is_archived === 1,
});

const closedCompany = "SELECT 1 FROM company WHERE id = ? AND lifecycle_state = 'closed'";

/** An application's conversation needs no connection, but a block ends it too. */
export function linkStatus(db: Database, side: Side): 'accepted' | 'removed' | 'blocked' {
  const own = { type: side.context_type, id: side.context_id };
  const { status } = tieBetween(db, own, otherPartyOf(side));
  if (status === 'blocked') return status;
  // Nobody is left to read what a closed company is sent.
  if (db.get(closedCompany, side.other_id)) return 'removed';
  const isLinked = side.source_type === 'application' || status === 'accepted';
  return isLinked && !side.closed_at ? 'accepted' : 'removed';
}

/** History stays readable after the end of a connection; nothing can be added to it. */
export function writableSide(db: Database, party: Party, conversationId: string): Side {
  const side = sideOf(db, party, conversationId);
  return linkStatus(db, side) === 'accepted' ? side : refuse(403, 'conversation_disconnected');
}

const pairOf = (one: { id: string }, other: { id: string }) => [one.id, other.id].sort().join(':');

function findConversation(db: Database, type: Side['source_type'], sourceId: string) {
  const sql = 'SELECT id FROM chat_conversation WHERE source_type = ? AND source_id = ?';
  return db.get<{ id: string }>(sql, type, sourceId)?.id ?? null;
}

/** Where the two can write to each other: first where somebody did, then what was asked for. */
function findOpenConversation(db: Database, opener: Party, other: Party, sourceId: string) {
  const sides = db.all<Side>(
    `${selectSides} WHERE context_id = ? AND other_id = ?
     ORDER BY EXISTS (SELECT 1 FROM chat_message m WHERE m.conversation_id = c.id) DESC,
       source_id = ? DESC, c.created_at`,
    opener.id,
    other.id,
    sourceId,
  );
  return sides.find((side) => linkStatus(db, side) === 'accepted')?.conversation_id;
}

/**
 * Finds or begins the conversation of two contexts that are connected or share an accepted
 * application, and gives its id. They have one: in a second, a question of the first would wait
 * unread. The caller has proved the right to it. The other side sees it with the first message.
 */
export function openConversation(
  tools: Tools,
  opener: Party,
  other: Party,
  application?: { id: string; title: string },
): string {
  const { db, now } = tools;
  const source_type = application ? 'application' : 'connection';
  const source_id = application?.id ?? pairOf(opener, other);
  let id =
    findOpenConversation(db, opener, other, source_id) ??
    findConversation(db, source_type, source_id);
  if (!id) {
    id = newId();
    const title = application?.title;
    db.insert('chat_conversation', { id, source_type, source_id, title, created_at: now });
    for (const [own, facing] of [
      [opener, other],
      [other, opener],
    ] as const) {
      db.insert('chat_side', {
        id: newId(),
        conversation_id: id,
        context_type: own.type,
        context_id: own.id,
        other_type: facing.type,
        other_id: facing.id,
      });
    }
  }
  const side = sideOf(db, opener, id);
  if (!side.is_listed) {
    db.update('chat_side', side.id, { is_listed: true });
    announceChat(tools, opener.id);
  }
  return id;
}
