/*
 * Describes what a valid digest reply looks like and binds those rules to the call that gets or
 * generates it. The table of labels is the source of the metric keys, their type and the rules per
 * metric, so a metric is added or removed there. A reply must have the right shape, agree with
 * itself and belong to the context that was asked for.
 */
import { call, echoes } from '#backend/call.records.ts';
import {
  also,
  both,
  type Checked,
  contextType,
  exact,
  flag,
  integer,
  nullable,
  oneOf,
  type Rule,
  text,
  timestamp,
  uuidString,
} from '#core/data/exact.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { manageUserDigest } from './digestRequests.records.ts';

export const digestMetricLabels = {
  connections: 'Collegamenti',
  connection_requests: 'Richieste ricevute',
  radar_saved: 'Salvati nel Radar',
  applications: 'Candidature',
  unread_signals: 'Notifiche non lette',
};
export type DigestMetric = keyof typeof digestMetricLabels;
/**
 * Keeps the order of the labels, which is also the order on screen. The cast is needed because
 * `Object.keys` returns plain strings.
 */
export const digestMetricKeys = Object.keys(digestMetricLabels) as DigestMetric[];

/** Counting stops here, so only this number can stand for a higher one. */
export const metricCap = 101;

export const forEachMetric = <T>(make: (key: DigestMetric) => T) =>
  Object.fromEntries(digestMetricKeys.map((key) => [key, make(key)])) as Record<DigestMetric, T>;
const perMetric = <T>(rule: Rule<T>) => exact(forEachMetric(() => rule));

/** Its zone must be named; the database may write more than microseconds. */
const moment = both(text(1, 60, /T.*(?:Z|[+-]\d\d:\d\d)$/), timestamp);

const digestFields = exact({
  id: uuidString,
  context_type: contextType,
  context_id: text(1),
  generated_at: moment,
  as_of: moment,
  status: oneOf('ready', 'opened'),
  opened_at: nullable(moment),
  metrics: perMetric(integer(0, metricCap)),
  insights: exact({
    counts_exact: perMetric(flag),
    metric_cap: oneOf(metricCap),
    source: oneOf('authorized_context_entities'),
    narrative_generated: oneOf(false),
  }),
});
/**
 * Ties fields together that are valid one by one. 'opened' and an opening time must come together
 * or not at all, and an inexact count must equal the cap: 40 marked as inexact is rejected, 101 is
 * accepted.
 */
const digest = also(
  digestFields,
  ({ status, opened_at, metrics, insights }) =>
    (status === 'opened') === (opened_at !== null) &&
    digestMetricKeys.every((key) => insights.counts_exact[key] || metrics[key] === metricCap),
);
export type Digest = Checked<typeof digest>;

export const digestReceipt = exact({
  ok: oneOf(true),
  function_version: oneOf('supabase-context-digest-v1'),
  context_type: contextType,
  context_id: text(1),
  scope: oneOf('account_context'),
  metric_window: oneOf('cumulative_current'),
  can_generate: oneOf(true),
  replayed: flag,
  digest: nullable(digest),
});
export type DigestReceipt = Checked<typeof digestReceipt>;

const isSameContext = echoes('context_type', 'context_id');

/**
 * The context is compared twice, on the reply and on the digest inside it. A null digest is a
 * valid answer to 'get', when none exists, but not to 'generate'.
 */
export const digestCalls = {
  manageUserDigest: call<Acting & { action: 'get' | 'generate'; mutation_id?: string }>(
    manageUserDigest,
  )
    .replies(digestReceipt, 'INVALID_DIGEST_RECEIPT')
    .where(isSameContext)
    .where((reply, command) =>
      reply.digest ? isSameContext(reply.digest, command) : command.action === 'get',
    ),
};

export interface DigestService {
  getDigest(command: Acting): Promise<DigestReceipt>;
  generateDigest(command: Acting & { mutation_id: string }): Promise<DigestReceipt>;
}
