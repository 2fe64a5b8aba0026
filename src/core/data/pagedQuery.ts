import type { InfiniteData, QueryFunctionContext } from '@tanstack/react-query';

interface Row {
  id: string;
}

/** One page of a list as the backend gives it; `next_cursor` leads to the page after it. */
export interface Page<T extends Row = Row> {
  items: T[];
  has_more: boolean;
  next_cursor?: unknown;
  /** The rows that the last re-read kept unread. Part of the data, since the cache copies pages. */
  _passedOver?: readonly string[];
}

interface PagedRead<P> {
  read(from: unknown, signal: AbortSignal): Promise<P>;
  /** Whether any of these rows is on screen, or close to it. */
  isSeen(rows: readonly Row[]): boolean;
}

interface Reread {
  /** The rows of all pages. */
  held: ReadonlySet<string>;
  matter(rows: readonly Row[]): boolean;
  signal: AbortSignal;
}

interface Rows<T extends Row = Row> {
  items: T[];
}

/** After so many pages of nothing but new rows the list begins anew. */
const mostNewPages = 10;
const changed = new WeakSet<object>();

/** The next re-read of the list includes this page, even if nobody sees it. */
export function markPageChanged(page: Page): void {
  changed.add(page);
}

/** Whether the list was read again without this row: time to do so when somebody comes to it. */
export function wasPassedOver(pages: readonly Page[], rowId: string): boolean {
  const page = pages.find(({ items }) => items.some(({ id }) => id === rowId));
  return page?._passedOver?.includes(rowId) ?? false;
}

const passOver = <P extends Page>(page: P): P => ({
  ...page,
  _passedOver: page.items.map(({ id }) => id),
});

/**
 * The `queryFn` of a long list in the query cache. However many pages were loaded, reading the list
 * again asks for its beginning and for what is on screen; all other pages stay as they are.
 */
export function createPageReader<P extends Page>({ read, isSeen }: PagedRead<P>) {
  /**
   * Reads on from one position until all rows of the old page that matter were covered. Where all is
   * new, it goes on until it meets a row that is held: whoever reads there keeps their place.
   */
  async function readAgain(old: P, from: unknown, given: Reread, newPages = 0): Promise<P> {
    const fresh = await read(from, given.signal);
    const join = ({ items, has_more, next_cursor, _passedOver }: P): P => ({
      ...fresh,
      items: [...fresh.items, ...items],
      has_more,
      next_cursor,
      _passedOver,
    });
    if (!fresh.has_more) return fresh;
    const isNew = newPages < mostNewPages && !fresh.items.some(({ id }) => given.held.has(id));
    if (isNew) return join(await readAgain(old, fresh.next_cursor, given, newPages + 1));

    const ids = new Set(fresh.items.map(({ id }) => id));
    const end = old.items.findLastIndex(({ id }) => ids.has(id));
    if (end < 0) return fresh;
    // A fresh page that goes on after the last row in common has left the old rest out on purpose.
    const coversAll = fresh.items.at(-1)!.id !== old.items[end]!.id;
    const rest = { ...old, items: coversAll ? [] : old.items.slice(end + 1) };
    if (!rest.items.length && !old.has_more) return fresh;
    return join(
      given.matter(rest.items) ? await readAgain(rest, fresh.next_cursor, given) : passOver(rest),
    );
  }

  return async ({ client, queryKey, pageParam, signal }: QueryFunctionContext): Promise<P> => {
    const data = client.getQueryData<InfiniteData<P>>(queryKey);
    const position = JSON.stringify(pageParam);
    const index = data?.pageParams.findIndex((held) => JSON.stringify(held) === position) ?? -1;
    const old = data?.pages[index];
    if (!old) return read(pageParam, signal);
    const isChanged = changed.has(old);
    if (index > 0 && !isChanged && !isSeen(old.items)) return passOver(old);
    const matter = isChanged ? (rows: readonly Row[]) => rows.length > 0 : isSeen;
    const held = new Set(data!.pages.flatMap(({ items }) => items.map(({ id }) => id)));
    const page = await readAgain(old, pageParam, { matter, held, signal });
    changed.delete(old);
    return page;
  };
}

/** The rows of all pages; one that moved from page to page meanwhile counts where it comes first. */
export function rowsOf<T extends Row>(pages: readonly Rows<T>[]): T[] {
  const rows = new Map<string, T>();
  for (const { items } of pages)
    for (const row of items) if (!rows.has(row.id)) rows.set(row.id, row);
  return [...rows.values()];
}

type RowOf<P extends Rows> = P['items'][number];

/**
 * The page with other rows, without reading it again: `change` gives what takes a row's place. A page
 * whose rows all stay is the very same one.
 */
export function changeRows<P extends Rows>(page: P, change: (row: RowOf<P>) => RowOf<P>[]): P {
  const items = page.items.flatMap(change);
  const isSame =
    items.length === page.items.length && items.every((row, i) => row === page.items[i]);
  if (isSame) return page;
  const next = { ...page, items };
  if (changed.has(page)) changed.add(next);
  return next;
}

/** The same for every page of a list. */
export function changeAllRows<P extends Rows, C>(
  data: InfiniteData<P, C>,
  change: (row: RowOf<P>) => RowOf<P>[],
): InfiniteData<P, C> {
  const pages = data.pages.map((page) => changeRows(page, change));
  return pages.every((page, i) => page === data.pages[i]) ? data : { ...data, pages };
}
