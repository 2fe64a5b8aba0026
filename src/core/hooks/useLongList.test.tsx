/*
 * Runs the long list hook against a real query client and a counted `read`, with pages 1 to 3
 * standing for their own content. `openList` mounts it and returns what a reader can do: load
 * more, read again, change the list. The tests then compare what is shown with the exact order of
 * the reads, mostly where a further page meets a failure, a re-read or another list.
 */
import { onlineManager, QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { act, renderHook, waitFor } from '@testing-library/react';
import { expect, it, onTestFinished, vi } from 'vitest';
import { createBackendError } from '../data/errors.ts';
import { useLongList } from './useLongList.ts';

/** A page is its number. */
const answer = async (page: number) => page;

/**
 * `first` is what the pages must be before the test goes on; null stands for a list that has not
 * come. A client of its own keeps the cache of one test out of the next.
 */
async function openList(first: unknown = [1], read = vi.fn(answer)) {
  const client = new QueryClient();
  const { result, rerender } = renderHook(
    ({ list, ...seen }: { readFor: string; enabled: boolean; list: string }) =>
      useLongList({
        ...seen,
        queryKey: [list],
        staleTime: Infinity,
        queryFn: ({ pageParam }) => read(pageParam),
        initialPageParam: 1,
        // Null after page 3 ends the list.
        getNextPageParam: (page) => (page < 3 ? page + 1 : null),
      }),
    {
      initialProps: { readFor: 'first', enabled: true, list: 'numbers' },
      wrapper: ({ children }) => (
        <QueryClientProvider client={client}>{children}</QueryClientProvider>
      ),
    },
  );
  await waitFor(() => expect(result.current.pages).toEqual(first));
  // Presses the button and waits until it is no longer busy. At the end of the list `more` is
  // null, which passes as well.
  const more = async () => {
    act(result.current.more!.onLoad);
    await waitFor(() => expect(result.current.more?.busy).not.toBe(true));
  };
  // The promise is not awaited, so a test can act while the re-read is still on its way.
  const refresh = () => act(() => void result.current.query.refetch());
  return { client, read, more, refresh, rerender, shown: () => result.current };
}

it('grows to its end, also with a page that is asked for during a re-read', async () => {
  const { read, more, refresh, shown } = await openList();
  refresh();
  await more();
  expect(shown().pages).toEqual([1, 2]);
  await more();
  expect(shown()).toMatchObject({ pages: [1, 2, 3], more: null });
  // Page 1 is read on opening and by the refresh; page 2 follows once, although it was asked for
  // in between.
  expect(read.mock.calls.flat()).toEqual([1, 1, 2, 3]);
});

// The columns are the status, how many reads in a row fail with it, what is then shown, and which
// pages were read. After 409 and 403 page 1 is read again; with 403 that read fails too, and the
// list goes.
it.each([
  ['stays through an outage', 503, 1, { pages: [1], hasFailed: false }, [2]],
  ['is read again when it has changed', 409, 1, { pages: [1], hasFailed: false }, [2, 1]],
  ['goes when it may no longer be seen', 403, 2, { pages: null, hasFailed: true }, [2, 1]],
])('%s: the next page fails with %i', async (_what, status, times, left, reads) => {
  const { read, more, refresh, shown } = await openList();
  // Forgets the read of the opening, but not how `read` answers.
  read.mockClear();
  for (let time = 0; time < times; time++) read.mockRejectedValueOnce(createBackendError(status));
  await more();
  expect(shown()).toMatchObject(left);
  expect(read.mock.calls.flat()).toEqual(reads);

  refresh();
  // Reading the list again does not clear the failure of the further page; the next press does.
  await waitFor(() => expect(shown().more).toMatchObject({ failed: true }));
  await more();
  expect(shown()).toMatchObject({ pages: [1, 2], more: { failed: false } });
});

it('is read again, under what is shown, for another reason to do so, but not in the background', async () => {
  const { read, more, rerender, shown } = await openList();
  await more();
  const list = 'numbers';
  rerender({ readFor: 'second', enabled: false, list });
  // Still the two reads from before: while disabled, the new reason causes none.
  expect(read).toHaveBeenCalledTimes(2);
  // The same reason given twice leads to one re-read of both pages, as the last line counts.
  for (const readFor of ['second', 'second']) rerender({ readFor, enabled: true, list });
  expect(shown().pages).toEqual([1, 2]);
  await waitFor(() => expect(read.mock.calls.flat()).toEqual([1, 2, 1, 2]));
});

it.each<[string, (client: QueryClient) => Promise<unknown>, number[]]>([
  ['a re-read', (client) => client.refetchQueries(), [1, 2]],
  [
    'a changed row',
    async (client) => {
      await client.cancelQueries();
      // After page 0 the next one is 1, so the press ends with 0 and 1 instead of 1 and 2.
      client.setQueryData(['numbers'], { pages: [0], pageParams: [1] });
    },
    [0, 1],
  ],
])('still brings the page that %s has stopped', async (_what, stop, pages) => {
  const { client, read, more, shown } = await openList();
  // This read never answers, so the press can finish only if the page is asked for anew.
  read.mockReturnValueOnce(new Promise(() => {}));
  const loaded = more();
  // The opening and the hanging read: now there is something to stop.
  await waitFor(() => expect(read).toHaveBeenCalledTimes(2));
  await act(() => stop(client));
  await loaded;
  expect(shown()).toMatchObject({ pages, more: { failed: false } });
});

it('does not grow for a press on the list that was there before', async () => {
  const { read, more, refresh, rerender, shown } = await openList();
  refresh();
  // Left waiting on purpose, so that the list changes between the press and its page.
  const loaded = more();
  rerender({ readFor: 'first', enabled: true, list: 'others' });
  await loaded;
  await waitFor(() => expect(shown().query.isFetching).toBe(false));
  expect(shown()).toMatchObject({ pages: [1], more: { busy: false } });
  expect(read).not.toHaveBeenCalledWith(2);
});

it('reports a page that failed at its button alone, also while the list is read again', async () => {
  const { read, more, refresh, shown } = await openList();
  read.mockRejectedValueOnce(createBackendError(503));
  await more();
  // Keeps the re-read open while the state is looked at.
  read.mockReturnValueOnce(new Promise(() => {}));
  refresh();
  await waitFor(() => expect(shown().query.isFetching).toBe(true));
  expect(shown()).toMatchObject({ hasFailed: false, more: { failed: true } });
});

it('begins at its first page after a refusal, which may concern a later one alone', async () => {
  const { read, more, refresh, shown } = await openList();
  await more();
  // Page 1 is still allowed. The first refresh reads both pages and is refused at the second,
  // which empties the list; the next one starts with page 1 alone and succeeds.
  read.mockImplementation(async (page) => {
    if (page > 1) throw createBackendError(403);
    return page;
  });
  refresh();
  await waitFor(() => expect(shown()).toMatchObject({ pages: null, hasFailed: true }));
  refresh();
  await waitFor(() => expect(shown()).toMatchObject({ pages: [1], hasFailed: false }));
});

it('says that it never came until it has, also offline and while it is asked for again', async () => {
  onlineManager.setOnline(false);
  // The online state is shared by the whole module, so it is put back even when the test fails.
  onTestFinished(() => onlineManager.setOnline(true));
  const failing = vi.fn(answer).mockRejectedValueOnce(new TypeError('Failed to fetch'));
  const { read, refresh, shown } = await openList(null, failing);
  await waitFor(() => expect(shown()).toMatchObject({ hasFailed: true, busy: false }));

  const { promise, resolve } = Promise.withResolvers<number>();
  // Holds the second try open, to see that the failure is still told while the list is busy.
  read.mockReturnValueOnce(promise);
  refresh();
  await waitFor(() => expect(shown().busy).toBe(true));
  expect(shown()).toMatchObject({ hasFailed: true, isAwaited: false });
  resolve(1);
  await waitFor(() => expect(shown()).toMatchObject({ pages: [1], hasFailed: false }));
});
