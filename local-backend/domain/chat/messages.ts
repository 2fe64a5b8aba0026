/*
 * Reads chat messages as one side of a conversation sees them and shapes them for display.
 * Visibility is decided in one SQL fragment: a message must lie after the side's cleared position
 * and must not be hidden by its context. Lookups, pages, unread counts and quotes build on that
 * fragment, so a change to it reaches them all. The exception is `positionOf`, which turns an id
 * into a cursor regardless of visibility.
 */
import type { ChatMessage } from '#features/chat/sync/chat.records.ts';
import type { Database } from '../../core/database.ts';
import { refuse } from '../../core/refusal.ts';
import type { Party } from '../contexts.ts';
import { identityCard } from '../identities.ts';
import type { Side } from './conversations.ts';

/**
 * `position` gives the order and serves as the cursor; the timestamps play no part in sorting.
 */
export interface MessageRow {
  position: number;
  id: string;
  conversation_id: string;
  author_type: Party['type'];
  author_id: string;
  client_id: string;
  content: string;
  media_type: 'image' | 'audio' | null;
  media_asset_id: string | null;
  reply_to_id: string | null;
  shared_post_id: string | null;
  created_at: string;
  delivered_at: string | null;
  read_at: string | null;
}

/** The one rule of what a side still sees. A query goes on with `AND`. */
const seenAfter = (position: string, conversation: string, context: string) =>
  `FROM chat_message m WHERE conversation_id = ${conversation} AND position > ${position}
    AND NOT EXISTS (SELECT 1 FROM chat_mark
      WHERE message_id = m.id AND context_id = ${context} AND is_hidden)`;
/** With the values of `seenBy`. A query goes on with `?4`. */
const seen = seenAfter('?3', '?1', '?2');
/**
 * The order is fixed by the numbered parameters: ?1 conversation, ?2 context, ?3 cleared position.
 * Further values must follow these three.
 */
const seenBy = (side: Side) => [side.conversation_id, side.context_id, side.cleared_position];

/**
 * A hidden or cleared message gives `undefined`, just like one that never existed or belongs to
 * another conversation.
 */
export const findMessage = (db: Database, side: Side, id: string) =>
  db.get<MessageRow>(`SELECT * ${seen} AND id = ?4`, ...seenBy(side), id);

export const seenMessage = (db: Database, side: Side, id: string): MessageRow =>
  findMessage(db, side, id) ?? refuse(404, 'message_not_found');

/**
 * Holds only while a message with the asset is still visible to this side; hiding or clearing the
 * last one ends it.
 */
export const carriesAsset = (db: Database, side: Side, assetId: string) =>
  db.get(`SELECT 1 ${seen} AND media_asset_id = ?4`, ...seenBy(side), assetId) !== undefined;

/** Also of a message that the side has hidden since: a cursor may still name it. */
export function positionOf(db: Database, side: Side, id: string): number | undefined {
  const sql = 'SELECT position FROM chat_message WHERE conversation_id = ? AND id = ?';
  return db.get<{ position: number }>(sql, side.conversation_id, id)?.position;
}

/**
 * Stands in for a missing cursor, so that the first page starts at the newest message.
 */
const end = Number.MAX_SAFE_INTEGER;

/** Newest first. */
export function messagesBefore(db: Database, side: Side, limit: number, position = end) {
  // The cursor itself is excluded: after a page that ends at position 41, passing 41 continues
  // with 40 and below.
  const sql = `SELECT * ${seen} AND position < ?4 ORDER BY position DESC LIMIT ?5`;
  return db.all<MessageRow>(sql, ...seenBy(side), position, limit);
}

export function pinnedBefore(db: Database, side: Side, limit: number, position = end) {
  // Pins belong to a context, so ?2 picks this side's own and not those of the other party.
  const sql = `SELECT * ${seen} AND position < ?4
    AND EXISTS (SELECT 1 FROM chat_mark WHERE message_id = m.id AND context_id = ?2 AND pin)
    ORDER BY position DESC LIMIT ?5`;
  return db.all<MessageRow>(sql, ...seenBy(side), position, limit);
}

export function countUnread(db: Database, side: Side): number {
  const sql = `SELECT count(*) AS n ${seen} AND author_id <> ?2`;
  // Raises the cleared position to the read one and reuses the same rule. Cleared at 10 and read
  // up to 25, only visible messages of the other party after 25 count.
  const cleared_position = Math.max(side.cleared_position, side.read_position);
  return db.get<{ n: number }>(sql, ...seenBy({ ...side, cleared_position }))!.n;
}

/**
 * The SQL counterpart of the `Math.max` in `countUnread`; the two must agree, or the unread filter
 * and the number would differ. It names columns of an outer `chat_side`, so the surrounding query
 * must use that table without an alias.
 */
const readUntil = 'max(chat_side.cleared_position, chat_side.read_position)';
/** Whether a `chat_side` has anything to read. */
export const hasUnread = `EXISTS (SELECT 1
  ${seenAfter(readUntil, 'chat_side.conversation_id', 'chat_side.context_id')}
  AND author_id <> chat_side.context_id)`;

/** The row in which a side keeps its marks of a message, made when the first one is set. */
export function ensureMark(db: Database, side: Side, messageId: string): void {
  // An existing row is left alone, so marks that are already set survive.
  const sql = 'INSERT OR IGNORE INTO chat_mark (message_id, context_id) VALUES (?, ?)';
  db.run(sql, messageId, side.context_id);
}

/**
 * Being read outranks delivery, even if `delivered_at` is empty.
 */
export const statusOf = ({ read_at, delivered_at }: MessageRow) =>
  read_at ? 'read' : delivered_at ? 'delivered' : 'sent';

/**
 * Used when a message has no text. With neither text nor media, the preview calls it a shared
 * post.
 */
const mediaNames = { image: 'Immagine', audio: 'Audio' };

/** A message in one line, for the inbox and for quotes. */
export const previewOf = ({ content, media_type }: MessageRow) =>
  Array.from(content).slice(0, 300).join('') ||
  (media_type ? mediaNames[media_type] : 'Post condiviso');

export function messageRecord(db: Database, side: Side, row: MessageRow): ChatMessage {
  const is_mine = row.author_id === side.context_id;
  // Looked up through the side's own view: if the quoted message was hidden or cleared,
  // `has_reply` stays true while its id, text and sender are left undefined.
  const quoted = row.reply_to_id ? findMessage(db, side, row.reply_to_id) : undefined;
  return {
    id: row.id,
    conversation_id: row.conversation_id,
    content: row.content,
    created_date: row.created_at,
    is_mine,
    author_context_type: row.author_type,
    author_context_id: row.author_id,
    status: statusOf(row),
    client_id: is_mine ? row.client_id : null,
    media_type: row.media_type,
    media_asset_id: row.media_asset_id,
    shared_post_id: row.shared_post_id,
    has_reply: row.reply_to_id !== null,
    reply_to_id: quoted?.id,
    reply_to_content: quoted && previewOf(quoted),
    reply_to_sender: quoted && identityCard(db, quoted.author_type, quoted.author_id)?.name,
  };
}
