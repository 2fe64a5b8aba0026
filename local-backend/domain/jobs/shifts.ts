import type { JobDetails } from '#features/jobs/announcement/job.records.ts';
import { firstDayLeft, onDays } from '#features/jobs/announcement/workDays.records.ts';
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

/** The first day of whoever is accepted now; null before the work begins, when all its days are theirs. */
export function joiningDay(now: string, { details, opportunity_scope }: JobRow): string | null {
  const work = JSON.parse(details) as Work;
  const isUnderWay = opportunity_scope === 'flash' && hasBegun(now, work);
  return (isUnderWay && firstDayLeft(work, Date.parse(now))) || null;
}

export interface Joining {
  joined_on: string | null;
  decided_at: string | null;
}

/** For somebody who was accepted while others worked already: without the shifts that were over by then. */
export function asJoined(job: JobRow, { joined_on, decided_at }: Joining): JobRow {
  if (!joined_on) return job;
  const { past_shifts = [], ...details } = JSON.parse(job.details) as JobDetails & Work;
  const { date, date_end } = details;
  // Since shortened, it may end before that day.
  const first = [date!, joined_on, date_end || date!].sort()[1];
  const own = past_shifts.filter((shift) => workEnds(shift)! > Date.parse(decided_at!));
  const left = { ...onDays(details, { date: first, date_end }), past_shifts: own };
  return { ...job, details: JSON.stringify(left) };
}
