/*
 * Runs the sheet against a service with three prepared answers: a page of two people, a failure,
 * and a page that repeats the first person under a newer name. The clicks follow that order, so
 * one more or one fewer read would shift the answers.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { PublicConnectionsSheet } from './PublicConnectionsSheet.tsx';

const person = (id: string, name = id) => ({ type: 'worker', id, name });
/**
 * The limit of 30 has to equal `pageSize`, or the page is refused. `has_more` follows from
 * `next_offset`, so the two always agree.
 */
const page = (connections: object[], offset = 0, next_offset: number | null = null) => ({
  count_exact: true,
  connectionCount: 3,
  connections,
  pagination: { has_more: next_offset !== null, limit: 30, offset, next_offset },
});

it('keeps its rows when the next page fails, and shows nobody twice', async () => {
  const getPublicConnections = vi
    .fn()
    .mockResolvedValueOnce(page([person('a', 'Anna'), person('b', 'Bruno')], 0, 2))
    .mockRejectedValueOnce(createBackendError())
    .mockResolvedValueOnce(page([person('a', 'Anna Rossi')], 2));
  const runtime = {
    accountId: 'account',
    scope: { isReady: true, context_type: 'worker', context_id: 'me' },
    target: { context_type: 'company', context_id: 'forno' },
    service: { getPublicConnections },
    isInteractive: () => true,
    onProfile: vi.fn(),
  } as const;
  render(
    <QueryClientProvider client={new QueryClient()}>
      <PublicConnectionsSheet open onOpenChange={() => {}} runtime={runtime} />
    </QueryClientProvider>,
  );

  fireEvent.click(await screen.findByText('Carica altri'));
  const again = await screen.findByText('Riprova caricamento');
  // The first page must still be there beside the button that tries again.
  expect(screen.queryByText('Bruno')).not.toBeNull();
  fireEvent.click(again);
  fireEvent.click(await screen.findByText('Anna Rossi'));
  // The text must match in full, so "Anna Rossi" does not count as "Anna". The rows are still
  // there after the press because `onOpenChange` does nothing here.
  expect(screen.queryByText('Anna')).toBeNull();
  expect(runtime.onProfile).toHaveBeenCalledWith('/ProfiloLavoratore?workerId=a');
});
