import { dayMs } from '#core/data/time.ts';
import { counted } from '#core/display/format.ts';
import { type ConditionedJob, jobWorkPath } from '#features/job-publication/rules/modes.records.ts';
import type { JobDetails } from './job.records.ts';
import { formatJobDates } from './labels.records.ts';
import { workEnds, type WorkHours } from './workHours.records.ts';

type Days = Pick<WorkHours, 'date' | 'date_end'>;

export const countDays = ({ date, date_end }: Days) =>
  date ? (Date.parse(date_end || date) - Date.parse(date)) / dayMs + 1 : 0;

/** "2 turni": a Flash job is worked on each of its days, also at night. Empty for a single one. */
export function describeShifts(job: Days & ConditionedJob): string {
  const count = jobWorkPath(job) === 'flash' ? countDays(job) : 0;
  return count > 1 ? counted(count, 'turno', 'turni') : '';
}

/** "gio 5 marzo 2026 – ven 6 marzo 2026 · 2 turni" */
export function describeDays(job: Days & ConditionedJob): string {
  const { date, date_end } = job;
  return [formatJobDates({ date, date_end }), describeShifts(job)].filter(Boolean).join(' · ');
}

/** The same work on other days. A total sum was named for as many days as it had then, so it grows or shrinks with them. */
export function onDays<Job extends JobDetails>(job: Job, { date, date_end }: Days): Job {
  const moved = { ...job, date, date_end };
  const share = countDays(moved) / countDays(job);
  if (job.compensation_period !== 'total' || !(share > 0 && share < Infinity)) return moved;
  const shareOf = (sum: number | null | undefined) => sum && Math.round(sum * share * 100) / 100;
  return {
    ...moved,
    compensation_min: shareOf(job.compensation_min),
    compensation_max: shareOf(job.compensation_max),
  };
}

/** Only a Flash job says on how many days it is worked. */
export const paysForItsDays = ({ opportunity_scope, compensation_period }: JobDetails) =>
  opportunity_scope === 'flash' && compensation_period === 'total';

/** What was promised, on the days of today. A sum that the announcement has left as it was is no smaller for fewer of them. */
export function promisedOn<Job extends JobDetails>(promised: Job, today: JobDetails): Job {
  const moved = onDays(promised, today);
  if (moved.compensation_period !== 'total' || today.compensation_period !== 'total') return moved;
  const due = (name: 'compensation_min' | 'compensation_max') =>
    Math.max(moved[name] ?? 0, Math.min(promised[name] ?? 0, today[name] ?? 0));
  return {
    ...moved,
    compensation_min: due('compensation_min'),
    compensation_max: due('compensation_max'),
  };
}

/** Of work that is all over, its first day. */
export function firstDayLeft({ date, date_end, time_start, time_end }: WorkHours, now: number) {
  if (!date) return date;
  const days = countDays({ date, date_end });
  // Last night's shift may go on; all before are over, and there may be thousands of them.
  const yesterday = Math.floor((now - Date.parse(date)) / dayMs) - 1;
  for (let at = Math.max(0, yesterday); at < days; at += 1) {
    const next = new Date(Date.parse(date) + at * dayMs).toISOString().slice(0, 10);
    if (workEnds({ date: next, time_start, time_end })! > now) return next;
  }
  return date;
}

/** For whoever says yes to a Flash job while others work already. */
export const onDaysLeft = <Job extends JobDetails>(job: Job, now: number): Job =>
  onDays(job, { date: firstDayLeft(job, now), date_end: job.date_end });
