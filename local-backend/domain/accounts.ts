import { type Checked, exact, flag, mapOf, text, timestamp, uuid } from '#core/exact.ts';
import type { Database } from '../core/database.ts';

export const accountReply = exact({
  id: uuid,
  email: text(3, 254),
  role: text(1),
  account_erasure_pending: flag,
  notification_preferences: mapOf(flag),
  created_date: timestamp,
});

type AccountReply = Checked<typeof accountReply>;

export function accountRecord(db: Database, id: string): AccountReply {
  const row = db.get<Omit<AccountReply, 'notification_preferences'> & { preferences: string }>(
    `SELECT id, email, role, created_at AS created_date, notification_preferences AS preferences
     FROM auth_account WHERE id = ?`,
    id,
  )!;
  const { preferences, ...account } = row;
  return {
    ...account,
    account_erasure_pending: false,
    notification_preferences: JSON.parse(preferences),
  };
}
