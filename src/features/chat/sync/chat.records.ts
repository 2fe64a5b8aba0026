import {
  also,
  arranged,
  type Checked,
  contextType,
  count,
  dateTime,
  distinct,
  flag,
  having,
  list,
  maybe,
  oneOf,
  text,
  wholeList,
} from '#core/data/exact.ts';
import { isRecord } from '#core/data/guards.ts';
import { readTimestamp } from '#core/data/time.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';

/*
 * The backend owns all of this: a change shows only through the next record that it sends. What the saved
 * list keeps of it is in `savedMessages.records.ts`.
 */

const id = text(1);
const words = maybe(text());
const mark = maybe(flag);
const time = maybe(dateTime);

const identity = having({
  context_type: maybe(contextType),
  context_id: words,
  name: words,
  display_name: words,
  alias: words,
  photo: words,
  avatar: words,
  avatar_asset_id: words,
  profile_path: words,
  is_verified: mark,
  is_online: mark,
  has_active_story: mark,
  has_unseen_story: mark,
});
/** The other party as a conversation shows it. Its context has a shorter name in some replies. */
const chatIdentity = arranged(identity, ({ type, id, ...reply }) => ({
  ...reply,
  context_type: reply.context_type ?? type,
  context_id: reply.context_id ?? id,
}));
export type ChatIdentity = Checked<typeof chatIdentity>;

const receiptStatus = oneOf('sending', 'error', 'sent', 'delivered', 'read');

/** Older replies call the other party `otherUser`, and some name its context beside it only. */
function withOtherIdentity(reply: Record<string, unknown>) {
  const { otherUser, other_context_type: type, other_context_id: id } = reply;
  const other = reply.otherIdentity ?? otherUser;
  if (!isRecord(other)) return reply;
  return { ...reply, otherIdentity: { ...other, type: other.type ?? type, id: other.id ?? id } };
}

const summary = having({
  id,
  title: words,
  otherIdentity: maybe(chatIdentity),
  other_context_type: maybe(contextType),
  other_context_id: words,
  other_is_online: mark,
  hasUnread: mark,
  unreadCount: maybe(count),
  isPinned: mark,
  isMuted: mark,
  isArchived: mark,
  last_message: words,
  last_message_date: time,
  last_message_status: maybe(receiptStatus),
  last_message_sender_context_type: words,
  last_message_sender_context_id: words,
  is_disconnected: mark,
  connection_status: words,
});
export const conversationSummary = arranged(summary, withOtherIdentity);
export type ConversationSummary = Checked<typeof conversationSummary>;

export const actorEcho = { actor_context_type: contextType, actor_context_id: id };

export const conversationPage = having({
  ...actorEcho,
  conversations: wholeList(conversationSummary),
  hasMore: mark,
  nextCursor: words,
});
export type ConversationPage = Checked<typeof conversationPage>;

export const personalMark = having({ value: flag, revision: count });

const message = having({
  id,
  conversation_id: id,
  content: text(),
  created_date: text(),
  is_mine: mark,
  author_context_type: maybe(contextType),
  author_context_id: words,
  status: maybe(receiptStatus),
  client_id: words,
  client_key: words,
  metadata: maybe(having({ client_temp_id: words })),
  optimistic: mark,
  media_type: maybe(oneOf('image', 'audio')),
  media_asset_id: words,
  /** Only older messages have their address in place of an asset. */
  media_url: words,
  reply_to_id: words,
  has_reply: mark,
  reply_to_content: words,
  reply_to_sender: words,
  shared_post_id: words,
  pin: maybe(personalMark),
  important: maybe(personalMark),
});
const textOr = (value: unknown) => (typeof value === 'string' ? value : '');
/** A message without words or time is shown without them. */
export const chatMessage = arranged(message, (reply) => ({
  ...reply,
  content: textOr(reply.content),
  created_date: readTimestamp(reply.created_date) ?? textOr(reply.created_date),
}));
export type ChatMessage = Checked<typeof chatMessage>;

const chatParticipant = having({
  conversation_id: words,
  context_type: maybe(contextType),
  context_id: words,
  is_current_user: mark,
  last_read_message_id: words,
  last_delivered_message_id: words,
  last_read_message_date: time,
  last_read_date: time,
  unread_count: maybe(count),
});
export type ChatParticipant = Checked<typeof chatParticipant>;

const chatPresence = having({ is_online: mark, last_seen: time, in_chat: mark });
export type ChatPresence = Checked<typeof chatPresence>;

export const historyPageSize = 50;

