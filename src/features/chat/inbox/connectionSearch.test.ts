/*
 * Takes the connection search through a first page, a failed second page and a repeated request,
 * with a stubbed network service in place of a backend.
 */
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { emptyActiveContext } from '#core/identity/scope.ts';
import { createChatConnectionSearch } from './connectionSearch.controller.ts';

const me = { context_type: 'worker', context_id: 'w1' } as const;
/**
 * Repeats the context and query of the question, as connectionPage demands. A null cursor makes it
 * the last page.
 */
const pageOf = (id: string, next_cursor: string | null) => ({
  success: true,
  context: { type: me.context_type, id: me.context_id },
  view: 'accepted',
  search: { query: 'sara' },
  items: [
    {
      id,
      status: 'accepted',
      conversation_id: null,
      other: { context_type: 'worker', context_id: id },
      other_context_type: 'worker',
      other_context_id: id,
    },
  ],
  pagination: { has_more: next_cursor !== null, next_cursor },
});

it('keeps the connections found when the next page does not come, and asks for it again', async () => {
  // Answers are used up in call order: page a, a 503, page b. The 503 has to count as not
  // definitive, or the controller would empty the list.
  const getContextNetwork = vi
    .fn<(command: { cursor?: string }) => Promise<unknown>>()
    .mockResolvedValueOnce(pageOf('a', 'after a'))
    .mockRejectedValueOnce(createBackendError(503))
    .mockResolvedValueOnce(pageOf('b', null));
  const search = createChatConnectionSearch({
    networkService: { getContextNetwork } as never,
    chatService: {} as never,
    accountId: 'me',
    scope: { ...emptyActiveContext('me'), ...me, isReady: true },
    canAct: () => true,
    onOpened() {},
  });
  const found = () => search.getSnapshot().items.map(({ id }) => id);
  await search.search('sara');
  expect(await search.loadMore()).toBe(false);
  expect(search.getSnapshot()).toMatchObject({ phase: 'ready', hasMore: true, moreFailed: true });
  expect(found()).toEqual(['a']);
  expect(await search.loadMore()).toBe(true);
  expect(found()).toEqual(['a', 'b']);
  // The second 'after a' shows that the failed request did not use up the cursor.
  expect(getContextNetwork.mock.calls.map(([{ cursor }]) => cursor)).toEqual([
    undefined,
    'after a',
    'after a',
  ]);
});
