import { exact, optional, text } from '#core/data/exact.ts';
import { dayMs } from '#core/data/time.ts';
import { analyticsPeriod } from '#features/company-management/figures/analytics.records.ts';
import type { Database } from '../../core/database.ts';
import { refuse } from '../../core/refusal.ts';
import { requireCompanyRight } from './rights.ts';

export const figuresQuestion = exact({ companyId: text(1, 120), days: optional(analyticsPeriod) });

/** The role of somebody who may see the figures: all but those who only read. */
export function requireAnalyst(db: Database, accountId: string, companyId: string) {
  const { role } = requireCompanyRight(db, accountId, companyId);
  return role === 'viewer' ? refuse(403, 'not_allowed') : role;
}

/** So many calendar days in UTC, today being the last. */
export function periodOf(now: string, days: number) {
  const first = Date.parse(now.slice(0, 10)) - (days - 1) * dayMs;
  const dates = Array.from({ length: days }, (_, place) =>
    new Date(first + place * dayMs).toISOString().slice(0, 10),
  );
  return {
    dates,
    period: { from: new Date(first).toISOString(), to: now, timezone: 'UTC' as const },
  };
}
