import { expect, it } from 'vitest';
import { jobFixture } from './job.fixtures.ts';
import { describeShare, keptTerms } from './terms.records.ts';
import { firstDayLeft } from './workDays.records.ts';

it.each([
  ['2027-01-12T12:00:00Z', '13'],
  ['2027-01-15T02:59:00Z', '14'],
  ['2027-01-15T03:00:00Z', '15'],
  ['2027-01-20T12:00:00Z', '13'],
])('of nights from the 13th to the 16th, the first that is left at %s is the %sth', (now, day) => {
  const nights = { date: '2027-01-13', date_end: '2027-01-16' };
  const hours = { time_start: '20:00', time_end: '04:00' };
  expect(firstDayLeft({ ...nights, ...hours }, Date.parse(now))).toBe(`2027-01-${day}`);
});

it.each([
  ['flash', ' Una somma totale è in proporzione ai giorni.'],
  ['career', ''],
] as const)('says what a total sum goes by where the days are known: %s', (scope, words) => {
  const paid = (sum: number) =>
    jobFixture({
      ...{ opportunity_scope: scope, compensation_period: 'total' },
      ...{ compensation_min: sum, compensation_max: sum },
    });
  const kept = keptTerms(paid(500), paid(400));
  expect(kept.map(({ label }) => label)).toEqual(['Compenso']);
  expect(describeShare(paid(500), kept)).toBe(words);
});
