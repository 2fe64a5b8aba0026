/*
 * Drives the paging hook through lists of turns and compares the page and cursor it ends on, then
 * checks when its key changes. The key stands for a due read, so a turn that leads nowhere must
 * leave it as it was.
 */
import { act, renderHook } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { useCursorPages } from './useCursorPages.ts';

/**
 * A tuple is spread into `turnTo`; without its second part the next cursor is undefined.
 */
type Turn = [page: number, next?: string | null] | 'restart' | 'other list';

// Going back uses the cursor kept for that page and not the one passed along: after `b` and `c`, a
// turn to page 2 with `d` ends at `b`.
it.each<[string, Turn[], page: number, cursor: string | null]>([
  ['begins at the first page', [], 1, null],
  [
    'goes on with the cursor of the page on screen',
    [
      [2, 'b'],
      [3, 'c'],
    ],
    3,
    'c',
  ],
  [
    'goes back by one page, not to the first',
    [
      [2, 'b'],
      [3, 'c'],
      [2, 'd'],
    ],
    2,
    'b',
  ],
  [
    'goes back to the first',
    [
      [2, 'b'],
      [1, 'c'],
    ],
    1,
    null,
  ],
  ['stays where nothing follows', [[2, 'b'], [3, null], [3]], 2, 'b'],
  ['stays on the first page', [[0, 'b']], 1, null],
  [
    'stays on the page that is asked for again',
    [
      [2, 'b'],
      [2, 'c'],
    ],
    2,
    'b',
  ],
  ['begins anew when it is told to', [[2, 'b'], 'restart'], 1, null],
  ['begins anew with another list', [[2, 'b'], 'other list'], 1, null],
])('%s', (_what, turns, page, cursor) => {
  const { result, rerender } = renderHook((list: string) => useCursorPages<string>(list), {
    initialProps: 'jobs',
  });
  for (const turn of turns) {
    // One `act` for each turn, so that the next one calls the functions of the latest render and
    // not those that still hold the older state.
    act(() => {
      if (turn === 'other list') rerender('talents');
      else if (turn === 'restart') result.current.restart();
      else result.current.turnTo(...turn);
    });
  }
  expect(result.current).toMatchObject({ page, cursor });
});

it('asks for another read only when one is due', () => {
  const { result } = renderHook(() => useCursorPages('jobs'));
  const { key } = result.current;
  act(() => result.current.turnTo(2, null));
  expect(result.current.key).toBe(key);
  const refresh = vi.fn();
  // A first page that failed is read through the given `refresh`, and the key stays. With `ready`
  // the hook restarts instead: the revision goes from 0 to 1, the key differs, and the count of
  // calls stays at 1.
  act(() => result.current.refresh({ status: 'error', refresh }));
  expect([result.current.key, refresh.mock.calls.length]).toEqual([key, 1]);
  act(() => result.current.refresh({ status: 'ready', refresh }));
  expect([result.current.key === key, refresh.mock.calls.length]).toEqual([false, 1]);
});
