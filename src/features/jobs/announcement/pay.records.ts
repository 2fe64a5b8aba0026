/*
 * Works out the pay that a job offers and the least that its CCNL level allows. `readJobPay`
 * reconciles the current fields with the old hourly rate and returns either a complete offer or
 * none, so callers need to test only `available`. `ccnlMinimumPay` picks one period of the level
 * and scales it for part time. Both read amounts through `positiveAmount`, for which zero is the
 * same as missing.
 */
import type { JobConditions } from '#features/job-publication/rules/modes.records.ts';
import { parseFiniteNumber } from '#features/job-publication/rules/values.records.ts';
import type { CcnlAgreementRow, CcnlLevelRow } from './ccnl.records.ts';
import type { JobDetails } from './job.records.ts';

export function positiveAmount(value: unknown): number | null {
  const amount = parseFiniteNumber(value) ?? 0;
  return amount > 0 ? amount : null;
}

export type JobPay = { currency: string } & (
  | { available: true; minimum: number; maximum: number; period: string }
  | { available: false; minimum: null; maximum: null; period: null }
);

export function readJobPay(given: JobDetails | null | undefined): JobPay {
  const job = given ?? {};
  const mayBeUnpaid =
    job.contract_type === 'stage' && job.conditions?.internship_kind === 'curricular';
  // This must come before `positiveAmount`, which would turn the declared zeros into null. Absent
  // amounts do not pass: both have to be the number 0.
  if (mayBeUnpaid && job.compensation_min === 0 && job.compensation_max === 0) {
    return { available: true, minimum: 0, maximum: 0, period: 'monthly', currency: 'EUR' };
  }
  const legacyRate = positiveAmount(job.pay_rate);
  const minimum = positiveAmount(job.compensation_min) ?? legacyRate;
  // Only the old rate implies a period: `pay_rate` 9.5 alone reads as 9.5 hourly, while a minimum
  // of 10 with no period stays unavailable.
  const period = job.compensation_period?.trim() || (legacyRate ? 'hourly' : '');
  const currency = job.compensation_currency?.trim().toUpperCase() || 'EUR';
  if (!minimum || !period) {
    return { available: false, minimum: null, maximum: null, period: null, currency };
  }
  // A maximum that is missing or below the minimum is raised to it, so the range never runs
  // backwards.
  const maximum = Math.max(minimum, positiveAmount(job.compensation_max) ?? 0);
  return { available: true, minimum, maximum, period, currency };
}

interface MinimumPayOptions {
  conditions?: JobConditions | null;
  agreement?: Pick<CcnlAgreementRow, 'default_weekly_hours'> | null;
  /** Flash jobs and contracts on call are paid by the hour. */
  hourlyOnly?: boolean;
}

/** 8.30 × 100 is 830.0000000000001: that noise must go before rounding up. */
const upToTheCent = (amount: number) => Math.ceil(Number((amount * 100).toFixed(6))) / 100;

/** The least that a level allows for the offered hours; null where that cannot be told. */
export function ccnlMinimumPay(
  level: Partial<CcnlLevelRow> | null | undefined,
  { conditions, agreement, hourlyOnly = false }: MinimumPayOptions = {},
) {
  // The order is a preference: the first period with a positive minimum is used, and the hourly
  // one comes last unless it is the only one wanted.
  const periods = hourlyOnly ? (['hourly'] as const) : (['monthly', 'annual', 'hourly'] as const);
  const fullTime = (period: (typeof periods)[number]) =>
    positiveAmount(level?.[`minimum_${period}_gross`]);
  const period = periods.find(fullTime);
  if (!period) return null;

  let share = 1;
  if (conditions?.working_time === 'part_time') {
    const contractHours =
      positiveAmount(level?.weekly_hours) ?? positiveAmount(agreement?.default_weekly_hours);
    const offeredHours = positiveAmount(conditions.weekly_hours);
    // Part time must mean fewer hours than the contract's. Equal, greater or unknown hours give
    // null, even for an hourly minimum.
    if (!contractHours || !offeredHours || offeredHours >= contractHours) return null;
    // An hourly minimum does not depend on how many hours are worked; the other periods shrink, 24
    // of 40 hours giving 0.6.
    if (period !== 'hourly') share = offeredHours / contractHours;
  }
  const amount = upToTheCent(fullTime(period)! * share);
  return { period, minimum: amount, maximum: amount };
}
