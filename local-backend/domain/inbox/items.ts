import type { PlainRecord } from '#core/data/guards.ts';
import { validateNotificationInbox } from '#core/routing/notificationLinks.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type { Database } from '../../core/database.ts';
import { type Context, mayAct } from '../contexts.ts';

/** The client's own check of a whole inbox. */
export function isSoundInbox(reply: PlainRecord): boolean {
  const { context_type, context_id } = reply as PlainRecord & ProfileTarget;
  try {
    validateNotificationInbox(reply, { isReady: true, context_type, context_id });
    return true;
  } catch {
    return false;
  }
}

interface InboxReader {
  db: Database;
  account: { id: string };
  context: Context;
}

/**
 * What somebody behind a block did before is put away until the block is lifted. Work that was agreed on is no
 * less important then.
 */
const isBehindBlock = `type NOT IN ('application_status', 'agreement_update')
  AND actor_context_id IN (SELECT other_id FROM network_wall WHERE context_id = ?2)`;

/** Who caused an item is never sent: some must stay anonymous, and the others say it in their text. */
const items = `SELECT id, recipient_context_type, recipient_context_id, type, title, message,
    entity_type, entity_id, metadata, created_at AS created_date, notification.rowid AS place,
    iif(${isBehindBlock}, 1, coalesce(own.is_read, notification.is_read)) AS is_read,
    coalesce(own.archived_at, notification.archived_at, iif(${isBehindBlock}, created_at, NULL))
      AS archived_at
  FROM notification
    LEFT JOIN notification_mark own ON notification_id = id AND own.account_id = ?3 AND type GLOB ?4
  WHERE recipient_context_type = ?1 AND recipient_context_id = ?2
    AND ifnull(notification.account_id, ?3) = ?3`;

/** The types that somebody marks for themselves alone: what they can't answer stays new for those who can. */
function markedAlone(context: Context): string {
  if (!mayAct(context)) return '*';
  return context.role === 'recruiter' ? 'company_verification' : '';
}

const readerValues = ({ account, context }: InboxReader) =>
  [context.type, context.id, account.id, markedAlone(context)] as const;

export function listItems(reader: InboxReader, limit: number, withArchived: boolean) {
  const rows = reader.db.all<PlainRecord & { metadata: string }>(
    `SELECT * FROM (${items}) WHERE ?5 OR archived_at IS NULL
     ORDER BY created_date DESC, place DESC LIMIT ?6`,
    ...readerValues(reader),
    withArchived,
    limit,
  );
  return rows.map(({ place: _place, ...row }) => ({
    ...row,
    is_read: row.is_read === 1,
    metadata: JSON.parse(row.metadata),
  }));
}

export function countUnread(reader: InboxReader): number {
  const sql = `SELECT count(*) AS count FROM (${items}) WHERE NOT is_read AND archived_at IS NULL`;
  return reader.db.get<{ count: number }>(sql, ...readerValues(reader))!.count;
}

type Mark = { is_read: boolean } | { archived_at: string };

/** How many changed. */
export function markItems(reader: InboxReader, ids: readonly string[], mark: Mark): number {
  const { db, account } = reader;
  const isRead = 'is_read' in mark ? mark.is_read : null;
  const changing = db.all<{ id: string; is_alone: number }>(
    `SELECT id, type GLOB ?4 AS is_alone FROM (${items})
     WHERE id IN (SELECT value FROM json_each(?5)) AND archived_at IS NULL AND is_read IS NOT ?6`,
    ...readerValues(reader),
    ids,
    isRead,
  );
  for (const { id, is_alone } of changing) {
    if (!is_alone) db.update('notification', id, mark);
    else {
      db.run(
        `INSERT INTO notification_mark VALUES (?1, ?2, ?3, ?4)
         ON CONFLICT DO UPDATE SET is_read = coalesce(?3, is_read), archived_at = ?4`,
        id,
        account.id,
        isRead,
        'archived_at' in mark ? mark.archived_at : null,
      );
    }
  }
  return changing.length;
}
