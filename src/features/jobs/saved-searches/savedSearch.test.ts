/*
 * Tests which receipts count as confirming a command, how filters survive the way into the saved
 * form and back, and what a reopened page sees of a save still under way. The receipt cases vary
 * one matching pair of command and receipt; the last test runs the hook against a stubbed service
 * whose answer it holds back.
 */
import { act, renderHook } from '@testing-library/react';
import { expect, it } from 'vitest';
import { defaultDiscoveryFilters } from '../discovery/discovery.records.ts';
import {
  filtersFromCurrentSearch,
  savedSearchCalls,
  savedSearchFilters,
} from './savedSearch.records.ts';
import { useSavedSearches } from './useSavedSearches.ts';

const owner = { context_type: 'worker', context_id: 'w1', search_type: 'jobs' } as const;
/**
 * Shared by command and receipt, so that they agree unless a case overrides a field.
 */
const change = {
  ...owner,
  action: 'update',
  search_id: 's1',
  mutation_id: crypto.randomUUID(),
} as const;
const command = {
  ...change,
  expected_account_id: 'a',
  expected_revision: 2,
  expected_inventory_revision: 5,
  expected_write_version: 'a'.repeat(64),
};
/**
 * Fits the command: one change takes revision 2 to 3 and the inventory from 5 to 6.
 */
const receipt = {
  ...change,
  ok: true,
  function_version: 'supabase-saved-search-mutation-v3',
  search_revision: 3,
  inventory_revision: 6,
  changed: true,
  replayed: false,
};

// In the second case the replay answers 2 and 6, differences of 0 and 1, which are both allowed.
// The fourth fails because `changed` is still true beside `replayed`.
it.each<[object, boolean]>([
  [{}, true],
  [{ changed: false, replayed: true, search_revision: 2 }, true],
  [{ changed: false, search_revision: 2, inventory_revision: 5 }, true],
  [{ replayed: true }, false],
  [{ search_revision: 2 }, false],
  [{ inventory_revision: 7 }, false],
  [{ search_id: 's2' }, false],
  [{ context_id: 'w2' }, false],
])('a receipt with %o confirms the command: %s', (part, isConfirmed) => {
  const read = () => savedSearchCalls.manageSavedSearches.read({ ...receipt, ...part }, command);
  if (isConfirmed) expect(read).not.toThrow();
  else expect(read).toThrow(expect.objectContaining({ status: 503 }));
});

it('saves a search trimmed, without the Radar’s comparison, and gives it back', () => {
  const search = { ...defaultDiscoveryFilters, work_path: 'flash', search: ' bar ' } as const;
  expect(savedSearchFilters(filtersFromCurrentSearch(search, 'jobs')!, 'jobs')).toEqual({
    ...search,
    search: 'bar',
  });
  expect(filtersFromCurrentSearch({ ...search, focus: 'j1' }, 'workers')).toEqual({
    opportunity_scope: 'flash',
    category: 'all',
    keyword: 'bar',
  });
  // Junior access does not go with a flash path, so there is nothing to save.
  expect(filtersFromCurrentSearch({ ...search, career_access: 'junior' }, 'jobs')).toBeNull();
});

it('is no unsaved draft any more for a page that was opened anew while it was being saved', async () => {
  const answer = Promise.withResolvers<never>();
  const inventory = { inventory_revision: 0, write_access: { can_manage: true }, searches: [] };
  const options = {
    acting: { context_type: 'worker', context_id: 'w1', expected_account_id: 'a' },
    searchType: 'jobs',
    foreground: true,
    service: {
      manageSavedSearches: (given: { action: string }) =>
        given.action === 'list' ? Promise.resolve(inventory as never) : answer.promise,
    },
  } as const;
  // The empty async `act` lets the list arrive; without an inventory `create` would do nothing.
  const open = async () => {
    const page = renderHook(() => useSavedSearches(options));
    await act(async () => {});
    return page;
  };
  const left = await open();
  act(() => left.result.current.create(defaultDiscoveryFilters));
  // Needs its own `act`: `submit` uses the draft of the last render, which exists only once
  // `create` has taken effect.
  act(() => left.result.current.submit());
  left.unmount();
  const { result } = await open();
  expect(result.current.isBusy).toBe(true);
  // The first page is gone by now, yet settling its command must clear the draft kept for both.
  await act(async () => answer.resolve({} as never));
  expect([result.current.isBusy, result.current.draft]).toEqual([false, null]);
});
