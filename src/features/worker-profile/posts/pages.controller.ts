import { createLatest } from '#core/data/currency.ts';
import { codeError } from '#core/data/errors.ts';
import { isDefinitiveError } from '#core/data/refusals.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import type { Page, PageCursor } from './pages.records.ts';
import type { Entry } from './profilePost.records.ts';

export interface PagesSnapshot<Item> {
  status: 'idle' | 'loading' | 'ready' | 'error';
  items: readonly Item[];
  has_more: boolean;
  loadingMore: boolean;
  /** Beside the status `ready`, the list is as it was before the read that failed. */
  error: 'read' | 'append' | null;
}

interface PagesOptions<Item extends Entry, P extends Page<Item>> {
  readPage(cursor: PageCursor | null): Promise<P>;
  /** Of an entry that is read again: what a receipt confirmed may be newer than the read. */
  merge?(held: Item, read: Item): Item;
  /** Hears the last page of every read that was accepted. */
  onPage?(page: P): void;
}

const empty = { items: [], has_more: false, loadingMore: false, error: null };

/** A list read page by page. It stays while it is read again, and through failures that pass. */
export function createPages<Item extends Entry, P extends Page<Item>>(
  options: PagesOptions<Item, P>,
) {
  const { readPage, merge = (_held, read) => read } = options;
  const state = createSnapshot<PagesSnapshot<Item>>({ status: 'idle', ...empty });
  const latest = createLatest();
  let cursor: PageCursor | null = null;
  /** How many pages a re-read asks for: also the one that is on its way. */
  let wantedPages = 1;
  let isRereading = false;

  const find = (id: string) => state.getSnapshot().items.find((item) => item.id === id);

  async function read(kind: 'read' | 'append'): Promise<boolean> {
    const isLatest = latest.begin();
    const isAppend = kind === 'append';
    isRereading = !isAppend;
    if (isAppend) wantedPages += 1;
    try {
      const found: Item[] = [];
      let page: P | undefined;
      let pages = 0;
      do {
        page = await readPage(page?.next_cursor ?? (isAppend ? cursor : null));
        if (!isLatest()) return false;
        found.push(...page.items);
        pages += 1;
      } while (page.has_more && pages < (isAppend ? 1 : wantedPages));
      const items = isAppend
        ? [...state.getSnapshot().items, ...found]
        : found.map((item) => merge(find(item.id) ?? item, item));
      if (new Set(items.map(({ id }) => id)).size < items.length)
        throw codeError('DUPLICATE_ENTRY');
      cursor = page.next_cursor;
      state.publish({ ...empty, status: 'ready', items, has_more: page.has_more });
      options.onPage?.(page);
      return true;
    } catch (error) {
      if (!isLatest()) return false;
      const stays = state.getSnapshot().status === 'ready' && !isDefinitiveError(error);
      wantedPages = stays ? wantedPages - Number(isAppend) : 1;
      if (stays) state.patch({ loadingMore: false, error: kind });
      else state.publish({ ...empty, status: 'error', error: 'read' });
      return false;
    } finally {
      if (isLatest()) isRereading = false;
    }
  }

  function refresh(): Promise<boolean> {
    if (state.getSnapshot().status !== 'ready') state.publish({ ...empty, status: 'loading' });
    return read('read');
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    find,
    /** Takes the place of any read on its way. True when its pages were accepted. */
    refresh,
    async loadMore(): Promise<boolean> {
      const { status, has_more, loadingMore } = state.getSnapshot();
      if (status !== 'ready' || !has_more || loadingMore) return false;
      state.patch({ loadingMore: true, error: null });
      if (!isRereading) return read('append');
      // The cursor is about to change: the re-read brings the next page along.
      wantedPages += 1;
      return true;
    },
    /** Writes what a receipt confirmed into one entry; null removes it. */
    change(id: string, next: (item: Item) => Item | null): void {
      const items = state
        .getSnapshot()
        .items.flatMap((item) => (item.id === id ? (next(item) ?? []) : item));
      state.patch({ items });
    },
    dispose(): void {
      latest.retire();
      state.clear();
    },
  });
}
