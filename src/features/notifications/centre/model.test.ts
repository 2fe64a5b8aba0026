/*
 * Pins down the category rules, the priority sums, the difference between needing action and being
 * important, and the two ways of counting days. Items come from the inbox fixtures, and `now` is
 * passed in wherever the result depends on the clock.
 */
import { expect, it } from 'vitest';
import { inboxItem, requestItem } from '../inbox/inbox.fixtures.ts';
import { groupNotificationsByDay, noFilters, notificationDayGroup } from './filters.records.ts';
import {
  isImportantNotification,
  notificationCategory,
  notificationNeedsAction,
  notificationPriority,
  summarizeNotificationCategories,
} from './model.records.ts';

// The type 'x' matches no rule, so in those rows the entity decides alone. 'flash_nearby' about a
// 'job_request' checks the order: the flash rule must win over the one for opportunities.
it.each([
  ['x', 'opportunity_signal', 'radar'],
  ['x', ' Reel_Comment ', 'reels'],
  ['new_follower', null, 'connections'],
  ['flash_nearby', 'job_request', 'flash'],
  ['application_status', 'job_application', 'applications'],
  ['saved_search_alert', 'saved_search', 'opportunities'],
  ['agreement_update', 'work_agreement', 'applications'],
  ['company_inbound_request', 'company_inbound_request', 'opportunities'],
  ['company_ownership', null, 'profile'],
  ['x', 'practical_test_result', 'profile'],
  ['post_like', null, 'posts'],
  ['digest', null, 'system'],
])('%s about %s belongs to %s', (type, entity_type, category) => {
  expect(notificationCategory({ type, entity_type })).toBe(category);
});

it('puts what needs action before many unread items, and empty categories last', () => {
  // 1000 + 300 + 2 × 82 + 80 for the request, and 2 × 30 for a post like already read.
  expect([requestItem, inboxItem({ is_read: true })].map(notificationPriority)).toEqual([1544, 60]);
  const matches = Array.from({ length: 9 }, () => inboxItem({ type: 'job_match' }));
  // Even read, the request has 1464 against 570 for each unread match, so nine of them don't
  // overtake it.
  const request = { ...requestItem, is_read: true };
  const order = summarizeNotificationCategories([...matches, request]).map(({ id }) => id);
  // 'radar' and 'applications' are empty here and keep their order from the category table.
  expect(order.slice(0, 4)).toEqual(['connections', 'opportunities', 'radar', 'applications']);
});

it('asks for no action that it does not open', () => {
  // 'agreement_update' is an action type, so it can only come out false because this item has no
  // target.
  const informs = ['agreement_update', 'application_status'].map((type) => inboxItem({ type }));
  const items = [requestItem, ...informs];
  expect(items.map(notificationNeedsAction)).toEqual([true, false, false]);
  expect(items.map(isImportantNotification)).toEqual([true, true, true]);
});

it('filters by rolling days, but groups by the calendar', () => {
  // Built in local time, like the headings, so the test doesn't depend on the machine's time zone.
  const midnight = new Date(2026, 2, 5).getTime();
  const now = midnight + 10 * 3_600_000;
  const at = (time: number) => new Date(time).toISOString();
  expect(
    [at(midnight), at(midnight - 1), 'mai'].map((time) => notificationDayGroup(time, now)),
  ).toEqual(['Oggi', 'Ieri', 'Precedenti']);
  // With `now` at 10:00 these fall at 09:00 and 11:00 yesterday and 09:00 today. The period
  // 'today' drops the first but keeps the second, though both belong to 'Ieri'.
  const items = [25, 23, 1].map((hours) =>
    inboxItem({ id: `h${hours}`, created_date: at(now - hours * 3_600_000) }),
  );
  expect(groupNotificationsByDay(items, { ...noFilters, period: 'today' }, now)).toMatchObject([
    { label: 'Oggi', items: [{ id: 'h1' }] },
    { label: 'Ieri', items: [{ id: 'h23' }] },
  ]);
  expect(
    groupNotificationsByDay(items, { ...noFilters, quickState: 'unread', advancedState: 'read' }),
  ).toEqual([]);
});
