/*
 * Checks the Italian texts of the profile hero: chosen days, rates, salary, terms, hours,
 * statuses, ratings and long bios. The cases call the text functions directly with plain values
 * and lean on edge input such as blanks, repeats, unknown keys and missing fields.
 */
import { expect, it } from 'vitest';
import { isLongText, ratingText } from '#features/profile/hero/hero.records.ts';
import {
  collaborationStatus,
  engagementTypeLabels,
  flashTexts,
  labelListText,
  preferredDaysText,
  preferredHoursText,
  salaryText,
  workModesText,
} from './offers.records.ts';

it.each([
  ['', 'Da indicare'],
  ['ven lun mar mer gio', 'Lun–Ven'],
  ['dom sab', 'Weekend'],
  ['lun mar gio ven sab dom', 'Tutti tranne Mer'],
  ['lun mar mer gio ven sab dom', 'Tutti i giorni'],
  ['ven lun lun mer', 'Lun · Mer · Ven'],
])('names the days "%s"', (days, text) => {
  // Splitting '' gives one blank string, not an empty list, so the first case also shows that a
  // blank day counts as no day.
  expect(preferredDaysText({ preferred_work_days: days.split(' ') })).toBe(text);
});

it('writes a rate with its point and a salary the Italian way', () => {
  const categories = ['Montaggio', '', 'Pulizie', 'Traslochi'];
  expect(
    flashTexts({ categories, hourly_rate: '12.5', notice_days: 1, max_distance_km: 25 }),
  ).toEqual({
    activities: 'Montaggio, Pulizie',
    rate: '12,5 €/h',
    notice: '1 giorno',
    experience: 'Da completare',
    place: 'Zona da indicare · Distanza max 25 km',
  });
  // A rate that is no number reads like a missing one.
  expect(flashTexts({ hourly_rate: 'molto' }).rate).toBe('Da concordare');
  const salary = { preferred_salary_amount: 1500 };
  expect(salaryText({ ...salary, preferred_salary_period: 'monthly' })).toBe('1.500 €/mese');
  expect(salaryText(salary)).toBe('1.500 € RAL');
});

it('sums up terms, and ignores keys that it does not know', () => {
  const types = (keys: string[]) => labelListText(keys, engagementTypeLabels, 'nessuno', 'tutti');
  // 'project' is listed twice here, seven keys for six types, and must still count as all of them.
  expect(types(['project', ...Object.keys(engagementTypeLabels)])).toBe('tutti');
  // 'toString' exists on every plain object through its prototype, so a lookup without an own-key
  // check would find it.
  expect(types(['toString'])).toBe('nessuno');
  expect(workModesText(['remote', '', 'hybrid'])).toBe('Da remoto · Ibrido');
  // The empty range comes first and must be passed over for the one that has an end.
  const hours = { preferred_time_ranges: [{}, { to: '18:00' }], preferred_shifts: ['evening'] };
  expect(preferredHoursText(hours)).toBe('Fino alle 18:00 · Sera');
  expect(collaborationStatus(null).tone).toBe('violet');
  expect(collaborationStatus({ available_for_opportunities: false }).active).toBe(false);
});

it('rounds a rating, and knows a bio that three lines may cut', () => {
  expect([4.56, 5, 0, 'x', null].map(ratingText)).toEqual(['4,6 ★', '5,0 ★', '—', '—', '—']);
  // The pairs sit on both sides of each limit: 150 characters against 151, and three lines against
  // four.
  const bios = ['a'.repeat(150), 'a'.repeat(151), 'a\nb\nc', 'a\nb\nc\nd'];
  expect(bios.map(isLongText)).toEqual([false, true, false, true]);
});
