/*
 * Drives the pinned list through a first page, a failed second page and a successful retry, to
 * show that a failure does not wipe out messages already read.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { PinnedMessagesPanel } from './PinnedMessagesPanel.tsx';

const chat = { context_type: 'worker', context_id: 'w1', conversation_id: 'c1' } as const;

it('keeps the pinned messages that were read when the next ones do not come', async () => {
  // Built from the same chat and account as the binding, because the panel throws on a next cursor
  // that its ownership check rejects.
  const next_cursor = { ...chat, account_id: 'me', position: '7' };
  // Answers are used up in call order: page one, the 503, then page two, which has no has_more and
  // so ends the list.
  const listPinnedMessages = vi
    .fn<() => Promise<unknown>>()
    .mockResolvedValueOnce({
      items: [{ message: { id: 'm1', content: 'Alle nove' } }],
      has_more: true,
      next_cursor,
    })
    .mockRejectedValueOnce(createBackendError(503))
    .mockResolvedValueOnce({ items: [{ message: { id: 'm2', content: 'Porta le chiavi' } }] });
  render(
    <QueryClientProvider client={new QueryClient()}>
      <PinnedMessagesPanel
        service={{ listPinnedMessages } as never}
        binding={{ chat, accountId: 'me', isCurrent: () => true }}
        onOpenMessage={() => {}}
      />
    </QueryClientProvider>,
  );
  await userEvent.click(screen.getByRole('button', { name: 'Messaggi fissati' }));
  await userEvent.click(await screen.findByRole('button', { name: 'Carica altri' }));
  await userEvent.click(await screen.findByRole('button', { name: 'Riprova caricamento' }));
  await screen.findByRole('button', { name: 'Porta le chiavi' });
  // The first page's message must still be there beside the one loaded by the retry.
  expect(screen.getByRole('button', { name: 'Alle nove' })).toBeVisible();
});
