/*
 * Checks that a closing sent by one view of the hook is followed up by a second view, which shares
 * the service with the first but none of its React state.
 */
import { act, renderHook, waitFor } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { createCompanyLifecycleService } from './lifecycleService.adapter.ts';
import { useCompanyLifecycle } from './useCompanyLifecycle.ts';

it('follows up a closing whose own view went with the company before the answer came', async () => {
  // Stays unresolved until the second view is open, so that the first unmounts with its command
  // still on the way.
  const answer = Promise.withResolvers<{ ok: true }>();
  const list = { ok: true, companies: [], requests: [] } as const;
  const service = createCompanyLifecycleService({
    manageLifecycle: async ({ action }) => (action === 'list' ? list : answer.promise),
  });
  const onChanged = vi.fn(async () => {});
  const openView = () =>
    renderHook(() => useCompanyLifecycle({ service, accountId: 'giulia', onChanged }));

  const gone = openView();
  const close = { action: 'close', confirmation: 'CLOSE_COMPANY' } as const;
  await act(async () => {
    void gone.result.current.run({ ...close, company_id: 'c1', expected_revision: 1 });
  });
  gone.unmount();

  const { result } = openView();
  // The second view found the held command in the service but is not running it yet, which is what
  // counts as unknown.
  expect(result.current.isUnknown).toBe(true);
  answer.resolve({ ok: true });
  await waitFor(() => expect(result.current.isLocked).toBe(false));
  // Once, and by the second view: the first stops before its follow-up because it is no longer
  // mounted.
  expect(onChanged).toHaveBeenCalledOnce();
});
