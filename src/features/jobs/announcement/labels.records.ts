/*
 * Turns the fields of a job into the Italian phrases, badges and status codes that cards and
 * announcements show. Missing data leads to a fallback label, an empty string or null.
 * `formatJobPay` leaves the choice of amounts to `readJobPay` and only words the result, while
 * `payWarning` depends on the status that `describeEmploymentRegime` works out. Regime, status and
 * activity codes are trimmed and lower-cased before they are looked up.
 */
import { employmentRegimes } from '#features/job-publication/rules/modes.records.ts';
import {
  payPeriodPhrases,
  payPeriodSuffixes,
} from '#features/job-publication/rules/payPeriods.records.ts';
import {
  entryOf,
  isIsoDate,
  parseFiniteNumber,
} from '#features/job-publication/rules/values.records.ts';
import {
  counted,
  formatDate,
  formatEuro,
  formatNumber,
  parseInstant,
} from '#core/display/format.ts';
import { isVerifiedLevelStatus } from './ccnl.records.ts';
import type { JobDetails } from './job.records.ts';
import { positiveAmount, readJobPay } from './pay.records.ts';

type Job = JobDetails | null | undefined;

/**
 * Any falsy value becomes an empty string, the number 0 included, so this does not suit a number
 * whose zero matters.
 */
export const trimText = (value: string | number | false | null | undefined) =>
  String(value || '').trim();

/**
 * Empty strings are skipped like null, but the value found comes back untrimmed.
 */
export const firstPresent = (...values: (string | null | undefined)[]) =>
  values.find(Boolean) ?? null;

/** 28.000 or 9,50 */
export function formatPayAmount(value: unknown): string | null {
  const amount = positiveAmount(value);
  if (amount === null) return null;
  // Whole amounts go without decimals. The others lose the euro sign here because `formatJobPay`
  // puts the currency in front.
  return Number.isInteger(amount) ? formatNumber(amount) : formatEuro(amount).replace(/\s*€/, '');
}

export function formatEuroOrUnavailable(value: unknown): string {
  const amount = parseFiniteNumber(value);
  // Only what cannot be parsed is unavailable: a zero is shown, whereas `formatPayAmount` gives
  // null for it.
  return amount === null ? 'Non disponibile' : formatEuro(amount);
}

/** "€12 – €15 /ora", or with `longPeriod` "€12 – €15 all'ora". */
export function formatJobPay(
  job: Job,
  { longPeriod = false, missingLabel = 'Compenso da aggiungere' } = {},
): string {
  const { available, minimum, maximum, period, currency } = readJobPay(job);
  if (!available) return missingLabel;
  // A zero gets this far only for the unpaid curricular internship that `readJobPay` lets through;
  // any other zero minimum makes the pay unavailable.
  if (minimum === 0) return 'Indennità non prevista · €0/mese';
  const sign = currency === 'EUR' ? '€' : currency;
  // The set merges equal ends. An offer of 28000 to 25000 arrives as 28000 twice, because the
  // maximum is raised to the minimum, and prints a single "€28.000".
  const amounts = [...new Set([minimum, maximum])].map((one) => `${sign}${formatPayAmount(one)}`);
  // A period without a phrase is shown as stored: 1200.5 USD per "season" reads "USD1.200,50
  // season".
  const unit = entryOf(longPeriod ? payPeriodPhrases : payPeriodSuffixes, period) ?? period;
  return `${job?.contract_type === 'stage' ? 'Indennità · ' : ''}${amounts.join(' – ')} ${unit}`;
}

export const employmentRegimeLabels: Readonly<Record<string, string>> = {
  ...Object.fromEntries(employmentRegimes.map(({ id, label }) => [id, label])),
  other: 'Altro rapporto',
};

