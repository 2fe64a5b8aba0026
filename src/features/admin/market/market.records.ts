/*
 * Defines what the market backend may reply and what may be asked of it, and derives the
 * TypeScript types from those same checks. Small field groups are combined into signals, memories
 * and simulations, which in turn make up the dashboard. Fields are checked one by one first, then
 * `also` adds rules that compare them. The calls at the end pair each request with the check for
 * its reply and the code used when that check fails.
 */
import { call, type Operations } from '#backend/call.records.ts';
import {
  also,
  anything,
  type Checked,
  count,
  distinct,
  exact,
  integer,
  nullable,
  oneOf,
  opportunityScope,
  uuidString,
  wholeList,
  dateTime,
} from '#core/data/exact.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { marketDecisionReasons, marketRequests, sourceKey } from './marketRequests.records.ts';

/** Smaller groups could be traced to their publishers. */
export const marketLimits = {
  rows: 50,
  minimum_opportunities: 5,
  minimum_publishers: 3,
  window_days: 30,
} as const;

export type MarketReason = keyof typeof marketDecisionReasons;
/**
 * Built from the label table, so a reason added there is accepted here and has a text to show.
 */
export const marketReason = oneOf(...(Object.keys(marketDecisionReasons) as MarketReason[]));

/**
 * Shared by simulations as well, so a simulation based on fewer than 5 opportunities is turned
 * down too.
 */
const group = {
  opportunity_scope: opportunityScope,
  opportunities: integer(marketLimits.minimum_opportunities),
};
const observed = {
  ...group,
  publishers: integer(marketLimits.minimum_publishers),
  source_key: sourceKey,
};
/**
 * Each publisher in a group has at least one opportunity in it, so 8 publishers for 7
 * opportunities cannot be right, though each number passes its own minimum.
 */
const isPossible = (seen: { publishers: number; opportunities: number }) =>
  seen.publishers <= seen.opportunities;

const signalMembers = exact(observed);
const signal = also(signalMembers, isPossible);
export type MarketSignal = Checked<typeof signal>;

/**
 * A memory's revision can only be 1, unlike a simulation's, which starts at 1 and may grow.
 */
const memoryMembers = exact({
  ...observed,
  id: uuidString,
  observed_at: dateTime,
  revision: oneOf(1),
});
const memory = also(memoryMembers, isPossible);
export type MarketMemory = Checked<typeof memory>;

const statuses = ['draft', 'approved', 'rejected', 'revoked'] as const;
/**
 * A plan cannot exceed what was observed: 8 planned on 7 opportunities fails. Reason and review
 * time are both null for a draft and both set for any other status, so an approved row without a
 * reason fails.
 */
const simulation = also(
  exact({
    ...group,
    id: uuidString,
    memory_id: uuidString,
    planned_count: integer(1),
    status: oneOf(...statuses),
    revision: integer(1),
    reason: nullable(marketReason),
    created_at: dateTime,
    reviewed_at: nullable(dateTime),
  }),
  (row) =>
    row.planned_count <= row.opportunities &&
    [row.reason, row.reviewed_at].every((value) => (value === null) === (row.status === 'draft')),
);
export type MarketSimulation = Checked<typeof simulation>;

/**
 * At most two signals, one per scope. Their count must equal stats.signals because that list is
 * complete; the other totals may exceed their lists, which stop at 50 rows. The limits must repeat
 * marketLimits exactly, so a backend using a 31-day window is rejected until both sides agree.
 */
export const marketDashboard = also(
  exact({
    ok: oneOf(true),
    generated_at: dateTime,
    mode: oneOf('advisory_only'),
    signals: distinct(wholeList(signal, 2), (row) => row.opportunity_scope),
    memories: wholeList(memory, marketLimits.rows),
    simulations: wholeList(simulation, marketLimits.rows),
    stats: exact({ signals: count, memories: count, drafts: count, approved: count }),
    limits: exact({
      rows: oneOf(marketLimits.rows),
      minimum_opportunities: oneOf(marketLimits.minimum_opportunities),
      minimum_publishers: oneOf(marketLimits.minimum_publishers),
      window_days: oneOf(marketLimits.window_days),
    }),
  }),
  ({ stats, signals }) => stats.signals === signals.length,
);
export type MarketDashboard = Checked<typeof marketDashboard>;

/**
 * 'remembered' answers the saving of a signal, which has no simulation status of its own.
 */
export const marketAck = exact({
  ok: oneOf(true),
  id: uuidString,
  revision: integer(1),
  status: oneOf('remembered', ...statuses),
});

/**
 * The revision sent back is the one the administrator saw, which lets a row changed in the
 * meantime be told apart.
 */
interface RowAsRead {
  id: string;
  expected_revision: number;
}
/** What an administrator asks for, before it has an id. */
export type MarketIntent =
  | { action: 'remember'; source_key: string }
  | (RowAsRead & { action: 'simulate'; planned_count: number })
  | (RowAsRead & { action: 'approve' | 'reject' | 'revoke'; reason: MarketReason });
export type MarketCommand = MarketIntent & Acting & { request_id: string };

/**
 * The audit export is the one reply whose content is not checked.
 */
export const marketCalls = {
  getDashboard: call<Acting>(marketRequests.getDashboard).replies(
    marketDashboard,
    'INVALID_MARKET_DASHBOARD',
  ),
  execute: call<MarketCommand>(marketRequests.execute).replies(marketAck, 'INVALID_MARKET_ACK'),
  exportAudit: call<Acting>(marketRequests.exportAudit).replies(anything, 'INVALID_REPLY'),
};
export type MarketService = Operations<typeof marketCalls>;