const messageWindow = {
  success: oneOf(true),
  ...actorEcho,
  /** Oldest first. */
  messages: distinct(wholeList(chatMessage), (message) => message.id),
  hasMore: flag,
  nextCursor: words,
};
export const chatMessagePage = having(messageWindow);
export type ChatMessagePage = Checked<typeof chatMessagePage>;

export const conversationPreferences = having({ isPinned: flag, isMuted: flag, isArchived: flag });

const bootstrap = having({
  ...messageWindow,
  can_message: mark,
  capabilities: maybe(having({ replies: mark, shared_posts: mark, media: mark })),
  presence_supported: mark,
  presence: maybe(chatPresence),
  preferences: maybe(
    having({ isPinned: mark, isMuted: mark, isArchived: mark, source_type: words, title: words }),
  ),
  currentParticipant: maybe(chatParticipant),
  otherParticipant: maybe(chatParticipant),
  participants: maybe(list(chatParticipant)),
  otherIdentity: maybe(chatIdentity),
});
export const conversationBootstrap = also(
  arranged(bootstrap, withOtherIdentity),
  ({ hasMore, nextCursor }) => !hasMore || Boolean(nextCursor),
);
export type ConversationBootstrap = Checked<typeof conversationBootstrap>;

/** The open conversation with its newest messages. */
export interface ConversationState extends ConversationBootstrap {
  id: string;
  messages_window: 'latest';
  snapshot_invalidated?: false;
}

/** Takes the place of a conversation that may no longer be shown. */
export const emptyConversationState = () => ({
  messages: [] as ChatMessage[],
  participants: [] as ChatParticipant[],
  currentParticipant: null,
  otherParticipant: null,
  otherIdentity: null,
  can_message: false,
  snapshot_invalidated: true as const,
});
export type CachedConversation = ConversationState | ReturnType<typeof emptyConversationState>;

/** What one synchronisation reads: every conversation, and the open one. */
export interface ChatSnapshot extends ConversationPage {
  inventory_complete: true;
  open_conversation: ConversationState | null;
  server_time: null;
  fallback: false;
}

export interface ConversationScope extends ProfileTarget {
  conversation_id: string;
}
interface AnyContext {
  context_type?: string | null;
  context_id?: string | null;
}

/** For `where`: the reply speaks for whoever asked. */
export const echoesActor = (
  reply: { actor_context_type?: unknown; actor_context_id?: unknown },
  scope: AnyContext,
) => reply.actor_context_type === scope.context_type && reply.actor_context_id === scope.context_id;

/** The cached state, if it is the current one of this conversation for this context. */
export function currentStateOf(
  cached: CachedConversation | null | undefined,
  conversationId: string | null,
  scope: AnyContext,
): ConversationState | null {
  if (!cached || cached.snapshot_invalidated) return null;
  return cached.id === conversationId && echoesActor(cached, scope) ? cached : null;
}

const dateAndTime = /^\d{4}-\d{2}-\d{2}[T ]\d{2}:\d{2}/;
const zone = /(?:z|[+-]\d{2}:?\d{2})$/i;

/** Milliseconds, or 0 for no time. The backend writes UTC, also where it names no zone. */
export function parseChatTimestamp(value: string | number | Date | null | undefined): number {
  let time = Number(value);
  if (typeof value === 'string') {
    const written = value.trim();
    const isZoneless = dateAndTime.test(written) && !zone.test(written);
    time = Date.parse(isZoneless ? `${written.replace(' ', 'T')}Z` : written);
  }
  return Number.isFinite(time) ? time : 0;
}

export function chatTimestampDate(value: Parameters<typeof parseChatTimestamp>[0]): Date | null {
  const time = parseChatTimestamp(value);
  return time ? new Date(time) : null;
}

export const messageClientKey = (message: Partial<ChatMessage>): string | null =>
  message.client_id || message.metadata?.client_temp_id || message.client_key || null;

export function isMessageMine(message: Partial<ChatMessage>, scope: AnyContext | null): boolean {
  if (typeof message.is_mine === 'boolean') return message.is_mine;
  return (
    Boolean(scope?.context_type && scope.context_id) &&
    message.author_context_type === scope?.context_type &&
    message.author_context_id === scope?.context_id
  );
}

const lastTime = (chat: ConversationSummary) => Date.parse(chat.last_message_date ?? '') || 0;

/** Pinned first, then the newest. */
export const compareConversations = (a: ConversationSummary, b: ConversationSummary) =>
  Number(b.isPinned === true) - Number(a.isPinned === true) ||
  lastTime(b) - lastTime(a) ||
  a.id.localeCompare(b.id);

/** Whether two records say the same. The chat's cache hands out new objects after every read. */
export const isSameRecord = (a: unknown, b: unknown) =>
  a === b || JSON.stringify(a) === JSON.stringify(b);
