import notifications from '../../channels/notifications.ts';
import type { Tools } from '../../core/tools.ts';
import { linkStatus, type Side } from './conversations.ts';
import { announceChat } from './hints.ts';
import { countUnread } from './messages.ts';
import { announceUnreadChat } from './waiting.ts';

const incoming = 'conversation_id = ?2 AND author_id <> ?3 AND position <= ?4';
const stamps = {
  delivered: `UPDATE chat_message SET delivered_at = ?1 WHERE delivered_at IS NULL AND ${incoming}`,
  read: `UPDATE chat_message SET read_at = ?1, delivered_at = ifnull(delivered_at, ?1)
    WHERE read_at IS NULL AND ${incoming}`,
};

/**
 * Moves a side's cursor forward, never back, and gives how many messages that reached. One that
 * reaches none sends no hint: two open windows would wake each other for ever.
 */
export function advanceReceipt(
  tools: Tools,
  side: Side,
  mode: 'delivered' | 'read',
  position: number,
): number {
  const { db, now } = tools;
  // Whom somebody has left or blocked no longer learns when they look in.
  const isTold = linkStatus(db, side) === 'accepted';
  const unread = () =>
    mode === 'read' && position > side.read_position ? countUnread(db, side) : 0;
  const moved = isTold
    ? db.run(stamps[mode], now, side.conversation_id, side.context_id, position)
    : unread();
  if (moved === 0) return 0;
  db.update('chat_side', side.id, {
    delivered_position: Math.max(side.delivered_position, position),
    ...(mode === 'read' && {
      // What was read while the other side was not told has no stamp, and may be reached once more.
      read_position: Math.max(side.read_position, position),
      read_at: now,
      is_marked_unread: false,
    }),
  });
  if (mode === 'read') {
    settleNotices(tools, side);
    announceUnreadChat(tools, side.context_id);
  }
  announceChat(tools, side.context_id, ...(isTold ? [side.other_id] : []));
  return moved;
}

export function settleNotices({ db, hint }: Tools, side: Side): void {
  const settled = db.run(
    `UPDATE notification SET is_read = 1 WHERE recipient_context_type = ?
       AND recipient_context_id = ? AND type = 'new_message' AND entity_id = ? AND NOT is_read`,
    side.context_type,
    side.context_id,
    side.conversation_id,
  );
  if (settled) hint(notifications, side.context_id);
}
