/*
 * Edits story or Reel rows directly in the query cache, in whichever lists hold them. The lists
 * are chosen once, by kind and lifetime, and every returned method works on that choice. A removal
 * hands back an undo, which relies on `putBack` to restore the row.
 */
import type { InvalidateOptions, QueryClient, QueryFilters } from '@tanstack/react-query';
import type { EphemeralKind } from '../adapter/presentation.records.ts';
import type { RowOf } from './ephemeralLists.controller.ts';
import type { EphemeralListOwner } from './ephemeralLists.records.ts';

const roots = { story: ['stories-home', 'highlights'], reel: ['flash-reels'] };

/** One row of Home's list is often in a profile's too: a change is written into all of them. */
export function cachedRows<Kind extends EphemeralKind>(
  client: QueryClient,
  { lifetimeKey }: Pick<EphemeralListOwner, 'lifetimeKey'>,
  kind: Kind,
) {
  type Row = RowOf<Kind>;
  type Rows = readonly Row[];
  const lists: QueryFilters = {
    // The lifetime is searched for anywhere in the key, because Home's stories hold it second
    // while highlights and Reels hold it last.
    predicate: ({ queryKey }) =>
      roots[kind].includes(String(queryKey[0])) && queryKey.includes(lifetimeKey),
  };
  const holding = (id: string) =>
    client.getQueriesData<Rows>(lists).flatMap(([key, rows = []]) => {
      // The position is looked up for each list, as the same row can stand elsewhere in another.
      // Queries without data count as empty.
      const index = rows.findIndex((row) => row.id === id);
      return index < 0 ? [] : [{ key, rows, index, row: rows[index]! }];
    });

  return Object.freeze({
    change(id: string, change: (row: Row) => Row): void {
      for (const { key, rows, index, row } of holding(id)) {
        client.setQueryData<Rows>(key, rows.with(index, change(row)));
      }
    },
    /** Returns the undo, which puts back this row and leaves every later change alone. */
    remove(id: string): () => void {
      const places = holding(id);
      for (const { key, rows, index } of places) {
        client.setQueryData<Rows>(key, rows.toSpliced(index, 1));
      }
      return () => {
        for (const { key, index, row } of places) {
          // Works on the list as it is at the undo, not on the copy from the removal; a list that
          // has left the cache is not created again.
          client.setQueryData<Rows>(key, (rows) => rows && putBack(rows, row, index));
        }
      };
    },
    cancelReads: () => client.cancelQueries(lists),
    reread: (options?: InvalidateOptions) => void client.invalidateQueries(lists, options),
  });
}

/**
 * A row that is already there, perhaps from a reread, is not added twice. An index past the end
 * appends: `b` with index 1 put into an empty list gives just `b`.
 */
export const putBack = <Row extends { id: string }>(
  rows: readonly Row[],
  row: Row,
  index: number,
): readonly Row[] => (rows.some(({ id }) => id === row.id) ? rows : rows.toSpliced(index, 0, row));
