/*
 * Sums up the open jobs of a recent window by scope and joins these signals with the stored
 * memories and simulations into one dashboard. `readMarketDashboard` calls `marketSignals` with
 * its own `now`, so the signals and `generated_at` agree on the time. Both functions only read.
 */
import {
  type MarketDashboard,
  marketLimits,
  type MarketSignal,
} from '#features/admin/market/market.records.ts';
import { day } from '../core/clock.ts';
import type { Moment } from './jobs/announcements.ts';
import { isOpen } from './jobs/search.ts';

/** The groups of public jobs that are large enough to name nobody. A key holds day and sizes. */
export function marketSignals({ db, now }: Moment): MarketSignal[] {
  // The reader is null, so no block between two parties hides a job here. A group must reach both
  // minimums: many jobs from too few authors stay out.
  const groups = db.all<Omit<MarketSignal, 'source_key'>>(
    `SELECT opportunity_scope, count(*) AS opportunities, count(DISTINCT author_id) AS publishers
     FROM job_request WHERE ${isOpen} AND created_at BETWEEN ?3 AND ?2
     GROUP BY opportunity_scope HAVING opportunities >= ?4 AND publishers >= ?5`,
    null,
    now,
    new Date(Date.parse(now) - marketLimits.window_days * day).toISOString(),
    marketLimits.minimum_opportunities,
    marketLimits.minimum_publishers,
  );
  // With 12 jobs by 5 authors the key ends in `:12:5`; it stays the same through a day until one
  // of the counts changes.
  return groups.map((group) => ({
    ...group,
    source_key: `${group.opportunity_scope}:${now.slice(0, 10)}:${group.opportunities}:${group.publishers}`,
  }));
}

export function readMarketDashboard({ db, now }: Moment): MarketDashboard {
  const signals = marketSignals({ db, now });
  // The lists stop at `marketLimits.rows`, whereas `stats` counts whole tables. Its aggregate
  // yields one row even without simulations, which is why the result is asserted.
  return {
    ok: true,
    generated_at: now,
    mode: 'advisory_only',
    signals,
    memories: db.all('SELECT * FROM market_memory ORDER BY rowid DESC LIMIT ?', marketLimits.rows),
    // Drafts first: one that fell off the list could never be decided.
    simulations: db.all(
      `SELECT s.*, opportunity_scope, opportunities
       FROM market_simulation s JOIN market_memory m ON m.id = s.memory_id
       ORDER BY status = 'draft' DESC, reviewed_at DESC, s.rowid DESC LIMIT ?`,
      marketLimits.rows,
    ),
    stats: db.get(
      `SELECT ? AS signals, (SELECT count(*) FROM market_memory) AS memories,
         count(*) FILTER (WHERE status = 'draft') AS drafts,
         count(*) FILTER (WHERE status = 'approved') AS approved
       FROM market_simulation`,
      signals.length,
    )!,
    limits: marketLimits,
  };
}
