/*
 * Checks for which pairs of pay period and job scope a drafted agreement gets a total, and for
 * which it stays null.
 */
import { expect, it } from 'vitest';
import type { JobRequest } from '#features/jobs/announcement/job.records.ts';
import { jobFixture } from '#features/jobs/announcement/job.fixtures.ts';
import { draftDocument } from './document.ts';

// 2 to 4 March are three days: 3 × 100 = 300 for the flash job, while a project is paid once.
it.each([
  ['monthly', 'career', null],
  ['daily', 'career', null],
  ['project', 'career', 100],
  ['daily', 'flash', 300],
] as const)('of 100 € %s for a %s job makes a sum of %s', (compensation_period, scope, sum) => {
  const day = { date: '2026-03-02', date_end: '2026-03-04' };
  const place = { location: 'Torino', time_start: '08:00', time_end: '12:00' };
  const job = { ...jobFixture(), ...day, ...place, compensation_period, opportunity_scope: scope };
  // Without `date_end`, the proposal takes its last day from the offer.
  const proposed = { date: day.date, ...place, unit_amount: 100, total_hours: 0 };
  const offer: JobRequest = { ...job, compensation_min: 100, compensation_max: 100 };
  expect(draftDocument(offer, offer, 'Sara', proposed, '').terms.total_amount).toBe(sum);
});
