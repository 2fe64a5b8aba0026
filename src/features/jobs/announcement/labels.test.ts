/*
 * Pins the wording of the job labels, the arithmetic of the CCNL minimum and the card of a nearly
 * empty job. The tables pass plain partial records straight to the functions and compare exact
 * strings, so a change of separator, spacing or fallback makes a row fail.
 */
import { expect, it } from 'vitest';
import { buildJobCardData } from './cardData.records.ts';
import type { JobDetails } from './job.records.ts';
import { compactJobWhen, describeEmploymentRegime, formatJobPay } from './labels.records.ts';
import { ccnlMinimumPay } from './pay.records.ts';

const paid = (compensation_min: number, compensation_max: number, compensation_period: string) => ({
  compensation_min,
  compensation_max,
  compensation_period,
});
/**
 * Both amounts are exactly 0 because the unpaid wording depends on that. It also needs the
 * curricular kind, so this record as it stands is labelled as pay still to be added.
 */
const unpaid = { contract_type: 'stage', ...paid(0, 0, 'monthly') };

// The second row has its maximum below its minimum and shows one amount. The old `pay_rate`
// implies an hourly period, while a `compensation_min` without a period is not enough to show pay.
it.each<[JobDetails, string]>([
  [paid(12, 15, 'hourly'), '€12 – €15 /ora'],
  [paid(28_000, 25_000, 'annual'), '€28.000 /anno'],
  [{ ...paid(1200.5, 0, 'season'), compensation_currency: 'usd' }, 'USD1.200,50 season'],
  [{ ...unpaid, compensation_min: 600 }, 'Indennità · €600 /mese'],
  [
    { ...unpaid, conditions: { internship_kind: 'curricular' } },
    'Indennità non prevista · €0/mese',
  ],
  [unpaid, 'Compenso da aggiungere'],
  [{ pay_rate: 9.5 }, '€9,50 /ora'],
  [{ compensation_min: 10 }, 'Compenso da aggiungere'],
])('labels the pay of %j', (job, label) => {
  expect(formatJobPay(job)).toBe(label);
});

const level = { minimum_monthly_gross: 1654.41, minimum_hourly_gross: 8.3 };
const partTime = (weekly_hours: string) => ({
  conditions: { working_time: 'part_time', weekly_hours },
  agreement: { default_weekly_hours: 40 },
});

// 24 of 40 hours is a share of 0.6, and 1654.41 × 0.6 = 992.646 is rounded up to 992.65. The
// hourly minimum is not scaled. Part time with 40 of 40 hours, or with no hours given, yields
// null, which `?.` turns into undefined.
it.each([
  [{}, 1654.41],
  [partTime('24'), 992.65],
  [{ ...partTime('24'), hourlyOnly: true }, 8.3],
  [partTime('40'), undefined],
  [partTime(''), undefined],
])('works out the minimum of a level for %j', (options, minimum) => {
  expect(ccnlMinimumPay(level, options)?.minimum).toBe(minimum);
});

// No row has a `compliant` status, so `verified` is false throughout.
it.each<[JobDetails, string, string]>([
  [{}, 'Rapporto da chiarire', 'legacy_missing'],
  [{ employment_regime: 'occasional' }, 'Prestazione occasionale', 'not_applicable'],
  [
    { employment_regime: 'subordinate', ccnl_level_code: 'D' },
    'CCNL e livello da aggiornare',
    'legacy_missing',
  ],
  [
    { employment_regime: 'subordinate', ccnl_code: 'X1', ccnl_level_name: 'Quadro' },
    'CNEL X1 · Livello Quadro',
    'pending_review',
  ],
])('describes the regime of %j', (job, label, status) => {
  expect(describeEmploymentRegime(job)).toEqual({ label, status, verified: false });
});

// The third row has an end but no start, so its hour is shown instead of a date.
it.each<[JobDetails, string]>([
  [{ date: '2027-03-05', date_end: '2027-03-07' }, '5 mar – 7 mar'],
  [{ date: '2027-03-05', date_end: '2027-03-05' }, '5 mar'],
  [{ date_end: '2027-03-07', time_start: '08:30:00' }, '08:30'],
  [{ workers_needed: 3 }, '3 posti'],
])('says when %j is', (job, label) => {
  expect(compactJobWhen(job).label).toBe(label);
});

// The company id is a bare string: it settles the type of author but offers no name, so the
// generic "Azienda" is shown.
it('makes a card of an old job that says almost nothing', () => {
  expect(buildJobCardData({ company_id: 'c1', urgency: ' ALTA ' })).toMatchObject({
    authorType: 'company',
    displayName: 'Azienda',
    title: 'Annuncio',
    urgencyLabel: 'SUBITO',
    status: { label: 'Aperto' },
    activity: null,
  });
});
