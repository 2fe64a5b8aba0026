/*
 * Checks through the fake screen that equal options share an observer, and that listeners leave
 * one by one.
 */
import { expect, it, vi } from 'vitest';
import { watchOnScreen } from './onScreen.ts';
import { fakeScreen } from './onScreen.fixtures.ts';

it('serves all who ask alike with one observer, until the last one leaves', () => {
  const screen = fakeScreen();
  const elements = [document.createElement('p'), document.createElement('p')] as const;
  const [first, second, other] = [vi.fn(), vi.fn(), vi.fn()];
  const leave = [
    watchOnScreen(elements[0], first),
    watchOnScreen(elements[0], second),
    watchOnScreen(elements[1], other),
  ];
  expect(screen.made.count).toBe(1);
  leave[0]!();
  screen.show(elements[0]);
  expect([first, second, other].map((heard) => heard.mock.calls.length)).toEqual([0, 1, 0]);
  // The first function runs a second time here, which must not disturb the listener that remains.
  for (const stop of leave) stop();
  screen.show(elements[1]);
  expect(other).not.toHaveBeenCalled();

  // Another margin needs its own observer, and the default one was dropped with its last listener:
  // 1 + 1 + 1 = 3.
  watchOnScreen(elements[0], first, { margin: '10px' })();
  watchOnScreen(elements[0], first)();
  expect(screen.made.count).toBe(3);
});
