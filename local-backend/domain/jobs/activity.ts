import type { JobDetails } from '#features/jobs/announcement/job.records.ts';
import { workEnds } from '#features/jobs/announcement/workHours.records.ts';
import { day } from '../../core/clock.ts';

export const confirmationHolds = 30 * day;
export const dueWithin = 5 * day;

/** Publishing or confirming holds for thirty days; for a Flash job, until its work ends. */
export function activeUntil(job: JobDetails, now: string): string {
  const end = job.opportunity_scope === 'flash' ? workEnds(job) : null;
  return new Date(end ?? Date.parse(now) + confirmationHolds).toISOString();
}

export function activityOf(
  job: { status: string; opportunity_scope: string; active_until: string },
  now: string,
) {
  const left = Date.parse(job.active_until) - Date.parse(now);
  const confirmed = job.status === 'aperta' && left > 0;
  // Confirming a Flash job again would not move its end, so it is never asked for.
  const isDue = job.opportunity_scope !== 'flash' && left <= dueWithin;
  const lapsed = job.status === 'aperta' ? 'expired' : 'unconfirmed';
  const state = confirmed ? (isDue ? 'due_soon' : 'confirmed') : lapsed;
  return { state, confirmed, due_at: job.active_until };
}
