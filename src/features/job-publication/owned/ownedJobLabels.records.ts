/*
 * Labels and yes-or-no rules for the owner's view of an announcement: status names and colours,
 * regime names, the date line, and whether confirmation is possible, due or flagged. All are pure
 * functions or constants that work from the job record alone.
 */
import type { ConditionedJob } from '#features/job-publication/rules/modes.records.ts';
import type { JobDetails, JobRequest, JobStatus } from '#features/jobs/announcement/job.records.ts';
import { employmentRegimeLabels } from '#features/jobs/announcement/labels.records.ts';
import { describeDays } from '#features/jobs/announcement/workDays.records.ts';
import { hasFlashEnded } from '#features/jobs/announcement/workHours.records.ts';

export const ownedJobStatusFilters = [
  { status: 'aperta', label: 'Aperto', tone: 'green' },
  { status: 'in_corso', label: 'In corso', tone: 'violet' },
  { status: 'completata', label: 'Completato', tone: 'grey' },
  { status: 'cancellata', label: 'Chiuso', tone: 'red' },
] as const;

/**
 * The assertion holds as long as the table above has an entry for every JobStatus; a new status
 * needs one there too.
 */
export const ownedJobStatus = (status: JobStatus) =>
  ownedJobStatusFilters.find((one) => one.status === status)!;

/**
 * The spread comes first so that the owner's wording for 'subordinate' wins over the shared label.
 */
export const ownedJobRegimeLabels: Readonly<Record<string, string>> = {
  ...employmentRegimeLabels,
  subordinate: 'Lavoro dipendente',
};

/** "gio 5 marzo 2026 – ven 6 marzo 2026 · 2 turni · 18:00–23:00" */
export function formatJobWhen(
  job: Pick<JobDetails, 'date' | 'date_end' | 'time_start' | 'time_end'> & ConditionedJob,
  undated = 'Data da definire',
): string {
  const { time_start, time_end } = job;
  const days = describeDays(job) || undated;
  // An end time without a start is dropped; a start alone gives "… · 18:00" with no dash.
  return time_start ? `${days} · ${[time_start, time_end].filter(Boolean).join('–')}` : days;
}

export function isReadyForConfirmation(job: JobRequest): boolean {
  // Both bounds must be exactly 0, so an unset pay does not pass as unpaid. A curricular stage
  // with 0 and 0 qualifies; with 0 and 500 it does not, and then fails the pay test below.
  const isUnpaidInternship =
    job.contract_type === 'stage' &&
    job.conditions?.internship_kind === 'curricular' &&
    job.compensation_min === 0 &&
    job.compensation_max === 0;
  return (
    !hasFlashEnded(job) &&
    ((job.compensation_min ?? 0) > 0 || isUnpaidInternship) &&
    !!job.employment_regime &&
    (job.employment_regime !== 'subordinate' || job.ccnl_compliance_status === 'compliant')
  );
}

/**
 * An open job with no confirmation record counts as due, while needsVerification below stays false
 * for it, because that one wants an explicit state.
 */
export const isConfirmationDue = (job: JobRequest) =>
  job.status === 'aperta' && (hasFlashEnded(job) || job.activity_confirmation?.confirmed !== true);

export const needsVerification = ({ status, activity_confirmation: activity }: JobRequest) =>
  status === 'aperta' && (activity?.state === 'expired' || activity?.state === 'unconfirmed');
