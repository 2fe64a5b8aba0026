/*
 * Runs removals and an undo against a real `QueryClient` that holds two lists of one lifetime and
 * one of another.
 */
import { QueryClient } from '@tanstack/react-query';
import { expect, it } from 'vitest';
import { cachedRows } from './cachedRows.controller.ts';

it('puts back only the row whose deletion failed, and touches no other lifetime', () => {
  const client = new QueryClient();
  const keys = [
    ['stories-home', 'now'],
    ['highlights', 'giulia', 'now'],
    ['stories-home', 'earlier'],
  ];
  for (const key of keys) client.setQueryData(key, [{ id: 'a' }, { id: 'b' }, { id: 'c' }]);
  const lists = cachedRows(client, { lifetimeKey: 'now' }, 'story');
  const undo = lists.remove('a');
  lists.remove('b');
  undo();
  // A second undo must not add `a` twice.
  undo();
  const ids = keys.map((key) => client.getQueryData<{ id: string }[]>(key)!.map(({ id }) => id));
  // In the first two lists `abc` becomes `bc`, then `c`, then `ac`: `b` stays away.
  expect(ids.map((list) => list.join(''))).toEqual(['ac', 'ac', 'abc']);
});
