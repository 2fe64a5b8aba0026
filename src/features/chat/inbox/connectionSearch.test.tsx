/*
 * Tests useConnectionSearch inside a real QueryClient, with mocks for the two services. A change
 * of the typed text is imitated by rendering the hook again with another search value, and results
 * are read from its latest return value. One case follows paging through a failure, the other an
 * opening that is pressed twice and then abandoned.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { act, renderHook, waitFor } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { emptyActiveContext } from '#core/identity/scope.ts';
import { useConnectionSearch } from './useConnectionSearch.ts';

const me = { context_type: 'worker', context_id: 'w1' } as const;
/**
 * Names 'sara' as its query, so both tests search for that text.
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

/**
 * Makes new mocks and a new QueryClient for each test, so no cached page passes from one to the
 * other. The options object stays the same across renders; only the search text changes.
 */
function openSearch() {
  const getContextNetwork = vi.fn<(command: { cursor?: string }) => Promise<unknown>>();
  const openContextConversation = vi.fn<() => Promise<unknown>>();
  const onOpened = vi.fn<(id: string) => void>();
  const client = new QueryClient();
  const options = {
    networkService: { getContextNetwork } as never,
    chatService: { openContextConversation } as never,
    accountId: 'me',
    scope: { ...emptyActiveContext('me'), ...me, isReady: true },
    canAct: () => true,
    onOpened,
  };
  const { result, rerender } = renderHook(
    ({ search }: { search: string }) => useConnectionSearch(options, search),
    {
      initialProps: { search: '' },
      wrapper: ({ children }) => (
        <QueryClientProvider client={client}>{children}</QueryClientProvider>
      ),
    },
  );
  return {
    ...{ getContextNetwork, openContextConversation, onOpened },
    search: (search: string) => rerender({ search }),
    // A function, because result.current is replaced on each render and a copy taken once would go
    // stale.
    now: () => result.current,
    found: () => result.current.items.map(({ id }) => id),
  };
}

it('keeps the connections found when the next page does not come, and asks for it again', async () => {
  const { getContextNetwork, search, now, found } = openSearch();
  getContextNetwork
    .mockResolvedValueOnce(pageOf('a', 'after a'))
    .mockRejectedValueOnce(createBackendError(503))
    .mockResolvedValueOnce(pageOf('b', null));
  expect(now().phase).toBe('idle');
  search('sara');
  expect(now().phase).toBe('loading');
  await waitFor(() => expect(found()).toEqual(['a']));
  act(now().more!.onLoad);
  // While a further page loads, the hook stays 'ready' and marks more as busy, so the rows found
  // remain usable.
  expect(now()).toMatchObject({ phase: 'ready', more: { busy: true } });
  await waitFor(() => expect(now()).toMatchObject({ phase: 'ready', more: { failed: true } }));
  expect(found()).toEqual(['a']);
  act(now().more!.onLoad);
  await waitFor(() => expect(found()).toEqual(['a', 'b']));
  // The third request repeats the cursor of the failed second one.
  expect(getContextNetwork.mock.calls.map(([{ cursor }]) => cursor)).toEqual([
    undefined,
    'after a',
    'after a',
  ]);
});

it('opens a conversation once, and none that was left for another search', async () => {
  const { getContextNetwork, openContextConversation, onOpened, search, now } = openSearch();
  getContextNetwork.mockResolvedValue(pageOf('a', null));
  const connection = { status: 'accepted', other_context_type: 'worker', other_context_id: 'a' };
  // The receipt names the same actor and party as the request, and gives the conversation both at
  // the top and in the connection.
  const opened = {
    ...{ success: true, canChat: true, status: 'accepted', conversation_id: 'talk' },
    ...{ actor_context_type: me.context_type, actor_context_id: me.context_id },
    connection: { ...connection, conversation_id: 'talk' },
  };
  // Settled by hand, so the search can change while the first opening still waits.
  const answer = Promise.withResolvers();
  openContextConversation.mockReturnValueOnce(answer.promise).mockResolvedValue({ data: opened });
  // Waits for the rows, then presses twice in separate act calls, so the second press meets the
  // state that the first one left.
  const press = async () => {
    await waitFor(() => expect(now().phase).toBe('ready'));
    act(() => now().onOpen(now().items[0]!));
    act(() => now().onOpen(now().items[0]!));
  };
  search('sara');
  await press();
  expect(now()).toMatchObject({ phase: 'opening', busyKey: expect.anything() });
  // Leaves the search while the opening is pending. Its answer comes only afterwards and must not
  // reach onOpened.
  search('');
  answer.resolve({ data: opened });
  search('sara');
  await press();
  // Both openings were answered with 'talk', so a single call means that the abandoned one was
  // ignored.
  await waitFor(() => expect(onOpened.mock.calls).toEqual([['talk']]));
  // Four presses make two requests: the second press of each pair sends nothing.
  expect(openContextConversation).toHaveBeenCalledTimes(2);
});
