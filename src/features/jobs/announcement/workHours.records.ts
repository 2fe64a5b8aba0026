import { backendNow } from '#core/data/backendClock.ts';
import { romeWallTimeToIso } from '#features/agenda/adapter/clock.records.ts';
import type { JobDetails } from './job.records.ts';

/** As announcements and agreements say it: days and hours on Italy's clock. */
export interface WorkHours {
  date?: string | null;
  date_end?: string | null;
  time_start?: string | null;
  time_end?: string | null;
}

function instantOf(day: string, time: string, daysLater = 0): number {
  const [year, month, date] = day.split('-').map(Number) as [number, number, number];
  return Date.parse(
    romeWallTimeToIso(year, month, date + daysLater, ...time.split(':').map(Number)),
  );
}

/** Null while no day is known. */
export const workBegins = ({ date, time_start }: WorkHours): number | null =>
  date ? instantOf(date, time_start || '00:00') : null;

/** Of a Flash job its last day, of a contract the one that it ends on; null where its first day says all. */
export function lastDayOf(job: WorkHours & Pick<JobDetails, 'conditions'>): string | null {
  const end = job.date_end || (job.conditions?.end_date as string | undefined);
  return end && end !== job.date ? end : null;
}

/** The end of the last shift. One whose end is not after its beginning runs into the next day. */
export function workEnds({ date, date_end, time_start, time_end }: WorkHours): number | null {
  const lastDay = date_end || date;
  if (!lastDay) return null;
  const isOvernight = !time_end || (!!time_start && time_end <= time_start);
  return instantOf(lastDay, time_end || '00:00', isOvernight ? 1 : 0);
}

/** From then on nobody finds it, applies to it or is offered it. */
export function hasFlashEnded(job: WorkHours & Pick<JobDetails, 'opportunity_scope'>): boolean {
  const end = job.opportunity_scope === 'flash' ? workEnds(job) : null;
  return end !== null && end <= backendNow();
}
