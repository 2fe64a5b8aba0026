/*
 * Puts together what a client reads about one account: its own row, the name from its worker
 * profile and the state of an open erasure. `accountReply` is both the rule of the reply and the
 * source of the type that `accountRecord` must return.
 */
import {
  type Checked,
  exact,
  flag,
  mapOf,
  nullable,
  optional,
  text,
  timestamp,
  uuid,
} from '#core/data/exact.ts';
import type { Database } from '../core/database.ts';
import { openErasure } from './erasure.ts';

export const accountReply = exact({
  id: uuid,
  email: text(3, 254),
  /** Null until a profile gives the account its name. */
  full_name: nullable(text()),
  role: text(1),
  account_erasure_pending: flag,
  account_erasure_job_id: optional(uuid),
  account_reset_pending: optional(flag),
  notification_preferences: mapOf(flag),
  created_date: timestamp,
});

type AccountReply = Checked<typeof accountReply>;

/** Every account carries all three, or the settings could not show them. */
const allSwitchedOn = { flash_nearby: true, flash_expiring: true, messages: true };

export function accountRecord(db: Database, id: string): AccountReply {
  // The id must belong to an existing account: without a row, taking it apart below throws.
  const row = db.get<Omit<AccountReply, 'notification_preferences'> & { preferences: string }>(
    `SELECT id, email, role, created_at AS created_date, notification_preferences AS preferences,
       (SELECT full_name FROM worker WHERE account_id = auth_account.id) AS full_name
     FROM auth_account WHERE id = ?`,
    id,
  )!;
  const { preferences, ...account } = row;
  const erasure = openErasure(db, id);
  // The job's id and the reset flag appear only while an erasure is open. Stored preferences win
  // over the defaults: {"messages":false} switches off messages and leaves both flash flags true.
  return {
    ...account,
    account_erasure_pending: erasure !== undefined,
    ...(erasure && {
      account_erasure_job_id: erasure.id,
      account_reset_pending: Boolean(erasure.is_reset),
    }),
    notification_preferences: { ...allSwitchedOn, ...JSON.parse(preferences) },
  };
}
