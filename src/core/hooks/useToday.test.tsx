/*
 * Checks with a faked clock that the hook rerenders across midnight.
 */
import { act, renderHook } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { useToday } from './useToday.ts';

afterEach(() => vi.useRealTimers());

test('a day begins under an open page', () => {
  vi.useFakeTimers({ now: new Date(2026, 2, 5, 23, 58) });
  const { result } = renderHook(useToday);
  expect(new Date(result.current).getDate()).toBe(5);
  // The minute ticks fall at 23:59, 00:00 and 00:01; the second changes the day.
  act(() => void vi.advanceTimersByTime(3 * 60_000));
  expect(new Date(result.current).getDate()).toBe(6);
});
