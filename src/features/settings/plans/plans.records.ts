/*
 * Defines what the Premium service may send and what it must get back. Requests are checked field
 * by field before the call, and replies are checked for shape, for agreement with the beta's rules
 * and for being about the context that was asked for. The types used by the page and the grid are
 * derived from the same checks, so a change to a check changes them too. `premiumCalls` joins the
 * two sides, and `PremiumService` is its type.
 */
import { call, echoes, type Operations } from '#backend/call.records.ts';
import { context } from '#backend/commandParts.records.ts';
import { check, needed, rpc } from '#backend/operation.records.ts';
import {
  also,
  type Checked,
  contextIdText,
  contextType,
  distinct,
  exact,
  flag,
  hash,
  integer,
  oneOf,
  text,
  uuidString,
  wholeList,
} from '#core/data/exact.ts';
import type { Acting } from '#core/identity/actingScope.ts';

/** In the order of their tiers. */
export function premiumPlanIds(type: unknown): readonly string[] {
  // The position in the list is the tier: for a worker, `worker_elite` at index 2 is tier 2.
  // `fitsTier` looks ids up this way.
  if (type === 'worker') return ['free', 'worker_pro', 'worker_elite'];
  // An unknown type yields an empty list, so no plan id is accepted for it.
  return type === 'company' ? ['free', 'company_pro', 'company_business'] : [];
}

/**
 * Dropping the first entry leaves the plans one can register interest in. For `worker`,
 * `worker_pro` passes, while `free` and `company_pro` do not.
 */
export const isPlannedPlan = (type: unknown, id: unknown) =>
  premiumPlanIds(type)
    .slice(1)
    .includes(id as string);

const availability = oneOf('active', 'planned');
const feature = exact({ key: text(1), label: text(1, 160), detail: text(0, 500), availability });
/**
 * Price, currency and billing period accept nothing but null, so a reply that carries a price
 * fails the check. Real prices need a change here before the page can show them.
 */
const plan = exact({
  id: text(1),
  context_type: contextType,
  name: text(1, 80),
  tier: integer(0, 2),
  status: availability,
  description: text(0, 500),
  features: wholeList(feature, 10),
  current: flag,
  requested: flag,
  price: oneOf(null),
  currency: oneOf(null),
  billing_period: oneOf(null),
});
export type Plan = Checked<typeof plan>;
export type PlanFeature = Checked<typeof feature>;

/**
 * The literals hold the reply to the free beta plan with billing off. A paid current plan or an
 * enabled provider makes the whole reply invalid, not just that field.
 */
const planData = exact({
  ok: oneOf(true),
  version: oneOf(1),
  context_type: contextType,
  context_id: text(1),
  grant_version: hash,
  current_plan: exact({
    id: oneOf('free'),
    status: oneOf('active'),
    source: oneOf('native_beta'),
    verified: oneOf(true),
  }),
  entitlements: distinct(wholeList(text(1))),
  plans: wholeList(plan, 3, 3),
  billing: exact({
    enabled: oneOf(false),
    provider: oneOf(null),
    paid_entitlements_supported: oneOf(false),
  }),
  permissions: exact({ can_request_interest: flag, can_manage_billing: oneOf(false) }),
});
export type PremiumPlanData = Checked<typeof planData>;

/** During the beta only the free plan is active: a reply that promises more is not shown. */
function fitsTier(one: Plan, tier: number, type: string): boolean {
  // Tier 0 must be active and current, and the higher tiers planned and not current, with their
  // features marked the same way. One active feature in a tier 1 plan is enough to reject the
  // reply.
  const status = tier === 0 ? 'active' : 'planned';
  return (
    one.id === premiumPlanIds(type)[tier] &&
    one.context_type === type &&
    one.tier === tier &&
    one.status === status &&
    one.current === (tier === 0) &&
    one.features.every((row) => row.availability === status)
  );
}

/**
 * Checks across fields what the shape alone cannot. The plans must stand in tier order, since the
 * index is taken as the tier, and the entitlements must equal the feature keys of the first plan
 * in the same order: `['a', 'b']` against `['b', 'a']` fails.
 */
export const premiumPlanData = also(
  planData,
  ({ context_type, plans, entitlements }) =>
    plans.every((one, tier) => fitsTier(one, tier, context_type)) &&
    JSON.stringify(entitlements) === JSON.stringify(plans[0]!.features.map(({ key }) => key)),
);

export const premiumInterestAck = exact({
  ok: oneOf(true),
  mutation_id: uuidString,
  plan_id: text(1),
  requested: oneOf(true),
  context_type: contextType,
  context_id: text(1),
});

/**
 * `mutation_id` identifies one request and must come back in the acknowledgement;
 * `expected_grant_version` is the version of the data the person was looking at.
 */
export interface PremiumInterestCommand extends Acting {
  plan_id: string;
  mutation_id: string;
  expected_grant_version: string;
}

const refusal = 'INVALID_PREMIUM_COMMAND';
/**
 * The fields that both calls share; the registering call adds its own after them.
 */
const acting = [needed('expected_account_id', contextIdText, refusal), ...context(refusal)];

/**
 * `echoes` ties a reply to its request: the named fields must match what was sent, so an
 * acknowledgement for another plan or context is not accepted. The last check on registering needs
 * two fields together, since whether a plan id is valid depends on the context type.
 */
export const premiumCalls = {
  getPremiumContextData: call<Acting>(rpc('get_premium_context_data', refusal, acting))
    .replies(premiumPlanData, 'INVALID_PREMIUM_RECEIPT')
    .where(echoes('context_type', 'context_id')),
  registerPremiumInterest: call<PremiumInterestCommand>(
    rpc('register_premium_interest', refusal, [
      ...acting,
      needed('plan_id', text(1), refusal),
      needed('mutation_id', uuidString, refusal),
      needed('expected_grant_version', hash, refusal),
      check(({ context_type, plan_id }) => isPlannedPlan(context_type, plan_id), refusal),
    ]),
  )
    .replies(premiumInterestAck, 'INVALID_PREMIUM_ACK')
    .where(echoes('mutation_id', 'plan_id', 'context_type', 'context_id')),
};
export type PremiumService = Operations<typeof premiumCalls>;
