/*
 * Checks when the company editor raises `readRevision`, the number that tells the sections to read
 * again. `open` renders the hook over an in-memory service and hands back the subscription options
 * it received, so that a test can close and restore the channel by hand. It also collects the
 * revisions seen in renders, emptied once the first load has settled.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { act, renderHook, waitFor } from '@testing-library/react';
import { expect, it } from 'vitest';
import type { HintOptions } from '#backend/hintChannels.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import type { CompanyOwnerRuntime } from './owner.records.ts';
import { useCompanyEditor } from './useCompanyEditor.ts';

async function open() {
  const channels: HintOptions[] = [];
  // Stands for the stored company: `updateProfile` changes this very object, and later reads show
  // the change.
  const company = { id: 'legno', city: 'Torino' };
  const permissions = { role: 'owner', can_edit_profile: true, can_manage_identity: true };
  const runtime = {
    accountId: 'giulia',
    scope: { isReady: true, context_type: 'company', context_id: company.id, role: 'owner' },
    active: true,
    service: {
      // A fresh copy for each read, or a save would also alter data that the hook already holds.
      getManagement: async () => ({ company: { ...company }, permissions }),
      updateProfile: async ({ patch }: { patch: object }) => Object.assign(company, patch),
      subscribeNotificationEvents(_onHint: unknown, options: HintOptions) {
        channels.push(options);
        return Object.assign(() => {}, { ready: Promise.resolve() });
      },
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
  // Lets work still queued after the first read finish, so that its revisions do not count towards
  // a test.
  await act(() => new Promise((end) => setTimeout(end)));
  revisions.clear();
  return { channels, result, revisions };
}

it('lets the sections read once after a save, which itself reads before and after', async () => {
  const { result, revisions } = await open();
  const { readRevision } = result.current;
  await act(() => result.current.save(() => ({ city: 'Asti' })));
  expect(result.current.data?.company.city).toBe('Asti');
  // The set holds distinct values in the order of rendering, so an extra revision shown during the
  // save would appear as a third entry.
  expect([...revisions]).toEqual([readRevision, result.current.readRevision]);
});

it('lets the sections read when its channel was closed, and again once that is back', async () => {
  const { channels, result } = await open();
  const { readRevision } = result.current;
  await act(async () => channels[0]!.onClose!(createBackendError(503)));
  // The close passes for a hint, so the read it causes is followed by the sections.
  expect(result.current.readRevision).toBe(readRevision + 1);
  await act(async () => channels[0]!.onBack!());
  // The read after rejoining falls within the five fresh seconds, yet it counts because the
  // channel was closed with a reason.
  expect([channels.length, result.current.readRevision]).toEqual([2, readRevision + 2]);
});
