import notifications from '../../channels/notifications.ts';
import type { Database } from '../../core/database.ts';
import type { Tools } from '../../core/tools.ts';
import { hasUnread } from './messages.ts';

const waiting = `SELECT 1 FROM chat_side WHERE context_id = ? AND is_listed
  AND NOT is_archived AND NOT is_muted AND (is_marked_unread OR ${hasUnread}) LIMIT 1`;

/** By context, what its list of notices said last: whoever reads that one doesn't hear the chat. */
const told = new WeakMap<Database, Map<string, boolean>>();

/** Whether something unread waits in a conversation that is neither archived nor silenced. */
export function tellOfUnreadChat(db: Database, contextId: string): boolean {
  const isWaiting = db.get(waiting, contextId) !== undefined;
  const said = told.get(db) ?? new Map<string, boolean>();
  told.set(db, said.set(contextId, isWaiting));
  return isWaiting;
}

/** After whatever may change that: the list is read again where it says something else by now. */
export function announceUnreadChat({ db, hint }: Tools, contextId: string): void {
  const said = told.get(db)?.get(contextId);
  if (said !== undefined && tellOfUnreadChat(db, contextId) !== said) {
    hint(notifications, contextId);
  }
}
