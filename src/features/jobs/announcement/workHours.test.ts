import { expect, it } from 'vitest';
import { workBegins, workEnds } from './workHours.records.ts';

it.each([
  ['an evening', { date: '2026-06-10', time_start: '18:00', time_end: '23:00' }, '10T21:00'],
  ['a night', { date: '2026-06-10', time_start: '22:00', time_end: '06:00' }, '11T04:00'],
  ['up to midnight', { date: '2026-06-10', time_start: '18:00', time_end: '00:00' }, '10T22:00'],
  ['no known hours', { date: '2026-06-10' }, '10T22:00'],
  [
    'several nights',
    { date: '2026-06-08', date_end: '2026-06-10', time_start: '22:00', time_end: '06:00' },
    '11T04:00',
  ],
])('%s in Italy ends at its own hour', (_, hours, end) => {
  expect(new Date(workEnds(hours)!).toISOString()).toContain(`2026-06-${end}`);
});

it.each([
  ['2026-03-28', 7],
  ['2026-10-24', 9],
])('a night shift on %s, when the clocks change, takes %i hours', (date, hours) => {
  const shift = { date, time_start: '22:00', time_end: '06:00' };
  expect((workEnds(shift)! - workBegins(shift)!) / 3_600_000).toBe(hours);
});
