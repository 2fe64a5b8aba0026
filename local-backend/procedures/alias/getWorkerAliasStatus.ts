/*
 * Returns the alias of one of the caller's own worker profiles and when it last changed.
 */
import { exact, text, timestamp, uuid } from '#core/data/exact.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';

const asked = exact({ context_id: uuid });

export default defineProcedure({
  name: 'get_worker_alias_status',
  actor: 'account',
  accepts: asked,
  check: exact({ context_id: uuid, alias: text(3, 20), changed_at: timestamp }),
  // The account is part of the query, so a foreign profile, a company and a worker without an
  // alias all end in the same 404.
  handler: ({ db, account, payload }) =>
    db.get<{ context_id: string; alias: string; changed_at: string }>(
      `SELECT context_id, alias, changed_at FROM alias JOIN worker ON worker.id = context_id
       WHERE context_id = ? AND account_id = ?`,
      payload.context_id,
      account.id,
    ) ?? refuse(404, 'alias_not_found'),
});
