/*
 * Renders the privacy requests panel over a facade with a mocked backend, once as owner and once
 * not, to compare which buttons appear.
 */
import { render, screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { createPrivacyFacade } from '#backend/facades/privacy.ts';
import { PrivacyRequestsPanel } from './PrivacyRequestsPanel.tsx';

const requests = [{ id: 'r1', request_type: 'export', status: 'requested' }];
const acting = {
  context_type: 'company',
  context_id: 'ferrero',
  expected_account_id: 'marco',
} as const;

it.each([true, false])('lets only the owner take a copy with them: %s', async (isOwner) => {
  const manageRequest = vi.fn().mockResolvedValue({ ok: true, requests });
  const service = createPrivacyFacade({ manageRequest });
  render(<PrivacyRequestsPanel {...{ service, acting, isOwner }} />);
  // Waiting for the cancel button proves that the request has been loaded. The next query does not
  // wait, so without this step a count of zero could simply mean that the list was not there yet.
  expect(await screen.findByRole('button', { name: 'Annulla' })).toBeEnabled();
  const copies = screen.queryAllByRole('button', { name: 'Scarica copia parziale' });
  expect(copies).toHaveLength(isOwner ? 1 : 0);
});
