/*
 * Checks which replies the parser refuses and how the sheet behaves when a further page fails and
 * is tried again. The first part calls the parser directly; the second renders the sheet with a
 * mocked service and walks through three replies in order.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { parsePublicConnections } from './publicConnections.records.ts';
import { PublicConnectionsSheet } from './PublicConnectionsSheet.tsx';

const person = (id: string, name = id) => ({ type: 'worker', id, name });
/**
 * Without a next_offset this is a last page. The count stays 3 whatever the list holds, so the
 * short lists used here never exceed it.
 */
const page = (connections: object[], offset = 0, next_offset: number | null = null) => ({
  count_exact: true,
  connectionCount: 3,
  connections,
  pagination: { has_more: next_offset !== null, limit: 30, offset, next_offset },
});

// Each reply departs from a valid first page in one respect. The gap, for instance, holds one row
// but says the next page starts at 2.
it.each([
  ['an inexact count', { ...page([]), count_exact: false }, 'INVALID_PUBLIC_NETWORK'],
  ['another page', page([], 30), 'INVALID_PUBLIC_NETWORK'],
  ['a gap', page([person('a')], 0, 2), 'INVALID_PUBLIC_NETWORK'],
  ['a page that leads to itself', page([], 0, 0), 'INVALID_PUBLIC_NETWORK'],
  ['somebody private', page([{ ...person('a'), is_private: true }]), 'INVALID_PUBLIC_IDENTITY'],
])('refuses %s', (_what, reply, code) => {
  expect(() => parsePublicConnections(reply, 0)).toThrow(code);
});

it('keeps its rows when the next page fails, and shows nobody twice', async () => {
  // The replies are used up in this order: the first page, a failure for the second, then the
  // second page on retry, where Anna returns under a longer name.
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
  render(<PublicConnectionsSheet open onOpenChange={() => {}} runtime={runtime} />);

  fireEvent.click(await screen.findByText('Carica altri'));
  const again = await screen.findByText('Riprova caricamento');
  // Bruno must still be there after the failure, which shows that the first rows were not thrown
  // away.
  expect(screen.queryByText('Bruno')).not.toBeNull();
  fireEvent.click(again);
  fireEvent.click(await screen.findByText('Anna Rossi'));
  // The text is matched as a whole, so 'Anna Rossi' does not count as 'Anna'; a hit would mean
  // that the old card is still shown.
  expect(screen.queryByText('Anna')).toBeNull();
  expect(runtime.onProfile).toHaveBeenCalledWith('/ProfiloLavoratore?workerId=a');
});
