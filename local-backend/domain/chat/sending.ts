import { isBlank } from '#core/data/visible.ts';
import { attachmentKind } from '#features/chat/sync/attachment.records.ts';
import type { Database } from '../../core/database.ts';
import type { Asset } from '../../core/media.ts';
import { refuse } from '../../core/refusal.ts';
import { newId, type Tools } from '../../core/tools.ts';
import type { Party } from '../contexts.ts';
import { identityCard } from '../identities.ts';
import { notify } from '../notifications.ts';
import { readablePost } from '../posts/access.ts';
import { otherPartyOf, otherSideOf, type Side, writableSide } from './conversations.ts';
import { announceChat } from './hints.ts';
import { countUnread, type MessageRow, seenMessage } from './messages.ts';
import { noteActivity } from './presence.ts';
import { isInChat } from './views.ts';
import { announceUnreadChat } from './waiting.ts';

interface Draft {
  conversation_id: string;
  client_id: string;
  content: string;
  media_asset_id?: string;
  reply_to_id?: string;
  shared_post_id?: string;
}

/** A file that this side sent for this conversation and did not discard. */
export function findUpload(db: Database, side: Side, by: 'id' | 'request_id', value: string) {
  const sql = `SELECT a.* FROM chat_upload JOIN media_asset a ON a.id = asset_id
    WHERE side_id = ? AND a.account_id IS NOT NULL AND a.${by} = ?`;
  return db.get<Asset>(sql, side.id, value);
}

const byClientId =
  'SELECT * FROM chat_message WHERE conversation_id = ? AND author_id = ? AND client_id = ?';
const written = ['content', 'media_asset_id', 'reply_to_id', 'shared_post_id'] as const;

/** Sent again, a message is found by its client id, even if the connection has ended since. */
export function postMessage(tools: Tools, author: Party, draft: Draft): MessageRow {
  const { db, now, media } = tools;
  const { conversation_id, client_id, content, media_asset_id, reply_to_id, shared_post_id } =
    draft;
  const find = () => db.get<MessageRow>(byClientId, conversation_id, author.id, client_id);
  const earlier = find();
  if (earlier) {
    const isSame = written.every((name) => earlier[name] === (draft[name] ?? null));
    return isSame ? earlier : refuse(409, 'request_id_reused');
  }

  const side = writableSide(db, author, conversation_id);
  if (isBlank(content) && !media_asset_id && !shared_post_id) refuse(400, 'message_empty');
  if (reply_to_id) seenMessage(db, side, reply_to_id);
  if (shared_post_id) readablePost(db, author, shared_post_id.toLowerCase());
  const asset = media_asset_id
    ? (findUpload(db, side, 'id', media_asset_id) ?? refuse(404, 'attachment_not_found'))
    : null;

  const id = newId();
  db.insert('chat_message', {
    id,
    conversation_id,
    author_type: author.type,
    author_id: author.id,
    client_id,
    content,
    media_type: asset && attachmentKind(asset.mime_type),
    media_asset_id,
    reply_to_id,
    shared_post_id,
    created_at: now,
  });
  // The keeper's name ends in the author's id, so that the file goes with their account.
  if (asset) media.keep(`chat_message:${id}:${author.id}`, [asset.id]);
  db.run('UPDATE chat_side SET is_listed = 1 WHERE conversation_id = ?', conversation_id);
  db.update('chat_side', side.id, { is_marked_unread: false });
  noteActivity(tools, author);
  tellOfMessage(tools, author, side);
  announceUnreadChat(tools, side.context_id);
  announceChat(tools, side.context_id, side.other_id);
  return find()!;
}

const hasWaitingNotice = (db: Database, { context_id, conversation_id }: Side) =>
  db.get(
    `SELECT 1 FROM notification WHERE recipient_context_id = ? AND type = 'new_message'
       AND entity_id = ? AND NOT is_read AND archived_at IS NULL`,
    context_id,
    conversation_id,
  ) !== undefined;

/**
 * One notice for a run of unread messages, and another once that one was marked as read or put away
 * without opening the chat. It quotes nothing: no deletion would reach the quote.
 */
function tellOfMessage(tools: Tools, author: Party, side: Side): void {
  const { db } = tools;
  const { conversation_id } = side;
  const reader = otherSideOf(db, side);
  // Whoever is there reads it in a moment.
  if (isInChat(tools, conversation_id, reader.context_id)) return;
  announceUnreadChat(tools, reader.context_id);
  if (reader.is_muted || (countUnread(db, reader) > 1 && hasWaitingNotice(db, reader))) return;
  notify(tools, {
    to: otherPartyOf(side),
    by: author,
    type: 'new_message',
    title: 'Nuovo messaggio',
    message: `${identityCard(db, author.type, author.id)!.name} ti ha scritto. Lo leggi in Messaggi.`,
    entity: { type: 'conversation', id: conversation_id },
    metadata: { conversation_id },
  });
}
