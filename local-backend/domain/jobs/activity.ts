import type { JobDetails } from '#features/jobs/announcement/job.records.ts';
import { day, hour } from '../../core/clock.ts';

const holdsFor = 30 * day;
const dueWithin = 5 * day;

/** Jobs name their days and hours in Italian time, which is one or two hours ahead of UTC. */
function italianInstant(asUtc: number): number {
  const zone = new Date(asUtc).toLocaleString('en', {
    timeZone: 'Europe/Rome',
    timeZoneName: 'shortOffset',
  });
  return asUtc - (zone.endsWith('+2') ? 2 : 1) * hour;
}

/** Publishing or confirming holds for thirty days; for a Flash job, to the end of its last day. */
export function activeUntil(job: JobDetails, now: string): string {
  if (job.opportunity_scope !== 'flash') return new Date(Date.parse(now) + holdsFor).toISOString();
  const overnight = job.time_start && job.time_end && job.time_end <= job.time_start;
  const end =
    Date.parse(`${job.date_end ?? job.date}T${overnight ? job.time_end : '00:00'}Z`) + day;
  return new Date(italianInstant(end)).toISOString();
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
