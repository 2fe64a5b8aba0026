import type { JobDetails } from '../announcement/job.records.ts';
import { countDays } from '../announcement/workDays.records.ts';

export const toCents = (amount: number) => Math.round(amount * 100) / 100;

/**
 * Null where it is not known: only a Flash job is worked on every one of its days, and nobody says
 * how many months of pay a lasting one will bring.
 */
function unitCount(job: JobDetails, total_hours: number): number | null {
  const { compensation_period: period, opportunity_scope: scope } = job;
  if (period === 'hourly') return total_hours || null;
  if (period === 'project' || period === 'total') return 1;
  return period === 'daily' && scope === 'flash' ? countDays(job) : null;
}

/** What an agreement says of its pay, for a job on the days that are agreed. */
export function agreedSum(job: JobDetails, unit_amount: number, total_hours: number) {
  const unit_count = unitCount(job, total_hours);
  return { unit_count, total_amount: unit_count && toCents(unit_amount * unit_count) };
}
