/*
 * Changes the props of a mounted `PostCount` and compares the number in place, the numbers on
 * their way out and the animations that `fakeMotion` lists as running. `show` keeps to one element
 * through all changes, since a count remembers its last value by element and a fresh one would
 * have nothing to roll from.
 */
import { render } from '@testing-library/react';
import { expect, it } from 'vitest';
import { fakeMotion } from '#core/page/motion.fixtures.ts';
import { sendWindowEvent } from '#core/page/windowEvents.ts';
import { PostCount } from './PostCount.tsx';

function show(value: unknown) {
  const { rerender, container } = render(<PostCount value={value} scopeKey="a" />);
  const count = container.firstElementChild as HTMLElement;
  return {
    count,
    change: (next: unknown, scopeKey = 'a') =>
      rerender(<PostCount value={next} scopeKey={scopeKey} />),
    shown: () => count.querySelector('[data-count-current]')!.textContent,
    leaving: () => [...count.querySelectorAll('[aria-hidden]')].map((old) => old.textContent),
  };
}

it('rolls upwards when it grows and downwards when it falls', () => {
  const { running } = fakeMotion();
  const { change, shown, leaving, count } = show(4);
  expect(running).toEqual([]);
  change(5);
  expect([shown(), leaving()]).toEqual(['5', ['4']]);
  // From 4 to 5 `direction` is 1, so the new number starts at 85 * 1 percent, below its place, and
  // turned by -75 * 1 degrees.
  expect(running[0]!.frames[0]!.transform).toBe('translateY(85%) rotateX(-75deg)');
  // The next change ends the roll that is still running.
  change(3);
  // Two animations, not four: the first roll was cancelled and its '4' removed before '5' began to
  // leave.
  expect([shown(), leaving(), running.length]).toEqual(['3', ['5'], 2]);
  expect(running[0]!.frames[0]!.transform).toBe('translateY(-85%) rotateX(75deg)');
  sendWindowEvent('vesk:native-app-state-change', { isActive: false });
  expect([shown(), leaving(), running, count.dataset.countAnimating]).toEqual([
    '3',
    [],
    [],
    undefined,
  ]);
});

it.each<[string, unknown, unknown, string?]>([
  ['what looks the same', 1001, 1002],
  ['what was no count', '—', 3],
  ['the count of another post', 4, 5, 'b'],
])('does not roll %s', (_what, from, to, scopeKey) => {
  const { running } = fakeMotion();
  const { change } = show(from);
  change(to, scopeKey);
  expect(running).toEqual([]);
});

it('stands still for who wants it so, and writes long numbers small', () => {
  const { running } = fakeMotion({ reduced: true });
  const { change, shown, count } = show(1);
  change(1_500_000_000);
  expect([shown(), running.length]).toEqual(['1,5Mld', 0]);
  expect(count).toHaveAttribute('title', '1500000000');
  expect(count.style.fontSize).toBe('10px');
  // '1,5Mld' has six characters and is written small; '123M+' has five, which is not more than 5,
  // so the size is cleared.
  change(123_456_789);
  expect([shown(), count.style.fontSize]).toEqual(['123M+', '']);
});
