import { expect, it, vi } from 'vitest';
import { replying } from '#backend/operation.fixtures.ts';
import { createBackendError } from '#core/data/errors.ts';
import { agreementCalls, type AgreementCommand } from './agreementCalls.records.ts';
import { createAgreementsController } from './agreements.controller.ts';
import { createAgreementService } from './agreementService.adapter.ts';

const me = { context_type: 'worker', context_id: 'w1' } as const;
const live = {
  ...{ id: 'g1', revision: 1, status: 'pending_worker', actions: ['confirm_terms'] },
  ...{ worker_context_type: 'worker', worker_context_id: 'w1', role: 'worker' },
  ...{ employer_context_type: 'company', employer_context_id: 'c1' },
  ...{ title: 'Inventario', opportunity_scope: 'flash', terms: {}, events: [] },
  ...{ document_snapshot: {}, document_sha256: 'a'.repeat(64) },
};
const receipt = {
  ...{ id: 'g1', title: 'Accordo archiviato', status: 'archived_redacted', revision: 2 },
  ...{ created_at: '2026-03-05T10:00:00Z', updated_at: '2026-03-05T10:00:00Z' },
  ...{ redacted: true, actions: [] },
};

async function openAgreements() {
  const world = { agreement: live as object, isSeen: true };
  const backend = vi.fn(async (command: AgreementCommand) => ({
    data: {
      ...{ ok: true, ...command, replayed: false, agreement: world.agreement },
      ...{ items: [world.agreement], has_more: false, next_cursor: null, can_create: true },
    },
  }));
  const manageAgreements = replying(agreementCalls.manageAgreements, backend);
  const service = createAgreementService({ manageAgreements });
  const scope = { ...me, isReady: true };
  const isInteractive = () => world.isSeen;
  const controller = createAgreementsController({ accountId: 'a1', scope, service, isInteractive });
  controller.reconcile();
  await vi.waitFor(() => expect(controller.getSnapshot().phase).toBe('ready'));
  await controller.choose('g1');
  backend.mockClear();
  return { world, backend, service, ...controller };
}

it('holds a step that was not acknowledged, and starts nothing else until it is', async () => {
  const { world, backend, getSnapshot, send, retry, refresh, choose } = await openAgreements();
  await send('dispute');
  await send('confirm_terms');
  await Promise.all([refresh(), choose(null), send('confirm_terms')]);
  expect(getSnapshot()).toMatchObject({ uncertain: true, busy: false, selected: { id: 'g1' } });
  world.agreement = { ...live, revision: 2, status: 'accepted' };
  await retry();
  await vi.waitFor(() => expect(getSnapshot().phase).toBe('ready'));
  const [first, second, ...reads] = backend.mock.calls.map(([command]) => command);
  expect(second).toEqual(first);
  expect(reads).toMatchObject([{ action: 'list' }]);
  expect(getSnapshot()).toMatchObject({ uncertain: false, selected: { status: 'accepted' } });
});

it('drops a refused step together with what it was based on, until somebody comes back', async () => {
  const { backend, getSnapshot, send, reconcile } = await openAgreements();
  backend.mockRejectedValueOnce(createBackendError(409, 'BACKEND_409'));
  await send('confirm_terms');
  expect(getSnapshot()).toMatchObject({ phase: 'error', uncertain: false, selected: null });
  reconcile();
  await vi.waitFor(() => expect(getSnapshot()).toMatchObject({ phase: 'ready', error: null }));
});

it('keeps what it has read while the network is gone, and reads again afterwards', async () => {
  const { backend, getSnapshot, refresh, reconcile } = await openAgreements();
  backend.mockRejectedValueOnce(createBackendError(503, 'BACKEND_UNAVAILABLE'));
  await refresh();
  const kept = { items: [{ id: 'g1' }], selected: { id: 'g1' } };
  expect(getSnapshot()).toMatchObject({ ...kept, phase: 'error', isRefused: false });
  reconcile();
  await vi.waitFor(() => expect(getSnapshot()).toMatchObject({ ...kept, phase: 'ready' }));
});

it('never shows an agreement again once it has seen its receipt', async () => {
  const { world, getSnapshot, refresh } = await openAgreements();
  world.agreement = receipt;
  await refresh();
  expect(getSnapshot()).toMatchObject({ selected: receipt, redactedObserved: true });
  world.agreement = live;
  await refresh();
  expect(getSnapshot()).toMatchObject({ phase: 'error', items: [] });
});

it('reads after a write elsewhere only when it is seen again', async () => {
  const { world, backend, service, reconcile } = await openAgreements();
  Object.assign(world, { isSeen: false, agreement: { ...live, revision: 2 } });
  const step = { agreement_id: 'g1', expected_revision: 1, mutation_id: 'm' };
  await service.manageAgreements({ ...me, ...step, action: 'confirm_terms' });
  expect(backend).toHaveBeenCalledTimes(1);
  world.isSeen = true;
  reconcile();
  const asked = backend.mock.calls.slice(1).map(([command]) => command);
  expect(asked).toMatchObject([{ action: 'list' }, { action: 'get' }]);
});

it('opens the chosen agreement although its list changes meanwhile', async () => {
  const { world, backend, getSnapshot, service, choose, reconcile } = await openAgreements();
  const opening = choose('g1');
  world.agreement = { ...live, revision: 2, status: 'accepted' };
  const step = { agreement_id: 'g1', expected_revision: 1, mutation_id: 'm' };
  await service.manageAgreements({ ...me, ...step, action: 'confirm_terms' });
  reconcile();
  await opening;
  expect(getSnapshot()).toMatchObject({ detailLoading: false, selected: { id: 'g1' } });
  await vi.waitFor(() => expect(getSnapshot().items).toMatchObject([{ status: 'accepted' }]));
  expect(backend).toHaveBeenCalledTimes(4);
});
