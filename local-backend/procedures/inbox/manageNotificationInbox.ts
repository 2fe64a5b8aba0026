/*
 * Lists the inbox of the acting context or marks items in it. A listing returns the items with
 * their unread count and the mark for waiting chats. The other commands turn one id or several
 * into a single change for markItems, and the notifications channel gets a hint only if a row was
 * changed.
 */
import { also, either, exact, flag, integer, list, oneOf, record, text } from '#core/data/exact.ts';
import {
  inboxActions,
  inboxReceipt,
  inboxSize,
} from '#features/notifications/inbox/inbox.records.ts';
import notifications from '../../channels/notifications.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { tellOfUnreadChat } from '../../domain/chat/waiting.ts';
import { actingMembers, mayAct } from '../../domain/contexts.ts';
import { isSoundInbox, listItems, markItems } from '../../domain/inbox/items.ts';

const id = text(1, 120);
const listing = exact({
  ...actingMembers,
  action: oneOf('list'),
  limit: integer(1, inboxSize),
  include_archived: flag,
});
const one = exact({ ...actingMembers, action: oneOf(...inboxActions), notification_id: id });
const many = exact({ ...actingMembers, action: oneOf('mark_read'), ids: list(id, inboxSize, 1) });
const command = either(listing, either(one, many));
/**
 * Mark commands answer with the receipt; a listing is a record that must pass isSoundInbox.
 */
const reply = either(inboxReceipt, also(record, isSoundInbox));

export default defineProcedure({
  name: 'manage_notification_inbox',
  actor: 'context',
  accepts: command,
  anyRole: true,
  check: reply,
  handler(call) {
    const { context, payload, now, hint } = call;
    if (payload.action === 'list') {
      const items = listItems(call, payload.limit, payload.include_archived);
      // unread_count covers just the items in this reply: with 103 unread and a limit of 100 it is
      // 100.
      return {
        context_type: context.type,
        context_id: context.id,
        notifications: items,
        unread_count: items.filter(({ is_read }) => !is_read).length,
        // Nothing waits for a role that may not answer, nor could it ever take the mark away.
        has_unread_messages: tellOfUnreadChat(call.db, context.id) && mayAct(context),
      };
    }
    const { action } = payload;
    // archive passes only the time. Of the others, mark_unread clears is_read and the rest,
    // clicked among them, set it.
    const updated = markItems(
      call,
      'ids' in payload ? payload.ids : [payload.notification_id],
      action === 'archive' ? { archived_at: now } : { is_read: action !== 'mark_unread' },
    );
    if (updated > 0) hint(notifications, context.id);
    return { success: true as const, updated };
  },
});
