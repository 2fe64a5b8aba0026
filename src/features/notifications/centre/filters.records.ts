/*
 * Decides which inbox items the chosen filters let through and puts the rest under Italian day
 * headings. Grouping filters first, sorts what is left from newest to oldest, and then collects
 * the items of each heading. The period is a rolling window while the headings follow the local
 * calendar, so one `now` is handed to both steps.
 */
import type { InboxItem } from '#core/routing/notificationLinks.ts';
import {
  type CategoryId,
  isImportantNotification,
  notificationCategory,
  notificationNeedsAction,
} from './model.records.ts';

export interface NotificationFilters {
  sourceId: 'all' | CategoryId;
  quickState: 'all' | 'unread' | 'action';
  period: 'all' | 'today' | '7d' | '30d';
  advancedState: 'all' | 'read' | 'unread';
  importantOnly: boolean;
  type: string;
}

export const noAdvancedFilters = {
  period: 'all',
  advancedState: 'all',
  importantOnly: false,
  type: 'all',
} as const;
export const noFilters: NotificationFilters = {
  sourceId: 'all',
  quickState: 'all',
  ...noAdvancedFilters,
};

/**
 * The source and the quick state don't count: choosing only `sourceId: 'chat'` still gives false.
 */
export const hasAdvancedFilter = ({
  period,
  advancedState,
  importantOnly,
  type,
}: NotificationFilters) =>
  importantOnly || [period, advancedState, type].some((value) => value !== 'all');

const day = 86_400_000;
/** Counted back from now, not from midnight. */
const periodDays = { today: 1, '7d': 7, '30d': 30 };

export function filterNotifications(
  items: readonly InboxItem[],
  filters: NotificationFilters,
  now = Date.now(),
) {
  const { sourceId, quickState, period, advancedState, importantOnly, type } = filters;
  // An item must pass every condition, so 'unread' in one state and 'read' in the other leaves
  // nothing. An unreadable date parses to NaN and fails each period except 'all'.
  return items.filter(
    (item) =>
      (sourceId === 'all' || notificationCategory(item) === sourceId) &&
      (quickState !== 'unread' || !item.is_read) &&
      (quickState !== 'action' || notificationNeedsAction(item)) &&
      (advancedState === 'all' || item.is_read === (advancedState === 'read')) &&
      (!importantOnly || isImportantNotification(item)) &&
      (type === 'all' || item.type === type) &&
      (period === 'all' || Date.parse(item.created_date) >= now - periodDays[period] * day),
  );
}

const dayGroups = ['Oggi', 'Ieri', 'Questa settimana', 'Precedenti'] as const;

export function notificationDayGroup(created: string, now = Date.now()) {
  // `setHours` returns the timestamp of local midnight. Yesterday at 23:00 gives minus one hour,
  // hence 'Ieri'; an unreadable date gives NaN, fails each comparison and ends in 'Precedenti'.
  const sinceMidnight = Date.parse(created) - new Date(now).setHours(0, 0, 0, 0);
  if (sinceMidnight >= 0) return 'Oggi';
  if (sinceMidnight >= -day) return 'Ieri';
  // Six days before today's midnight: with today that makes seven days, not the calendar week.
  return sinceMidnight >= -6 * day ? 'Questa settimana' : 'Precedenti';
}

export function groupNotificationsByDay(
  items: readonly InboxItem[],
  filters: NotificationFilters,
  now = Date.now(),
) {
  const newestFirst = filterNotifications(items, filters, now).toSorted(
    (a, b) => Date.parse(b.created_date) - Date.parse(a.created_date),
  );
  // Filtering keeps the sorted order inside a group, and the groups follow `dayGroups`.
  return dayGroups
    .map((label) => ({
      label,
      items: newestFirst.filter(
        ({ created_date }) => notificationDayGroup(created_date, now) === label,
      ),
    }))
    .filter((group) => group.items.length > 0);
}
