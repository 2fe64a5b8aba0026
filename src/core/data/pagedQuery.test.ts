/*
 * Reads an alphabet of rows through a real infinite query and checks which pages a re-read asks
 * for, what is then shown and which rows count as passed over. Each test changes `list` or `seen`,
 * calls `readAgain` and compares the cursors it used. Five pages are loaded beforehand: bcd, efg,
 * hij, klm and nop, read from the cursors '', d, g, j and m.
 */
import { type InfiniteData, InfiniteQueryObserver, QueryClient } from '@tanstack/react-query';
import { beforeEach, expect, it, vi } from 'vitest';
import {
  changeAllRows,
  createPageReader,
  markPageChanged,
  type Page,
  rowsOf,
  wasPassedOver,
} from './pagedQuery.ts';

const queryKey = ['letters'];
const pageSize = 3;
/** One letter is one row. */
let list: string;
/**
 * The letters on screen; a page counts as seen when it holds at least one of them.
 */
let seen: string;
let observer: InfiniteQueryObserver<Page, Error, InfiniteData<Page>, string[]>;

/** Pages are found by the row before them, as the backend does. */
const read = vi.fn(async (from: unknown): Promise<Page> => {
  // Comparing letters instead of looking the cursor up means that a cursor still works when its
  // own row has been deleted. The empty one comes before every letter.
  const rest = list.split('').filter((id) => id > (from as string));
  const items = rest.slice(0, pageSize).map((id) => ({ id }));
  return { items, has_more: rest.length > pageSize, next_cursor: items.at(-1)?.id };
});

const shown = () =>
  rowsOf(observer.getCurrentResult().data!.pages)
    .map(({ id }) => id)
    .join('');
const passedOver = () =>
  shown()
    .split('')
    .filter((id) => wasPassedOver(observer.getCurrentResult().data!.pages, id))
    .join('');
/**
 * Clears the earlier calls first, so the result holds only the cursors of this re-read, in order.
 * A failed refetch resolves too, so it does not throw here.
 */
const readAgain = async () => {
  read.mockClear();
  await observer.refetch();
  return read.mock.calls.map(([from]) => from);
};

beforeEach(async () => {
  list = 'bcdefghijklmnopqrst';
  seen = '';
  read.mockClear();
  // A new client for each test keeps pages from passing between tests under the same key. Without
  // retries, one failed read ends the re-read.
  observer = new InfiniteQueryObserver(new QueryClient(), {
    queryKey,
    queryFn: createPageReader({ read, isSeen: (rows) => rows.some(({ id }) => seen.includes(id)) }),
    retry: false,
    initialPageParam: '' as unknown,
    getNextPageParam: ({ has_more, next_cursor }: Page) => (has_more ? next_cursor : undefined),
  });
  await observer.refetch();
  for (let page = 1; page < 5; page += 1) await observer.fetchNextPage();
});

it('reads the beginning and what is seen again, however long the list', async () => {
  expect(shown()).toBe('bcdefghijklmnop');
  seen = 'j';
  expect(await readAgain()).toEqual(['', 'g']);
  expect(shown()).toBe('bcdefghijklmnop');

  // `a` is new and `m` is gone. The first page becomes abc, yet `d` stays visible, and so does
  // `m`, because its page was not read.
  list = 'abcdefghijklnopqrst';
  expect(await readAgain()).toEqual(['', 'g']);
  expect(shown()).toBe('abcdefghijklmnop');

  const page = observer.getCurrentResult().data!.pages[4]!;
  expect([page.items[0]!.id, wasPassedOver([page], 'n')]).toEqual(['n', true]);
  // Now the page after `j` is read and returns k, l and n. `m` disappears, and `n`, which the last
  // page had too, is shown once.
  seen = 'm';
  await readAgain();
  expect(shown()).toBe('abcdefghijklnop');
});

it('drops rows that are gone, also when the page before them has grown', async () => {
  list = 'abdefghijklmnopqrst';
  seen = 'd';
  await readAgain();
  expect(shown()).toBe('abdefghijklmnop');
  // The first page was abd and becomes abe: `d` goes, and `e` is not shown twice.
  list = list.replace('d', '');
  expect(await readAgain()).toEqual(['']);
  expect(shown()).toBe('abefghijklmnop');
});

it('reads on until it meets what it has, when everything at the top is new', async () => {
  list = `123456789${list}`;
  seen = 'm';
  // The first three reads bring only digits. The one from 9 returns bcd, which is known, so
  // reading on stops there, and j follows only because `m` is seen.
  expect(await readAgain()).toEqual(['', '3', '6', '9', 'j']);
  expect(shown()).toBe('123456789bcdefghijklmnop');
});

it('begins anew after a whole day of new rows', async () => {
  // Sixty characters from code 33 to 92, all sorting before the letters, make twenty pages of new
  // rows. The old rows are let go instead of being joined to them.
  list = `${String.fromCodePoint(...Array.from({ length: 60 }, (_, n) => 33 + n))}${list}`;
  await readAgain();
  expect(shown()).not.toContain('b');
});

// In the first case the top page becomes abc, so `d` is on no page that was read. In the second,
// 123 is all new and bcd is read after it, so the unread rows begin at `e`.
it.each([
  ['pushed off their page', 'abcdefghijklmnop', 'defghijklmnop'],
  ['whose page has moved down', '123bcdefghijklmnop', 'efghijklmnop'],
])('knows rows %s as passed over, until they are read', async (_which, now, unread) => {
  list = now;
  await readAgain();
  expect(passedOver()).toBe(unread);
  seen = now;
  await readAgain();
  expect(passedOver()).toBe('');
});

it('knows rows as passed over still, when the re-read that had reached them fails', async () => {
  await readAgain();
  seen = 'eh';
  const answer = read.getMockImplementation()!;
  // The reads from '' and d succeed and the one from g fails. Rows e to g still count as passed
  // over although their page was answered, since a failed re-read changes nothing.
  read.mockImplementationOnce(answer).mockImplementationOnce(answer);
  read.mockRejectedValueOnce(new Error('offline'));
  await readAgain();
  expect(passedOver()).toBe('efghijklmnop');
});

it('reads a page again that somebody said has changed', async () => {
  markPageChanged(observer.getCurrentResult().data!.pages[3]!);
  expect(await readAgain()).toEqual(['', 'j']);
  // The mark holds for one re-read only.
  expect(await readAgain()).toEqual(['']);
});

it('goes on from the end of the list after a re-read', async () => {
  list = 'abcdefghijklmnopqrst';
  await readAgain();
  // The next cursor comes from the last page held, p, and not from the top page just read, so qrs
  // is added.
  await observer.fetchNextPage();
  expect(shown()).toBe('abcdefghijklmnopqrs');
});

it('changes rows without reading them; what was said of their page still holds', async () => {
  await readAgain();
  const before = observer.getCurrentResult().data!;
  // An empty list removes a row, so 15 rows become 14. Pages without a change stay the same
  // objects, and so does the whole data when no row changes.
  const after = changeAllRows(before, (row) => (row.id === 'l' ? [] : [row]));
  expect(rowsOf(after.pages)).toHaveLength(14);
  expect(after.pages[0]).toBe(before.pages[0]);
  expect(wasPassedOver(after.pages, 'k')).toBe(true);
  expect(changeAllRows(before, (row) => [row])).toBe(before);
});
