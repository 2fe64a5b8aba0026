/*
 * Follows one query through a failure, a second call that hangs and its late answer, on a clock
 * that the test moves by hand. Each look gives whether the list never came and whether its button
 * is busy.
 */
import { QueryClient, QueryClientProvider, useQuery } from '@tanstack/react-query';
import { act, renderHook } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { useFailedRead } from './useFailedRead.ts';

it('keeps saying that a list never came while it is asked for again, and lets one ask a call that hangs', async () => {
  vi.useFakeTimers();
  let answer = () => Promise.reject<string>(new Error('500'));
  // With retries the first failure would be reported only after several waits.
  const client = new QueryClient({ defaultOptions: { queries: { retry: false } } });
  const { result } = renderHook(
    () => {
      // Wrapped, so that the later change of `answer` reaches the query.
      const query = useQuery({ queryKey: ['stories'], queryFn: () => answer() });
      return { query, ...useFailedRead(query) };
    },
    {
      wrapper: ({ children }) => (
        <QueryClientProvider client={client}>{children}</QueryClientProvider>
      ),
    },
  );
  const look = () => [result.current.hasFailed, result.current.busy];
  const wait = (milliseconds: number) => act(() => vi.advanceTimersByTimeAsync(milliseconds));
  expect(look()).toEqual([false, true]);
  await wait(10);
  expect(look()).toEqual([true, false]);

  const { promise, resolve } = Promise.withResolvers<string>();
  answer = () => promise;
  act(() => void result.current.query.refetch());
  await wait(10);
  expect(look()).toEqual([true, true]);
  // Now 3010 ms have passed since the second call, beyond the 3000 of patience: the button is
  // free, though the call still runs.
  await wait(3000);
  expect(look()).toEqual([true, false]);
  resolve('there');
  await wait(10);
  expect(look()).toEqual([false, false]);
  vi.useRealTimers();
});
