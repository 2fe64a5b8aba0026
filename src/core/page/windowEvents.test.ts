/*
 * Plays two returns of the network on fake time and counts the calls of listeners that join or
 * leave at different moments around them.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { onComeback, onNetworkBack } from './windowEvents.ts';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it('tries again when the network was announced before it carried anything', () => {
  const early = vi.fn();
  const stopEarly = onNetworkBack(early);
  const screen = vi.fn();
  const stopScreen = onComeback(screen);
  window.dispatchEvent(new Event('online'));
  expect(early).toHaveBeenCalledTimes(1);

  // Still within the two seconds, so a listener that joins now misses the first call but gets its
  // own repetition.
  vi.advanceTimersByTime(500);
  const failedSince = vi.fn();
  const stopFailed = onNetworkBack(failedSince);
  vi.advanceTimersByTime(60_000);
  expect([early, failedSince].map(({ mock }) => mock.calls.length)).toEqual([2, 1]);
  expect(screen.mock.calls).toEqual([['network'], ['network']]);
  stopScreen();

  const failedLater = vi.fn();
  onNetworkBack(failedLater)();
  window.dispatchEvent(new Event('online'));
  // Stopped after the immediate call and before the repetition, so each gains one call, not two.
  stopEarly();
  stopFailed();
  vi.advanceTimersByTime(60_000);
  expect([early, failedSince, failedLater].map(({ mock }) => mock.calls.length)).toEqual([3, 2, 0]);
});
