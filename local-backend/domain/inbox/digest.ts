import {
  type Digest,
  type DigestMetric,
  forEachMetric,
  metricCap,
} from '#features/notifications/digest/digest.records.ts';
import type { Actors } from '../../core/actors.ts';
import { newId, type Tools } from '../../core/tools.ts';
import { countUnread } from './items.ts';

type Call = Tools & Actors['context'];

function countNow(call: Call): Record<DigestMetric, number> {
  const { db, context } = call;
  const count = (rows: string) =>
    db.get<{ count: number }>(`SELECT count(*) AS count FROM ${rows}`, context.id)!.count;
  return {
    connections: count('network_circle WHERE context_id = ?'),
    connection_requests: count(`network_connection WHERE asked_id = ? AND status = 'pending'`),
    radar_saved: count(`(SELECT target_id FROM network_follow WHERE follower_id = ?1
      UNION SELECT worker_id FROM radar_pipeline WHERE company_id = ?1)`),
    applications: count('job_application WHERE ? IN (applicant_id, job_author_id)'),
    unread_signals: countUnread(call),
  };
}

export function generateDigest(call: Call): void {
  const { db, account, context, now } = call;
  db.run(
    'INSERT OR REPLACE INTO notification_digest VALUES (?, ?, ?, ?, ?)',
    account.id,
    context.id,
    newId(),
    countNow(call),
    now,
  );
}

export function lastDigest({ db, account, context }: Call): Digest | null {
  const row = db.get<{ id: string; counts: string; generated_at: string }>(
    'SELECT * FROM notification_digest WHERE account_id = ? AND context_id = ?',
    account.id,
    context.id,
  );
  if (!row) return null;
  const counts: Record<DigestMetric, number> = JSON.parse(row.counts);
  return {
    id: row.id,
    context_type: context.type,
    context_id: context.id,
    generated_at: row.generated_at,
    as_of: row.generated_at,
    status: 'ready',
    opened_at: null,
    metrics: forEachMetric((key) => Math.min(counts[key], metricCap)),
    insights: {
      counts_exact: forEachMetric((key) => counts[key] <= metricCap),
      metric_cap: metricCap,
      source: 'authorized_context_entities',
      narrative_generated: false,
    },
  };
}