export function describeEmploymentRegime(job: Job): {
  label: string;
  status: string;
  verified: boolean;
} {
  const regime = trimText(job?.employment_regime).toLowerCase();
  // Work that is not subordinate needs no agreement. The status still tells an absent regime
  // (`legacy_missing`) from a stored one (`not_applicable`), even if the stored one has no label.
  if (regime !== 'subordinate') {
    const label = entryOf(employmentRegimeLabels, regime) ?? 'Rapporto da chiarire';
    return { label, status: regime ? 'not_applicable' : 'legacy_missing', verified: false };
  }
  const code = trimText(job?.ccnl_code);
  const level = trimText(job?.ccnl_level_code) || trimText(job?.ccnl_level_name);
  // Code and level are needed together, though the name of the level may stand in for its code.
  if (!code || !level) {
    return { label: 'CCNL e livello da aggiornare', status: 'legacy_missing', verified: false };
  }
  const status = trimText(job?.ccnl_compliance_status) || 'pending_review';
  // Two stored verdicts must agree: the pay is compliant and the level's data were verified. A
  // missing compliance status has already become `pending_review`, so it can never count as
  // verified and brings up a pay warning.
  const verified =
    status === 'compliant' && isVerifiedLevelStatus(trimText(job?.ccnl_verification_status));
  return { label: `CNEL ${code} · Livello ${level}`, status, verified };
}

const payWarnings: Readonly<Record<string, string>> = {
  non_compliant: 'Compenso sotto il minimo del livello CCNL.',
  pending_review: 'Compenso da verificare con il minimo del livello CCNL.',
};

/** What the amber sign beside a level means. Where the level itself is missing, its label says so. */
export const payWarning = (job: Job) => entryOf(payWarnings, describeEmploymentRegime(job).status);

/** "5 mar – 7 mar" when compact, else "gio 5 marzo 2026". */
export function formatJobDates(job: Job, { compact = false } = {}): string {
  const format = (value: string | null | undefined) => {
    // The first ten characters are the day, so a full timestamp works as well as a plain date.
    const day = value?.slice(0, 10);
    if (!isIsoDate(day)) return '';
    return compact
      ? formatDate(day, 'dayMonth')
      : `${formatDate(day, 'weekday')} ${formatDate(day, 'long')}`;
  };
  const start = format(job?.date);
  // An end equal to the start is dropped, so a job of one day reads "5 mar". An end without a
  // start is not shown at all, and `compactJobWhen` then moves on to the hour.
  const end = job?.date_end === job?.date ? '' : format(job?.date_end);
  return start && end ? `${start} – ${end}` : start;
}

export type JobWhenKind = 'calendar' | 'time' | 'users' | null;

/** The days of a job; failing that its hour; failing that how many people it needs. */
export function compactJobWhen(job: Job): { label: string; kind: JobWhenKind } {
  const dates = formatJobDates(job, { compact: true });
  if (dates) return { label: dates, kind: 'calendar' };
  // Five characters turn "08:30:00" into "08:30"; a longer text in `shift` is cut in the same way.
  const time = (trimText(job?.time_start) || trimText(job?.shift)).slice(0, 5);
  if (time) return { label: time, kind: 'time' };
  const places = positiveAmount(job?.workers_needed);
  if (places) return { label: counted(places, 'posto', 'posti'), kind: 'users' };
  return { label: '', kind: null };
}

/** "gio 5 mar, 14:05" */
export const formatShortDateTime = (value: string | null | undefined) =>
  parseInstant(value) ? `${formatDate(value, 'day')}, ${formatDate(value, 'time')}` : '';

export interface JobBadge {
  label: string;
  tone: 'green' | 'sky' | 'grey' | 'red' | 'amber';
}

const statusBadges = {
  aperta: { label: 'Aperto', tone: 'green' },
  in_corso: { label: 'In corso', tone: 'sky' },
  completata: { label: 'Completato', tone: 'grey' },
  cancellata: { label: 'Chiuso', tone: 'red' },
} as const;

/**
 * A missing or unknown status gets the badge of an open job.
 */
export const jobStatusBadge = (status: string | null | undefined): JobBadge =>
  entryOf<JobBadge>(statusBadges, trimText(status).toLowerCase()) ?? statusBadges.aperta;

const activityBadges: Readonly<Record<string, JobBadge>> = {
  confirmed: { label: 'Attivo confermato', tone: 'sky' },
  due_soon: { label: 'Attivo · da riconfermare', tone: 'amber' },
};

export const activityConfirmationBadge = (
  activity: JobDetails['activity_confirmation'],
): JobBadge | null => entryOf(activityBadges, trimText(activity?.state).toLowerCase()) ?? null;
