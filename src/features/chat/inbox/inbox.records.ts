import { dayMs } from '#core/data/time.ts';
import { formatDate, parseInstant } from '#core/display/format.ts';

export interface ChatParty {
  context_type?: string | null;
  context_id?: string | null;
  name?: string | null;
  alias?: string | null;
  avatar_asset_id?: string | null;
  photo?: string | null;
  avatar?: string | null;
  is_verified?: boolean | null;
  is_online?: boolean | null;
}

/** What the list of conversations shows of one. */
export interface ConversationSummary {
  id: string;
  otherIdentity?: ChatParty | null;
  last_message?: string | null;
  last_message_date?: string | null;
  last_message_status?: string | null;
  last_message_sender_context_type?: string | null;
  last_message_sender_context_id?: string | null;
  hasUnread?: boolean | null;
  unreadCount?: number | null;
  isPinned?: boolean | null;
  isMuted?: boolean | null;
  isArchived?: boolean | null;
  is_disconnected?: boolean | null;
  connection_status?: string | null;
}

export const CONVERSATION_FILTERS = [
  { value: 'all', label: 'Tutte' },
  { value: 'unread', label: 'Non lette' },
  { value: 'pinned', label: 'In evidenza' },
] as const;
export type ConversationFilter = (typeof CONVERSATION_FILTERS)[number]['value'] | 'archived';

const ended = ['removed', 'cancelled', 'rejected', 'blocked'];

export const isUnread = ({ hasUnread, unreadCount }: ConversationSummary) =>
  hasUnread === true || (unreadCount ?? 0) > 0;

export const isDisconnected = ({ is_disconnected, connection_status }: ConversationSummary) =>
  is_disconnected === true || ended.includes(connection_status ?? '');

/** Whether whoever acts now wrote last. */
export const isOwnLast = (chat: ConversationSummary, { context_type, context_id }: ChatParty) =>
  chat.last_message_sender_context_type === context_type &&
  chat.last_message_sender_context_id === context_id;

/** What an archived conversation holds back counts for nothing. */
export const countUnread = (chats: readonly ConversationSummary[]) =>
  chats.reduce((sum, chat) => sum + (chat.isArchived ? 0 : (chat.unreadCount ?? 0)), 0);

export function filterConversations<C extends ConversationSummary>(
  chats: readonly C[],
  filter: ConversationFilter,
): C[] {
  return chats.filter((chat) => {
    if (chat.isArchived || filter === 'archived') return chat.isArchived && filter === 'archived';
    if (filter === 'unread') return (chat.unreadCount ?? 0) > 0;
    return filter === 'all' || chat.isPinned;
  });
}

/** 14:05, Ieri, lun, 05/03 */
export function conversationTimeLabel(value: string | null | undefined, now = new Date()): string {
  const date = parseInstant(value);
  if (!date) return '';
  const midnight = new Date(now).setHours(0, 0, 0, 0);
  const daysBefore = Math.ceil((midnight - date.getTime()) / dayMs);
  if (daysBefore <= 0) return formatDate(date, 'time');
  if (daysBefore === 1) return 'Ieri';
  return formatDate(date, daysBefore <= 6 ? 'weekday' : 'dayAndMonth');
}
