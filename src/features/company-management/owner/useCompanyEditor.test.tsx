import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { act, renderHook, waitFor } from '@testing-library/react';
import { expect, it } from 'vitest';
import type { CompanyOwnerRuntime } from './owner.records.ts';
import { useCompanyEditor } from './useCompanyEditor.ts';

it('lets the sections read once after a save, which itself reads before and after', async () => {
  const company = { id: 'legno', city: 'Torino' };
  const permissions = { role: 'owner', can_edit_profile: true, can_manage_identity: true };
  const runtime = {
    accountId: 'giulia',
    scope: { isReady: true, context_type: 'company', context_id: company.id, role: 'owner' },
    active: true,
    service: {
      getManagement: async () => ({ company: { ...company }, permissions }),
      updateProfile: async ({ patch }: { patch: object }) => Object.assign(company, patch),
      subscribeNotificationEvents: () => Object.assign(() => {}, { ready: new Promise(() => {}) }),
    },
    onConfirmedProfilePolicy() {},
  } as unknown as CompanyOwnerRuntime;
  const client = new QueryClient();
  const revisions = new Set<number>();
  const { result } = renderHook(
    () => {
      const editor = useCompanyEditor(runtime);
      revisions.add(editor.readRevision);
      return editor;
    },
    {
      wrapper: ({ children }) => (
        <QueryClientProvider client={client}>{children}</QueryClientProvider>
      ),
    },
  );
  await waitFor(() => expect(result.current.phase).toBe('ready'));
  revisions.clear();
  const { readRevision } = result.current;
  await act(() => result.current.save(() => ({ city: 'Asti' })));
  expect(result.current.data?.company.city).toBe('Asti');
  expect([...revisions]).toEqual([readRevision, result.current.readRevision]);
});
