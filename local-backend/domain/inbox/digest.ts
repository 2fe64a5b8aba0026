/*
 * Takes a snapshot of a context's figures and hands it out later. Generating counts everything
 * anew and stores the full numbers under the account and context; reading only parses that row, so
 * its figures are as old as `generated_at`. The cap is applied on reading, not on storing.
 */
import {
  type Digest,
  type DigestMetric,
  forEachMetric,
  metricCap,
} from '#features/notifications/digest/digest.records.ts';
import type { Actors } from '../../core/actors.ts';
import { newId, type Tools } from '../../core/tools.ts';
import { savedTalents } from '../radar/pipeline.ts';
import { countUnread } from './items.ts';

type Call = Tools & Actors['context'];

/** Whoever is followed, and the talents who still let the company see them. */
function savedOnRadar({ db, context: { id } }: Call): number {
  const sql = 'SELECT target_id FROM network_follow WHERE follower_id = ?';
  const followed = db.all<{ target_id: string }>(sql, id).map(({ target_id }) => target_id);
  const talents = (['career', 'flash'] as const).flatMap((path) => savedTalents(db, id, path));
  // The set counts a worker once, however often they turn up: with A and B followed, B saved for
  // career and B and C for flash, the result is 3.
  return new Set([...followed, ...talents.map(({ worker }) => worker.id)]).size;
}

function countNow(call: Call): Record<DigestMetric, number> {
  const { db, context } = call;
  // `rows` goes into the SQL as it stands, so pass fixed text only, with exactly one placeholder,
  // which takes the context's id.
  const count = (rows: string) =>
    db.get<{ count: number }>(`SELECT count(*) AS count FROM ${rows}`, context.id)!.count;
  return {
    connections: count('network_circle WHERE context_id = ?'),
    connection_requests: count(`network_connection WHERE asked_id = ? AND status = 'pending'`),
    radar_saved: savedOnRadar(call),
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

/**
 * Null until a digest has been generated for this account in this context.
 */
export function lastDigest({ db, account, context }: Call): Digest | null {
  const row = db.get<{ id: string; counts: string; generated_at: string }>(
    'SELECT * FROM notification_digest WHERE account_id = ? AND context_id = ?',
    account.id,
    context.id,
  );
  if (!row) return null;
  const counts: Record<DigestMetric, number> = JSON.parse(row.counts);
  // Were the cap 99, a count of 120 would be sent as 99 and marked as not exact, while a count of
  // 99 would still be exact.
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
