/*
 * Shows an admin the open privacy requests and prepares a single one. The queue leaves out the
 * admin's own affairs. The other two actions load one open request, check that the person who
 * asked still owns the context, and take an inventory of its data. A plan goes further than an
 * inventory: it accepts deletions only and adds a digest.
 */
import { either, exact, oneOf, text } from '#core/data/exact.ts';
import { reviewQueue, reviewResult } from '#features/settings/privacy/privacy.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { digestOf } from '../../core/signing.ts';
import { ownAffairs, refuseOwnAffair } from '../../domain/admin/decisions.ts';
import { contextsOf } from '../../domain/contexts.ts';
import { takeInventory } from '../../domain/privacy/inventory.ts';
import type { RequestRow } from '../../domain/privacy/requests.ts';

const command = either(
  exact({ action: oneOf('admin_queue') }),
  exact({ action: oneOf('admin_inventory', 'admin_plan'), request_id: text(1, 120) }),
);
const reply = either(reviewQueue, reviewResult);

/** Reads only: no action of it deletes, suspends or blocks anything. */
export default defineProcedure({
  name: 'manage_privacy_admin_request',
  actor: 'admin',
  accepts: command,
  check: reply,
  handler(call) {
    const { db, account, payload } = call;
    const ok = true as const;
    if (payload.action === 'admin_queue') {
      // ownAffairs is SQL text that holds the placeholder for account.id; the outer query has none
      // of its own.
      const requests = db.all(
        `SELECT id, context_type, request_type FROM privacy_request
         WHERE is_open AND id NOT IN (${ownAffairs}) ORDER BY rowid`,
        account.id,
      );
      return { ok, requests };
    }
    // A closed request gets the same 404 as an unknown one.
    const request =
      db.get<RequestRow>(
        'SELECT * FROM privacy_request WHERE is_open AND id = ?',
        payload.request_id,
      ) ?? refuse(404, 'request_not_found');
    // The queue hides the admin's own affairs, but their id can still be sent here directly, so
    // the check is needed again.
    refuseOwnAffair(call, request.id);
    const { account_id, context_id } = request;
    // A company's rows are not the data of one member who asks.
    const context = contextsOf(db, account_id).find(({ id }) => id === context_id);
    // If the account no longer has this context, context is undefined and the request is refused
    // here as well.
    if (context?.role !== 'owner') refuse(409, 'ownership_not_verified');

    // A worker's data is looked up by context and by account. For a company the account id is left
    // out, so the owner's personal rows are not counted.
    const inventory = takeInventory(
      db,
      context.type === 'worker' ? [context_id, account_id] : [context_id],
    );
    if (payload.action === 'admin_inventory') return { ok, ...inventory };
    if (request.request_type !== 'deletion') refuse(409, 'not_a_deletion');
    // The digest covers the request's id and the whole inventory, so a count that has changed
    // since gives another digest.
    return { ok, ...inventory, digest: digestOf(JSON.stringify([request.id, inventory])) };
  },
});
