/*
 * Returns the signed-in account's own record, even during an erasure, so a client can see that one
 * is pending.
 */
import { exact } from '#core/data/exact.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { accountRecord, accountReply } from '../../domain/accounts.ts';

export default defineProcedure({
  name: 'get_current_account',
  actor: 'account',
  duringErasure: true,
  accepts: exact({}),
  check: accountReply,
  handler: ({ db, account }) => accountRecord(db, account.id),
});
