/*
 * Defines the calls for the inbox and the notification preferences, from the fields sent to the
 * check of the reply. Requests are put together from small parts that each read the command and
 * return some of the fields; every inbox request begins with the recipient. `isSettledBy` judges a
 * change by the list itself, for when there is no reply to go by.
 */
import { call, type Operations } from '#backend/call.records.ts';
import { passed } from '#backend/commandParts.records.ts';
import { notMigrated, part, rpc } from '#backend/operation.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import { checkReply, having, integer, oneOf, text } from '#core/data/exact.ts';
import { isContextType } from '#core/identity/scope.ts';
import {
  type NotificationInbox,
  validateNotificationInbox,
} from '#core/routing/notificationLinks.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import {
  isNotificationPreferences,
  type NotificationPreferences,
  notificationPreferenceKeys,
} from '../preferences/preferences.records.ts';

export const inboxSize = 100;
export const inboxActions = ['mark_read', 'mark_unread', 'archive', 'clicked'] as const;
export type InboxAction = (typeof inboxActions)[number];
export type InboxChange =
  { action: InboxAction; notification_id: string } | { action: 'mark_read'; ids: string[] };

/** Whether the list shows what was asked for, though its reply was lost. A tap also had to open something. */
export function isSettledBy({ items }: NotificationInbox, change: InboxChange): boolean {
  const ids = 'ids' in change ? change.ids : [change.notification_id];
  // null equals neither true nor false, so an archived or clicked item counts as settled only once
  // its id has left the list. For marking, an id that is no longer listed doesn't stand in the
  // way.
  const wanted = { mark_read: true, mark_unread: false, archive: null, clicked: null };
  return items.every(({ id, is_read }) => !ids.includes(id) || is_read === wanted[change.action]);
}

/**
 * An update of 0 items is a valid receipt too.
 */
export const inboxReceipt = having({ success: oneOf(true), updated: integer(0, inboxSize) });
export const checkMarkReadReceipt = (data: unknown) =>
  checkReply(inboxReceipt, data, 'INVALID_INBOX_RECEIPT');

/**
 * Accepts the context under either pair of names, the plain one first. `??` passes over only null
 * and undefined, so a blank `context_id` is refused and not replaced by the actor's.
 */
const recipient = part([], (command) => {
  const context_type = command.context_type ?? command.actor_context_type;
  const context_id = command.context_id ?? command.actor_context_id;
  if (!isContextType(context_type) || typeof context_id !== 'string' || !context_id.trim()) {
    throw createBackendError(400, 'INVALID_CONTEXT');
  }
  return { context_type, context_id };
});
const listing = part([], ({ limit = 80, include_archived = false }) => ({
  action: 'list',
  limit,
  include_archived,
}));
/**
 * `id` stands in for a missing `notification_id`. With neither, the field is left out, as for a
 * change that carries `ids`.
 */
const changing = part([], ({ action = 'mark_read', id, notification_id = id }) =>
  notification_id === undefined ? { action } : { action, notification_id },
);
const inbox = (...parts: (typeof recipient)[]) =>
  rpc('manage_notification_inbox', 'INVALID_CONTEXT', [recipient, ...parts], { members: 'any' });

const wrongPreferences = 'INVALID_NOTIFICATION_PREFERENCES';
const switches = part(
  notificationPreferenceKeys,
  ({ expected_account_id: _account, ...chosen }) => {
    // The account id was taken out above, so it neither counts as a switch nor fails the boolean
    // test. A command without any switch is refused.
    const values = Object.values(chosen);
    if (values.length === 0 || values.some((value) => typeof value !== 'boolean')) {
      throw createBackendError(400, wrongPreferences);
    }
    return { notification_preferences: chosen };
  },
);

/**
 * The inbox reply is checked against the recipient read from the command by the same part that
 * builds the request, so both agree on the context. For preferences, a switch that wasn't sent is
 * compared with itself and passes; one sent as false but stored as true makes the reply fail.
 */
export const notificationCalls = {
  getNotifications: call<ProfileTarget & { limit?: number; include_archived?: boolean }>(
    inbox(listing),
  ).readsWith((data, command) =>
    validateNotificationInbox(data, {
      isReady: true,
      ...(recipient.read({ ...command }, {}) as ProfileTarget),
    }),
  ),
  updateNotifications: call<ProfileTarget & InboxChange>(inbox(changing, passed('ids'))).readsWith(
    checkMarkReadReceipt,
  ),
  updatePreferences: call<Partial<NotificationPreferences>>(
    rpc('update_current_account', wrongPreferences, [switches]),
  )
    .replies(
      having({ id: text(1), notification_preferences: isNotificationPreferences }),
      'PREFERENCES_NOT_CONFIRMED',
    )
    .where(({ notification_preferences: stored }, sent) =>
      notificationPreferenceKeys.every((key) => (sent[key] ?? stored[key]) === stored[key]),
    ),
  // No page registers a device for push messages yet.
  ...notMigrated(
    ['recordInteraction', 'getPushPublicKey', 'registerPushDevice', 'sendQueuedPushNotifications'],
    () => 'NOTIFICATION_NOT_MIGRATED',
  ),
};
export type NotificationOperations = Operations<typeof notificationCalls>;
