import {
  workBegins,
  workEnds,
  type WorkHours,
} from '#features/jobs/announcement/workHours.records.ts';
import { day } from '../../core/clock.ts';
import type { JobRow } from './announcements.ts';

/** The work of one day. */
export interface Shift extends Pick<WorkHours, 'time_start' | 'time_end'> {
  date: string;
  location?: string | null;
}

/** What an announcement or an agreement says of its days. */
interface Work extends WorkHours, Pick<Shift, 'location'> {
  past_shifts?: Shift[];
}

/** A Flash job is worked on each of its days; of any other only the first is known. */
export function shiftsOf(work: Work, scope: string): Shift[] {
  const { date: first, date_end, time_start, time_end, location, past_shifts = [] } = work;
  if (!first) return [];
  const last = scope === 'flash' && date_end ? date_end : first;
  const length = Math.min(366, (Date.parse(last) - Date.parse(first)) / day + 1);
  return Array.from({ length }, (_, later) => {
    const date = new Date(Date.parse(first) + later * day).toISOString().slice(0, 10);
    const past = past_shifts.find((shift) => shift.date === date);
    return past ?? { date, time_start, time_end, location };
  });
}

export const shiftsOfJob = ({ details, location, opportunity_scope }: JobRow) =>
  shiftsOf({ ...(JSON.parse(details) as Work), location }, opportunity_scope);

/** Also where the hours of its first day have moved on since: the earlier ones were worked. */
export function hasBegun(now: string, work: Work): boolean {
  const [first] = shiftsOf(work, 'flash');
  return first !== undefined && workBegins(first)! <= Date.parse(now);
}

/** For an edit: what is over was worked as announced until then, and agendas go on saying so. */
export const pastShifts = (now: string, job: JobRow) =>
  shiftsOfJob(job).filter((shift) => workEnds(shift)! <= Date.parse(now));

/** For an announcement that is used again: whoever says yes to it now works on none of the days that are over. */
export function withoutPastDays<Details extends Work>(now: string, details: Details): Details {
  const next = shiftsOf(details, 'flash').find((shift) => workEnds(shift)! > Date.parse(now));
  return next ? { ...details, date: next.date } : details;
}
