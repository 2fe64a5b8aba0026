/*
 * Turns one side of a conversation into what clients receive: a row for the list of conversations,
 * and everything around the messages of an open one. Both exported builders first ask for the link
 * status and pass it on, because it decides how much of the other party may be seen. Nothing here
 * writes; presence comes from joined channels and stored times, the rest from the database.
 */
import { profilePath } from '#core/routing/paths.ts';
import type {
  ChatIdentity,
  ChatParticipant,
  ChatPresence,
  ConversationSummary,
} from '#features/chat/sync/chat.records.ts';
import chatTyping, { typingKey } from '../../channels/chatTyping.ts';
import notifications from '../../channels/notifications.ts';
import type { Database } from '../../core/database.ts';
import type { Tools } from '../../core/tools.ts';
import { answersFor, type Context, mayAct } from '../contexts.ts';
import { storyRingOf } from '../ephemeral/ring.ts';
import { identityCard } from '../identities.ts';
import { linkStatus, otherSideOf, preferencesOf, type Side } from './conversations.ts';
import { countUnread, messagesBefore, previewOf, statusOf } from './messages.ts';
import { showsPresence } from './presence.ts';

/** Whoever only looks on for a company leaves its messages to those who answer them. */
export const isInChat = ({ db, joined }: Tools, conversationId: string, contextId: string) =>
  [...joined(chatTyping, typingKey(conversationId, contextId))].some((accountId) =>
    answersFor(db, accountId, contextId),
  );

/** No worker has this mark. */
const isVerified = (db: Database, id: string) =>
  db.get(
    `SELECT 1 FROM company WHERE id = ? AND verification_badge_status = 'active'
     AND lifecycle_state = 'active'`,
    id,
  ) !== undefined;

/** Across a block, only the name. */
function otherIdentityOf(tools: Tools, side: Side, status: string): ChatIdentity {
  const other = { context_type: side.other_type, context_id: side.other_id };
  // The name is taken from `card` and the rest from `shown`, so a blocked partner keeps a name but
  // loses alias, picture, profile link and mark. Without a card the fallback name stands in.
  const card = identityCard(tools.db, side.other_type, side.other_id);
  const shown = status === 'blocked' ? null : card;
  return {
    ...other,
    name: card?.name ?? 'Utente non disponibile',
    alias: shown?.alias,
    avatar_asset_id: shown?.avatarAssetId,
    profile_path: shown?.alias ? profilePath(other) : null,
    is_verified: shown !== null && isVerified(tools.db, side.other_id),
    // Wherever in the application they are: their profile says the same.
    is_online:
      showsPresence(tools.db, side, status) && tools.joined(notifications, side.other_id).size > 0,
    ...storyRingOf(tools, { id: side.context_id, type: side.context_type }, side.other_id),
  };
}

export function summaryOf(tools: Tools, side: Side): ConversationSummary {
  const { db } = tools;
  const status = linkStatus(db, side);
  // In a conversation without messages `last` is undefined, and the fields about the last message
  // are left out altogether.
  const [last] = messagesBefore(db, side, 1);
  // The mark set by hand counts only when no message is unread: with three unread the count stays
  // 3, and with none the mark alone makes `hasUnread` true.
  const unreadCount = countUnread(db, side) || side.is_marked_unread;
  return {
    id: side.conversation_id,
    title: side.title,
    otherIdentity: otherIdentityOf(tools, side, status),
    other_context_type: side.other_type,
    other_context_id: side.other_id,
    hasUnread: unreadCount > 0,
    unreadCount,
    ...preferencesOf(side),
    ...(last && {
      last_message: previewOf(last),
      last_message_date: last.created_at,
      last_message_status: statusOf(last),
      last_message_sender_context_type: last.author_type,
      last_message_sender_context_id: last.author_id,
    }),
    is_disconnected: status !== 'accepted',
    connection_status: status,
  };
}

/**
 * The viewer's own side is given in full whatever the status. The other side gives its cursors
 * only while the link is accepted, and its unread count is null even then.
 */
function participantOf(db: Database, side: Side, is_current_user: boolean): ChatParticipant {
  const { conversation_id, context_type, context_id } = side;
  const identity = { conversation_id, context_type, context_id, is_current_user };
  // As with the receipts of single messages: see `advanceReceipt`.
  if (!is_current_user && linkStatus(db, side) !== 'accepted') return identity;
  const sql = 'SELECT id FROM chat_message WHERE position = ?';
  // Clients know messages by id, while a side stores positions. A cursor that stands on no
  // existing message gives null.
  const idAt = (position: number) => db.get<{ id: string }>(sql, position)?.id ?? null;
  return {
    ...identity,
    last_read_message_id: idAt(side.read_position),
    last_delivered_message_id: idAt(side.delivered_position),
    last_read_message_date: side.read_at,
    unread_count: is_current_user ? countUnread(db, side) : null,
  };
}

/**
 * Doesn't check whether presence may be shown, so the caller must have asked `showsPresence`
 * first. It takes `is_online` from the finished identity, so that the two can't disagree within
 * one answer; `last_seen` is undefined for somebody with no recorded activity.
 */
function presenceOf(tools: Tools, side: Side, { is_online }: ChatIdentity): ChatPresence {
  const sql = 'SELECT seen_at FROM chat_presence WHERE context_id = ?';
  return {
    is_online,
    last_seen: tools.db.get<{ seen_at: string }>(sql, side.other_id)?.seen_at,
    in_chat: isInChat(tools, side.conversation_id, side.other_id),
  };
}

/** What the two work on, whether or not their conversation began with it. */
function opportunityOf(db: Database, side: Side) {
  const { source_type, title } = side;
  // A conversation that began with an application keeps its own title, even if the two have since
  // agreed on another job.
  if (source_type === 'application') return { source_type, title };
  // Either of the two may have applied to the other, hence both directions. Of several accepted
  // applications, the one decided last gives the title.
  const accepted = db.get<{ title: string }>(
    `SELECT job.title FROM job_application a JOIN job_request job ON job.id = job_id
     WHERE a.status = 'accettata' AND ((applicant_id = ?1 AND job_author_id = ?2)
       OR (applicant_id = ?2 AND job_author_id = ?1))
     ORDER BY decided_at DESC`,
    side.context_id,
    side.other_id,
  );
  return accepted ? { source_type: 'application', title: accepted.title } : { source_type, title };
}

/** All that an open conversation shows beside its messages. */
export function surroundingsOf(tools: Tools, context: Context, side: Side) {
  const { db } = tools;
  const status = linkStatus(db, side);
  const hasPresence = showsPresence(db, side, status);
  // An accepted link is not enough: the acting context must also be allowed to act. The three
  // capabilities below follow this one value.
  const can_message = status === 'accepted' && mayAct(context);
  const otherIdentity = otherIdentityOf(tools, side, status);
  const currentParticipant = participantOf(db, side, true);
  // The partner's participant is built from the partner's own row, since that is where their
  // cursors are kept.
  const otherParticipant = participantOf(db, otherSideOf(db, side), false);
  return {
    can_message,
    capabilities: { replies: can_message, shared_posts: can_message, media: can_message },
    presence_supported: hasPresence,
    presence: hasPresence ? presenceOf(tools, side, otherIdentity) : null,
    preferences: { ...preferencesOf(side), ...opportunityOf(db, side) },
    currentParticipant,
    otherParticipant,
    participants: [currentParticipant, otherParticipant],
    otherIdentity,
  };
}
