import type { JobDetails } from '#features/jobs/announcement/job.records.ts';

/** Net and gross differ with it: sums of two kinds of work can't be compared. */
const kindOf = ({ employment_regime, conditions }: JobDetails) =>
  JSON.stringify([employment_regime, conditions?.arrangement]);

function payOf(applied: JobDetails, today: JobDetails): JobDetails {
  const { compensation_min, compensation_max, compensation_period } = applied;
  if (compensation_period !== today.compensation_period)
    return { compensation_min, compensation_max, compensation_period };
  return {
    compensation_min: Math.max(compensation_min ?? 0, today.compensation_min ?? 0),
    compensation_max: Math.max(compensation_max ?? 0, today.compensation_max ?? 0),
  };
}

function superminimumOf(applied: JobDetails, today: JobDetails): JobDetails {
  const { superminimum_monthly, superminimum_absorbable } = applied;
  const isLess = (today.superminimum_monthly ?? 0) < (superminimum_monthly ?? 0);
  const isLost = !!superminimum_monthly && !superminimum_absorbable;
  return isLess || (isLost && today.superminimum_absorbable)
    ? { superminimum_monthly, superminimum_absorbable }
    : {};
}

/** Today's announcement for somebody who applied for an earlier one: never for less pay. Null where the two can't be compared. */
export const neverLessPay = (applied: JobDetails, today: JobDetails): JobDetails | null =>
  kindOf(applied) === kindOf(today)
    ? { ...today, ...payOf(applied, today), ...superminimumOf(applied, today) }
    : null;
