import { conditionLines } from './conditionLines.records.ts';
import type { JobDetails } from './job.records.ts';
import { formatJobDates, formatJobPay, formatPayAmount, trimText } from './labels.records.ts';

/** One of the things that people count on who said yes to an announcement. */
export interface ChangedTerm {
  label: string;
  before: string;
  after: string;
}

const hoursOf = ({ time_start, time_end }: JobDetails) =>
  [time_start, time_end].filter(Boolean).join('–');

function termsOf(job: JobDetails): Readonly<Record<string, string>> {
  const superminimum = formatPayAmount(job.superminimum_monthly);
  const declared = conditionLines(job).filter(({ key, isMain }) => isMain || key === 'end_date');
  return {
    Quando: formatJobDates(job),
    Orario: hoursOf(job),
    Luogo: trimText(job.location),
    Compenso: formatJobPay(job, { missingLabel: '' }),
    'Superminimo mensile': superminimum ? `€${superminimum}` : '',
    ...Object.fromEntries(declared.map(({ label, text }) => [label, text])),
  };
}

/** Day, hours, place, pay and main conditions that are no longer what they were. */
export function changedTerms(before: JobDetails, after: JobDetails): ChangedTerm[] {
  const [old, now] = [termsOf(before), termsOf(after)];
  const missing = 'non indicato';
  return Object.keys({ ...old, ...now })
    .filter((label) => (old[label] ?? '') !== (now[label] ?? ''))
    .map((label) => ({
      label,
      before: old[label] || missing,
      after: now[label] || missing,
    }));
}

/** "gio 7 gennaio 2027, 18:00–23:00, Torino, €100 /giorno" */
export const describeTerms = (job: JobDetails) =>
  [formatJobDates(job), hoursOf(job), job.location, formatJobPay(job, { missingLabel: '' })]
    .filter(Boolean)
    .join(', ');

/** Two readings of an announcement with the same text offer the same work on the same terms. */
export const offerText = (job: JobDetails) =>
  JSON.stringify([job.title, job.description, termsOf(job)]);
