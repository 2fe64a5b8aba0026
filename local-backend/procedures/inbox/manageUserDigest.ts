/*
 * Reads or generates the digest of the acting account in its context. Generating stores a digest,
 * and receipt reads it back through lastDigest, so both actions answer in the same shape. A
 * generate repeated with the same mutation_id goes to again and not to the handler.
 */
import { attemptId, either, exact, oneOf } from '#core/data/exact.ts';
import {
  type DigestReceipt,
  digestReceipt,
} from '#features/notifications/digest/digest.records.ts';
import type { Actors } from '../../core/actors.ts';
import { defineProcedure } from '../../core/procedure.ts';
import type { Tools } from '../../core/tools.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { generateDigest, lastDigest } from '../../domain/inbox/digest.ts';

const command = either(
  exact({ ...actingMembers, action: oneOf('get') }),
  exact({ ...actingMembers, action: oneOf('generate'), mutation_id: attemptId }),
);

const receipt = (call: Tools & Actors['context'], replayed: boolean): DigestReceipt => ({
  ok: true,
  function_version: 'supabase-context-digest-v1',
  context_type: call.context.type,
  context_id: call.context.id,
  scope: 'account_context',
  metric_window: 'cumulative_current',
  can_generate: true,
  replayed,
  digest: lastDigest(call),
});

export default defineProcedure({
  name: 'manage_user_digest',
  actor: 'context',
  accepts: command,
  // The summary is the account's own, whatever its role.
  anyRole: true,
  // A get has no key, so it is not treated as a repeat and reads afresh.
  idempotency: (payload) => (payload.action === 'generate' ? payload.mutation_id : null),
  check: digestReceipt,
  handler(call) {
    if (call.payload.action === 'generate') generateDigest(call);
    return receipt(call, false);
  },
  // Nothing of the first reply is kept. A replay calls lastDigest again and carries whatever that
  // gives at the time.
  remember: () => ({}),
  again: (call) => receipt(call, true),
});
