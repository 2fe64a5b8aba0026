/*
 * Defines the single read-only monitor call and the exact shape its reply must have. The queue
 * table is the common source: the reply check takes its keys and count names from it, and the
 * screen takes its titles. Replies that differ in any field are refused as a whole, so the view
 * never has to deal with a partial overview.
 */
import { call, type Operations } from '#backend/call.records.ts';
import { needed, rpc } from '#backend/operation.records.ts';
import {
  also,
  type Checked,
  count,
  distinct,
  exact,
  flag,
  mapOf,
  nullable,
  oneOf,
  text,
  trimmed,
  wholeList,
} from '#core/data/exact.ts';

/**
 * A count name added here becomes required in the reply at once, and needs a label in the view as
 * well.
 */
export const monitorQueues = {
  push: { title: 'Notifiche push', counts: ['queued', 'leased', 'failed'] },
  email: { title: 'Email delle ricerche salvate', counts: ['queued', 'leased', 'unknown'] },
  ephemeral_media: { title: 'Pulizia media Stories e Reel', counts: ['pending_delete'] },
  account_erasure: {
    title: 'Cancellazioni account',
    counts: ['requested', 'quiesced', 'frozen', 'files_deleted', 'data_deleted'],
  },
} as const;
export type MonitorQueueKey = keyof typeof monitorQueues;

/**
 * The pattern looks only at the start of the text, and Date.parse covers the rest:
 * '2026-13-05T10:00:00Z' fits the pattern but has no month 13, so it fails.
 */
const moment = also(text(1, 64, /^\d{4}-\d\d-\d\dT/), (time) => !Number.isNaN(Date.parse(time)));

/**
 * Equal length plus every name present means exactly the listed counts. For push, adding 'unknown'
 * gives 4 names against 3, and swapping 'failed' for 'unknown' keeps 3 but misses one; both fail.
 */
const queue = also(
  exact({
    key: oneOf(...(Object.keys(monitorQueues) as MonitorQueueKey[])),
    counts: mapOf(count),
    oldest_pending_at: nullable(moment),
  }),
  ({ key, counts }) =>
    Object.keys(counts).length === monitorQueues[key].counts.length &&
    monitorQueues[key].counts.every((name) => name in counts),
);
const catalogReview = oneOf('matched', 'drift', 'unapproved');

/**
 * Four entries with distinct keys out of four possible ones means that every queue appears exactly
 * once. The fields with a single allowed value pin the reply to this version, so a backend that
 * began to report cron runs would be refused until the check is changed too.
 */
export const adminMonitorOverview = exact({
  ok: oneOf(true),
  backend: oneOf('supabase'),
  mode: oneOf('admin_read_only'),
  schema_version: oneOf(1),
  generated_at: moment,
  queues: distinct(wholeList(queue, 4, 4), ({ key }) => key),
  automation: exact({
    flash: exact({ enabled: flag, digest_enabled: flag, expiring_enabled: flag }),
    cnel: exact({
      enabled: flag,
      state: oneOf('idle', 'queued', 'leased', 'unknown', 'completed'),
    }),
    ephemeral_cleanup: exact({ enabled: flag }),
  }),
  catalog: exact({ erasure: catalogReview, ephemeral: catalogReview, flash: catalogReview }),
  coverage: exact({
    runtime_errors: oneOf('not_collected'),
    external_delivery: oneOf('not_verified'),
    cron_runs: oneOf('not_collected'),
  }),
});
export type AdminMonitorOverview = Checked<typeof adminMonitorOverview>;

const refusal = 'INVALID_ADMIN_MONITOR_REQUEST';

/**
 * The account id must be 1 to 120 characters; here it is not required to be a UUID, as the market
 * requests demand.
 */
export const monitorCalls = {
  getOverview: call<{ expected_account_id: string }>(
    rpc('get_admin_monitor', refusal, [needed('expected_account_id', trimmed(1, 120), refusal)]),
  ).replies(adminMonitorOverview, 'INVALID_ADMIN_MONITOR_RECEIPT'),
};

export type AdminMonitorService = Operations<typeof monitorCalls>;
