import type { NoticeType } from '#core/routing/notificationLinks.ts';
import notifications from '../channels/notifications.ts';
import { newId, type Tools } from '../core/tools.ts';
import type { Party } from './contexts.ts';
import { isSoundInbox } from './inbox/items.ts';
import { isApart } from './network.ts';

export interface Notice {
  to: Party;
  /** The one account of a company's team that reads it, where it is no business of the others. */
  onlyFor?: string;
  /** The client chooses by it icon, category and what the notice opens. */
  type: NoticeType;
  title: string;
  message: string;
  /** Who caused it; nobody is told of what they did themselves, nor across a block unless it is agreed work. */
  by?: Party;
  entity?: { type: string; id: string };
  metadata?: Record<string, unknown>;
  /** For what can be taken back and done again, such as a like: told the first time only. */
  once?: true;
}

/** The switches of an account's settings, and the notices that each of them stops. */
const preferenceOf: Record<string, string> = {
  new_message: 'messages',
  flash_nearby: 'flash_nearby',
  flash_expiring: 'flash_expiring',
};

const told = `SELECT 1 FROM notification WHERE recipient_context_type = ?
  AND recipient_context_id = ? AND type = ? AND entity_id = ? AND actor_context_id = ?`;

export const clipped = (text: string, most: number) =>
  text.length > most ? `${text.slice(0, most - 1).toWellFormed()}…` : text;

/** Behind a block, too, they work for each other: whoever heard nothing would come in vain, or never be paid. */
const isAgreedWork = ({ type, metadata }: Notice) =>
  type === 'agreement_update' ||
  (type === 'application_status' && metadata?.status === 'accettata');

/**
 * The one way into an inbox. Notices about an `opportunity_signal` or a `practical_test_result` have
 * fixed texts and metadata: see `notificationLinks.ts` of the client.
 */
export function notify({ db, now, hint }: Tools, notice: Notice): void {
  const { to, onlyFor, type, title, message, by, entity, metadata = {}, once } = notice;
  if (by && (by.id === to.id || (!isAgreedWork(notice) && isApart(db, by.id, to.id)))) return;
  const preference = preferenceOf[type];
  if (preference && isSwitchedOff(db, to, preference)) return;
  const isTold = once && db.get(told, to.type, to.id, type, entity?.id, by?.id);
  if (isTold) return;
  const item = {
    id: newId(),
    recipient_context_type: to.type,
    recipient_context_id: to.id,
    type,
    title: clipped(title, 200),
    message: clipped(message, 2000),
    entity_type: entity?.type,
    entity_id: entity?.id,
    metadata,
  };
  // One item that the client refuses would hide the whole inbox from its owner.
  const inbox = { context_type: to.type, context_id: to.id, unread_count: 1 };
  if (
    !isSoundInbox({ ...inbox, notifications: [{ ...item, is_read: false, created_date: now }] })
  ) {
    throw new Error(`notify: the client refuses this ${type}`);
  }
  db.insert('notification', {
    ...item,
    account_id: onlyFor,
    actor_context_type: by?.type,
    actor_context_id: by?.id,
    created_at: now,
  });
  hint(notifications, to.id);
}

/** A company's notices follow its owner's settings. */
function isSwitchedOff(db: Tools['db'], { id }: Party, preference: string): boolean {
  const off = db.get<{ value: number }>(
    `SELECT notification_preferences ->> ? AS value FROM auth_account WHERE id = (
       SELECT account_id FROM worker WHERE id = ?
       UNION ALL SELECT account_id FROM company_member WHERE company_id = ? AND role = 'owner')`,
    preference,
    id,
    id,
  );
  return off?.value === 0;
}
