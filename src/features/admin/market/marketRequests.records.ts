/*
 * Describes the requests to the market backend as lists of required parts, all for one remote
 * procedure. Layers add to each other: every request carries the account and context, every
 * command adds a request id, and commands on a stored row add its id and expected revision. The
 * command's action picks the list that applies.
 */
import { context } from '#backend/commandParts.records.ts';
import {
  always,
  byAction,
  needed,
  type OperationChoice,
  type Part,
  rpc,
} from '#backend/operation.records.ts';
import { integer, oneOf, type Rule, text, uuidString } from '#core/data/exact.ts';

/** Why an administrator decides as they do. */
export const marketDecisionReasons = {
  training_interest: 'Valutare una proposta formativa',
  insufficient_evidence: 'Elementi insufficienti',
  scope_not_suitable: 'Proposta non adatta',
  withdrawn: 'Decisione ritirata',
} as const;

const refusal = 'INVALID_MARKET_REQUEST';
const must = (name: string, rule: Rule<unknown>) => needed(name, rule, refusal);

const request = (...parts: readonly Part[]) =>
  rpc('manage_market_intelligence', refusal, [
    must('expected_account_id', uuidString),
    ...context(refusal),
    ...parts,
  ]);
const command = (...parts: readonly Part[]) => request(must('request_id', uuidString), ...parts);

const known = [must('id', uuidString), must('expected_revision', integer(1))];
/**
 * Approve, reject and revoke need the same parts and differ only in their action. Any of the four
 * reasons passes for each of them.
 */
const decision = command(...known, must('reason', oneOf(...Object.keys(marketDecisionReasons))));
/** An observation: its scope, its day and two numbers. */
export const sourceKey = text(0, undefined, /^(?:career|flash):\d{4}-\d{2}-\d{2}:\d+:\d+$/);

export const marketRequests = {
  getDashboard: request(always({ action: 'dashboard' })),
  exportAudit: request(always({ action: 'export_audit' })),
  execute: byAction(
    {
      remember: command(must('source_key', sourceKey)),
      simulate: command(...known, must('planned_count', integer(1))),
      approve: decision,
      reject: decision,
      revoke: decision,
    },
    refusal,
  ),
} satisfies Record<string, OperationChoice>;
