/*
 * Pins the texts shown for counts, amounts and dates, and the dash for values that are missing or
 * unreadable. Expected instants come from `Date.UTC`, not from the machine's zone. Number formats
 * are cached for the whole module, so one made in an earlier test is still there in a later one.
 */
import { expect, it, vi } from 'vitest';
import {
  counted,
  displayCount,
  formatCompactCount,
  formatDate,
  formatEuro,
  formatNumber,
  formatReelCount,
  parseInstant,
} from './format.ts';
import { formatRelative } from './relativeTime.ts';

/** Amounts stand before a space that never breaks. */
const plain = (text: string) => text.replace(/\s/g, ' ');

it('writes numbers and amounts as Italians do', () => {
  expect(formatNumber(1500)).toBe('1.500');
  expect(formatNumber('1234.5')).toBe('1.234,5');
  expect(plain(formatEuro(1500))).toBe('1.500,00 €');
  expect([formatNumber(null), formatEuro(''), formatNumber('molto')]).toEqual(['—', '—', '—']);
  expect(formatNumber(0)).toBe('0');
  const adverts = [0, 1, 1500].map((count) => counted(count, 'annuncio', 'annunci'));
  expect(adverts).toEqual(['0 annunci', '1 annuncio', '1.500 annunci']);
});

// The 7 asks for a format that no earlier test has put in the cache. With the default of 2, the
// one made for 1500 would be reused and the spy would see no call, even without the shortcut for
// small integers.
it('makes no format for the small counts of a start', () => {
  const format = vi.spyOn(Intl, 'NumberFormat');
  expect([-3, 0, 999].map((count) => formatNumber(count, 7))).toEqual(['-3', '0', '999']);
  expect(format).not.toHaveBeenCalled();
});

// Below 100,000 halves round up: 1050 is 10.5 steps of 100, so 11 steps or 1,1K. From there on
// steps are cut, and 1,250,000 leaves 12 steps of 100,000 and a rest, hence 1,2M+.
it.each([
  [999, '999'],
  [1000, '1K'],
  [1049, '1K'],
  [1050, '1,1K'],
  [9949, '9,9K'],
  [9950, '10K'],
  [10_500, '11K'],
  [99_500, '100K'],
  [100_000, '100K'],
  [100_001, '100K+'],
  [999_999, '999K+'],
  [1_000_001, '1M+'],
  [1_100_000, '1,1M'],
  [1_250_000, '1,2M+'],
  [10_500_000, '10M+'],
  [1_234_567_890, '1,2Mld+'],
  [1_500_000_000, '1,5Mld'],
])('shortens %d to %s', (count, text) => {
  expect(formatCompactCount(count)).toBe(text);
});

it('shows a dash for what is no count', () => {
  // `formatCompactCount` alone would show null and -1 as 0.
  expect([null, '—', -1, 2.5, 0].map(displayCount)).toEqual(['—', '—', '—', '—', '0']);
});

it('counts on Reels with a point and small letters', () => {
  const counts = [undefined, -3, 999, 1000, 1500, 12_345, 2_500_000];
  expect(counts.map(formatReelCount)).toEqual(['0', '0', '999', '1.0k', '1.5k', '12k', '2.5M']);
});

it('takes times without a zone as UTC and days as the same day everywhere', () => {
  const noon = Date.UTC(2026, 2, 5, 12);
  for (const text of ['2026-03-05T12:00:00', '2026-03-05 12:00', '2026-03-05T13:00:00+01:00']) {
    expect(parseInstant(text)?.getTime()).toBe(noon);
  }
  // 12:02 lies ahead of `noon`, so it is capped to now and still reads as past.
  expect(formatDate('2026-03-05', 'long')).toBe('5 marzo 2026');
  expect(formatRelative('2026-03-05T09:00:00', noon)).toBe('circa 3 ore fa');
  expect(formatRelative('2026-03-05T12:02:00', noon)).toBe('meno di un minuto fa');
  expect([formatDate(null), formatDate('ieri'), formatRelative('')]).toEqual(['—', '—', '—']);
});
