/*
 * Lets a person list, file or cancel their own privacy requests, whatever their role. The three
 * actions reach the table through ownRequests or ownRequest, which limit them to the caller's
 * requests. Filing and cancelling may be repeated: the second call writes nothing and answers with
 * idempotent true.
 */
import { either, exact, oneOf, text } from '#core/data/exact.ts';
import { requestList, requestReceipt } from '#features/settings/privacy/privacy.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { newId } from '../../core/tools.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { ownRequest, ownRequests } from '../../domain/privacy/requests.ts';

const listing = exact({ ...actingMembers, action: oneOf('list') });
const asking = exact({
  ...actingMembers,
  action: oneOf('request'),
  request_type: oneOf('export', 'deletion'),
});
const cancelling = exact({ ...actingMembers, action: oneOf('cancel'), request_id: text(1, 120) });
const command = either(listing, either(asking, cancelling));
const reply = either(requestList, requestReceipt);

export default defineProcedure({
  name: 'manage_privacy_subject_request',
  actor: 'context',
  accepts: command,
  // Everybody has rights over their own data.
  anyRole: true,
  check: reply,
  handler(call) {
    const { db, account, context, payload, now } = call;
    const ok = true as const;
    if (payload.action === 'list') {
      return {
        ok,
        requests: ownRequests(call).map(({ id, request_type, status }) => ({
          id,
          request_type,
          status,
        })),
      };
    }
    if (payload.action === 'cancel') {
      const { id, status } = ownRequest(call, payload.request_id);
      // This has to come before the next check, which would refuse a repeated cancel with 409.
      if (status === 'cancelled') return { ok, idempotent: true };
      // Once a request has moved on from 'requested' it can no longer be withdrawn.
      if (status !== 'requested') refuse(409, 'request_in_progress');
      db.update('privacy_request', id, { status: 'cancelled' });
      return { ok, idempotent: false };
    }
    const { request_type } = payload;
    // An open request blocks a second one of its own type only: with an export open, another
    // export adds no row, but a deletion does.
    const idempotent = ownRequests(call).some(
      (one) => one.is_open && one.request_type === request_type,
    );
    if (!idempotent) {
      // No status is given, so the table itself has to start the row as 'requested', the value
      // that cancelling and the export both look for.
      db.insert('privacy_request', {
        id: newId(),
        account_id: account.id,
        context_type: context.type,
        context_id: context.id,
        request_type,
        created_at: now,
      });
    }
    return { ok, idempotent };
  },
});
