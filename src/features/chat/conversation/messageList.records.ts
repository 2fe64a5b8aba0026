/*
 * Derives what a message list shows around its messages: day headings, runs of one author, the
 * unread divider, the last incoming message and the presence line. The functions keep no state,
 * and days follow the local time of the device. Dates that cannot be read lead to a fallback, not
 * to an error.
 */
import { formatDate } from '#core/display/format.ts';
import {
  type ChatMessage,
  type ChatParticipant,
  type ChatPresence,
  chatTimestampDate,
  parseChatTimestamp,
} from '../sync/chat.records.ts';

/**
 * For comparing, not for display: months count from 0, so 3 March 2026 gives 2026-2-3.
 */
export function chatDayKey(written: string): string {
  const date = chatTimestampDate(written);
  return date ? `${date.getFullYear()}-${date.getMonth()}-${date.getDate()}` : 'unknown';
}

/**
 * Copies the date first, since setHours would change the caller's.
 */
const midnight = (date: Date) => new Date(date).setHours(0, 0, 0, 0);
const weekdays = ['domenica', 'lunedì', 'martedì', 'mercoledì', 'giovedì', 'venerdì', 'sabato'];

export function chatDayLabel(written: string, now = new Date()): string {
  const date = chatTimestampDate(written);
  if (!date) return '';
  // Rounded, since the day of a clock change has 23 or 25 hours.
  const days = Math.round((midnight(now) - midnight(date)) / 86_400_000);
  // 0 and 1 pick a word, 2 to 6 fall through to the weekday. So does a day ahead: -1 finds nothing
  // in the array.
  if (days < 7) return ['Oggi', 'Ieri'][days] ?? weekdays[date.getDay()]!;
  return formatDate(date, 'long').replace(` ${now.getFullYear()}`, '');
}

/**
 * Without an author id the message id takes its place, so that unknown authors are not merged into
 * one run.
 */
const messageAuthorKey = (message: ChatMessage) =>
  `${message.author_context_type ?? 'unknown'}:${message.author_context_id ?? message.id}`;

function areGrouped(first: ChatMessage | undefined, second: ChatMessage | undefined): boolean {
  if (!first || !second || messageAuthorKey(first) !== messageAuthorKey(second)) return false;
  const from = parseChatTimestamp(first.created_date);
  const to = parseChatTimestamp(second.created_date);
  // Five minutes, the limit included, between neighbours: a whole run may last longer.
  return from !== 0 && to !== 0 && Math.abs(to - from) <= 300_000;
}

/** Days in the order of the list, and within each the runs of one author. */
export function groupByDay(messages: readonly ChatMessage[], today = Date.now()) {
  const days: { key: string; messages: ChatMessage[] }[] = [];
  for (const message of messages) {
    const key = chatDayKey(message.created_date);
    // Looks at the last day only, so a list out of order would open the same day twice.
    if (days.at(-1)?.key !== key) days.push({ key, messages: [] });
    days.at(-1)!.messages.push(message);
  }
  return days.map(({ key, messages: day }) => ({
    key,
    label: chatDayLabel(day[0]!.created_date, new Date(today)),
    entries: day.map((message, index) => ({
      message,
      isFirstInGroup: !areGrouped(day[index - 1], message),
      isLastInGroup: !areGrouped(message, day[index + 1]),
    })),
  }));
}

/** Up to when this side had read, if it has something to read; else 0. */
export const unreadSince = (me: ChatParticipant): number =>
  me.unread_count ? parseChatTimestamp(me.last_read_message_date ?? me.last_read_date) : 0;

/** The first message that the other party wrote after that. */
export function firstUnreadId(messages: readonly ChatMessage[], since: number): string | null {
  const isUnread = (message: ChatMessage) =>
    !message.is_mine && parseChatTimestamp(message.created_date) > since;
  return since ? (messages.find(isUnread)?.id ?? null) : null;
}

/**
 * Strictly false: a message without is_mine is not acknowledged, though firstUnreadId does count
 * it as the other party's.
 */
export const lastIncomingId = (messages: readonly ChatMessage[] | undefined) =>
  messages?.findLast((message) => message.is_mine === false)?.id ?? null;

export function presenceLabel(presence: ChatPresence | null | undefined, now = new Date()): string {
  if (presence?.is_online) return 'Online';
  const seen = chatTimestampDate(presence?.last_seen);
  if (!seen) return 'Offline';
  return midnight(seen) === midnight(now)
    ? `Ultimo accesso alle ${formatDate(seen, 'time')}`
    : `Ultimo accesso ${seen.toLocaleDateString('it-IT', { day: '2-digit', month: 'short' })}`;
}
