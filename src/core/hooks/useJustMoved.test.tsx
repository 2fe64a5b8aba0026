/*
 * Checks, on a clock moved by hand, that a change of order counts as a move for a short while
 * only.
 */
import { act, renderHook } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { useJustMoved } from './useJustMoved.ts';

afterEach(() => {
  vi.useRealTimers();
});

it('is true for a moment after a change of places, but not when the first buttons come', () => {
  vi.useFakeTimers();
  const { result, rerender } = renderHook(useJustMoved, { initialProps: '' });
  const wait = (ms: number) =>
    act(() => {
      vi.advanceTimersByTime(ms);
    });
  rerender('sara,giulia');
  expect(result.current).toBe(false);
  // Longer than the 350 ms of settling, so the first names become the order to compare with.
  wait(1000);
  rerender('giulia,sara');
  expect(result.current).toBe(true);
  wait(200);
  expect(result.current).toBe(true);
  // Together 400 ms since the change.
  wait(200);
  expect(result.current).toBe(false);
});
