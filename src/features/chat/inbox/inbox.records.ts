/*
 * Sorts, filters, searches and labels the rows of the chat inbox without keeping any state. Both
 * searches first reduce a conversation to its other party through conversationIdentity. The
 * connection search then turns that party into a type-and-id key, so that somebody with a
 * conversation is not offered a second time. Archived conversations stay out of the unread total
 * and of every filter but their own.
 */
import { finderOf } from '#core/data/plain.ts';
import { dayMs } from '#core/data/time.ts';
import { formatDate, parseInstant } from '#core/display/format.ts';
import type { ChatIdentity, ConversationSummary } from '#features/chat/sync/chat.records.ts';
import type { ConnectionRow } from './connectionSearch.records.ts';

export interface ChatParty {
  context_type?: string | null;
  context_id?: string | null;
}

export const CONVERSATION_SWIPE_WIDTH = 82;

export const CONVERSATION_FILTERS = [
  { value: 'all', label: 'Tutte' },
  { value: 'unread', label: 'Non lette' },
  { value: 'pinned', label: 'In evidenza' },
] as const;
export type ConversationFilter = (typeof CONVERSATION_FILTERS)[number]['value'] | 'archived';

/**
 * Values of connection_status that count as disconnected even when the is_disconnected flag is not
 * set.
 */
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

/** Whoever silenced one wants to hear nothing of it here either. */
export const hasNewsInArchive = (chats: readonly ConversationSummary[]) =>
  chats.some((chat) => chat.isArchived && !chat.isMuted && isUnread(chat));

export function filterConversations<C extends ConversationSummary>(
  chats: readonly C[],
  filter: ConversationFilter,
): C[] {
  return chats.filter((chat) => {
    // An archived row passes only under 'archived', and under 'archived' nothing else passes. From
    // here on the row is not archived, so an archived pinned chat does not show under 'pinned'.
    if (chat.isArchived || filter === 'archived') return chat.isArchived && filter === 'archived';
    if (filter === 'unread') return (chat.unreadCount ?? 0) > 0;
    return filter === 'all' || chat.isPinned;
  });
}

/** The other party with one name for each thing. */
export function conversationIdentity(chat: ConversationSummary): ChatIdentity & { name: string } {
  // The nested identity wins and the flat other_* fields fill its gaps. The name falls back on an
  // empty string too, whereas is_online falls back only on null or undefined, so an explicit false
  // stands.
  const other = chat.otherIdentity ?? {};
  return {
    ...other,
    name: other.name || 'Utente',
    context_type: other.context_type ?? chat.other_context_type ?? null,
    context_id: other.context_id ?? chat.other_context_id ?? null,
    is_online: other.is_online ?? chat.other_is_online ?? false,
  };
}

/**
 * Type 'company' with id '7' gives 'company:7'. If either half is missing or empty the key is
 * null.
 */
export const conversationKey = ({ context_type, context_id }: ChatParty) =>
  context_type && context_id ? `${context_type}:${context_id}` : null;

/** People write aliases with the at sign, and without it. */
const aliasOf = ({ alias }: { alias?: string | null }) => alias && `@${alias}`;

/** Archived ones too. */
export function searchConversations(chats: readonly ConversationSummary[], query: string) {
  const finds = finderOf(query);
  return chats.filter((chat) => {
    const other = conversationIdentity(chat);
    return finds(other.name, aliasOf(other), chat.title, chat.last_message);
  });
}

/** Those with whom there is no conversation yet. */
export function searchConnections(
  connections: readonly ConnectionRow[],
  chats: readonly ConversationSummary[],
  query: string,
): ConnectionRow[] {
  const finds = finderOf(query);
  // Built from all the conversations given, not only those matching the query, so a connection is
  // left out even when its chat is not among the results.
  const known = new Set(chats.map((chat) => conversationKey(conversationIdentity(chat))));
  return connections
    .filter(({ other }) => !known.has(conversationKey(other)))
    .filter(({ other }) => finds(other.name, aliasOf(other), other.label))
    .sort((a, b) => (a.other.name ?? '').localeCompare(b.other.name ?? '', 'it'));
}

/** 14:05, Ieri, lun, 05/03 */
export function conversationTimeLabel(value: string | null | undefined, now = Date.now()): string {
  const date = parseInstant(value);
  if (!date) return '';
  const midnight = new Date(now).setHours(0, 0, 0, 0);
  // Counts local calendar days back from today's midnight. With today starting at 00:00, yesterday
  // 23:00 is 1/24 of a day before, rounded up to 1, 'Ieri'. Anything from midnight on gives 0 or
  // less and shows its time.
  const daysBefore = Math.ceil((midnight - date.getTime()) / dayMs);
  if (daysBefore <= 0) return formatDate(date, 'time');
  if (daysBefore === 1) return 'Ieri';
  // Stops at six days, because on the seventh the weekday would be the same as today's.
  return formatDate(date, daysBefore <= 6 ? 'weekday' : 'dayAndMonth');
}
