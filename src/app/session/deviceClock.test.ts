/*
 * Checks that the app judges time by the backend even on a device whose clock is wrong. Each case
 * opens a page with a token stamped with the true time while the fake clock is shifted, then asks
 * whether a job has ended.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { backendNow } from '#core/data/backendClock.ts';
import { tokenClaims } from '#core/identity/tokenClaims.ts';
import { hasFlashEnded } from '#features/jobs/announcement/workHours.records.ts';
import { createClientDouble, openPage, sessionOf, tokenOf } from './session.fixtures.ts';

const hour = 3_600_000;
const truth = Date.parse('2026-05-04T10:00:00Z');
/**
 * At UTC+2 this ends at 11:00 UTC, one hour after the true time above.
 */
const evening = { opportunity_scope: 'flash', date: '2026-05-04', time_end: '13:00' } as const;

beforeEach(() => {
  vi.useFakeTimers();
});

/**
 * Raised on each visit, to 3601, then 3602, so that no two tokens are alike.
 */
let secondsLeft = 3600;

/** Somebody comes in, with a token of their own, whose device is ahead by so much, and was when that came. */
async function comeIn(aheadMs: number, aheadBefore = aheadMs) {
  // The clock is set twice: first for the moment the session came, then for the moment the page
  // opens.
  vi.setSystemTime(truth + aheadBefore);
  secondsLeft += 1;
  const session = sessionOf('anna', 'a', 0, secondsLeft);
  const iat = truth / 1000;
  const claims = { ...tokenClaims(session.access_token), iat, exp: iat + secondsLeft };
  const access_token = tokenOf(claims);
  vi.setSystemTime(truth + aheadMs);
  return openPage({ backend: createClientDouble({ ...session, access_token }) });
}

it.each<[string, ...Parameters<typeof comeIn>]>([
  ['two hours ahead', 2 * hour],
  ['two hours behind', -2 * hour],
  ['right', 0],
  ['right, on a slow line', 9000],
  ['right again since the last visit', 0, 2 * hour],
])('a device whose clock is %s knows whether a Flash is over', async (_name, ...aheadMs) => {
  await comeIn(...aheadMs);
  expect(hasFlashEnded(evening)).toBe(false);
  // Thirty seconds past the end leave room for an estimate that is some seconds off.
  await vi.advanceTimersByTimeAsync(hour + 30_000);
  expect(hasFlashEnded(evening)).toBe(true);
});

it('a clock that is put right under an open page changes nothing', async () => {
  const { backend } = await comeIn(2 * hour);
  vi.setSystemTime(truth);
  backend.emit('SIGNED_IN');
  expect(Math.abs(backendNow() - truth)).toBeLessThan(1000);
});
