/*
 * Records that the acting context is interested in a planned plan. The refusals come in a fixed
 * order, 403 for the role, 400 for the plan and 409 for an outdated grant version, and the row is
 * written after all three. The mutation_id serves as the idempotency key.
 */
import { exact, hash, text, uuidString } from '#core/data/exact.ts';
import { isPlannedPlan, premiumInterestAck } from '#features/settings/plans/plans.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { mayRequestInterest } from '../../domain/inbox/plans.ts';

const command = exact({
  ...actingMembers,
  expected_account_id: text(1, 120),
  plan_id: text(1, 80),
  mutation_id: uuidString,
  expected_grant_version: hash,
});

export default defineProcedure({
  name: 'register_premium_interest',
  actor: 'context',
  accepts: command,
  idempotency: ({ mutation_id }) => mutation_id,
  check: premiumInterestAck,
  handler({ db, context, payload, now }) {
    const { plan_id, mutation_id, context_type, context_id } = payload;
    if (!mayRequestInterest(context)) refuse(403, 'not_allowed');
    if (!isPlannedPlan(context.type, plan_id)) refuse(400, 'invalid_plan');
    // The expected version is the one get_premium_context_data gave out, so a difference means
    // that the rights have changed since then.
    if (payload.expected_grant_version !== context.authorityVersion) refuse(409, 'grant_changed');
    // Interest repeated under a new mutation_id is no error: OR IGNORE skips a row that would
    // break a unique key.
    db.run('INSERT OR IGNORE INTO premium_interest VALUES (?, ?, ?)', context.id, plan_id, now);
    return {
      ok: true as const,
      mutation_id,
      plan_id,
      requested: true as const,
      context_type,
      context_id,
    };
  },
});
