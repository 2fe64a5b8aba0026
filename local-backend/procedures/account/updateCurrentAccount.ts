/*
 * Lets an account change its own notification preferences and replies with the record read back
 * after the update.
 */
import { exact, flag, optional } from '#core/data/exact.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { accountRecord, accountReply } from '../../domain/accounts.ts';

const change = exact({
  notification_preferences: exact({
    flash_nearby: optional(flag),
    flash_expiring: optional(flag),
    messages: optional(flag),
  }),
});

export default defineProcedure({
  name: 'update_current_account',
  actor: 'account',
  accepts: change,
  check: accountReply,
  handler({ db, account, payload }) {
    const { notification_preferences } = accountRecord(db, account.id);
    // A flag left out of the request keeps its stored value, because Object.assign copies only the
    // keys that are present.
    Object.assign(notification_preferences, payload.notification_preferences);
    db.update('auth_account', account.id, { notification_preferences });
    return accountRecord(db, account.id);
  },
});
