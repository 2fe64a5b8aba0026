/*
 * Describes the plans of the acting context. The stored interest rows and the context's type go
 * into plansOf, and the result is wrapped in a reply whose current plan is the constant 'free'.
 * The grant_version sent here has to come back in register_premium_interest, which compares it
 * with context.authorityVersion.
 */
import { exact, text } from '#core/data/exact.ts';
import { type PremiumPlanData, premiumPlanData } from '#features/settings/plans/plans.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { mayRequestInterest, plansOf } from '../../domain/inbox/plans.ts';

const question = exact({ ...actingMembers, expected_account_id: text(1, 120) });

export default defineProcedure({
  name: 'get_premium_context_data',
  actor: 'context',
  accepts: question,
  check: premiumPlanData,
  handler({ db, context }): PremiumPlanData {
    const requested = db.all<{ plan_id: string }>(
      'SELECT plan_id FROM premium_interest WHERE context_id = ?',
      context.id,
    );
    const plans = plansOf(
      context.type,
      requested.map(({ plan_id }) => plan_id),
    );
    // The entitlements are read from plans[0], so the order matters: plansOf has to put the plan
    // named in current_plan first, and an empty list would throw.
    return {
      ok: true,
      version: 1,
      context_type: context.type,
      context_id: context.id,
      grant_version: context.authorityVersion,
      current_plan: { id: 'free', status: 'active', source: 'native_beta', verified: true },
      entitlements: plans[0]!.features.map(({ key }) => key),
      plans,
      billing: { enabled: false, provider: null, paid_entitlements_supported: false },
      permissions: { can_request_interest: mayRequestInterest(context), can_manage_billing: false },
    };
  },
});
