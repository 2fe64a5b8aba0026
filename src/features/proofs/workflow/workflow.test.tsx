/*
 * Runs the proof workflow and the consent switches together in one rendered hook, over a fake
 * service and a kind whose calls are mocked. `open` returns once the first read has ended, so each
 * test starts unlocked with the data `read`. The tests then swap the mocks between steps, drive
 * the hook by hints, presses and refreshes, and check what it shows and how often it read or
 * wrote.
 */
import { act, renderHook, waitFor } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { useConsentSwitches } from './useProofForm.ts';
import { useProofWorkflow } from './useProofWorkflow.ts';
import { type ProofRead, refuseChoice } from './workflow.records.ts';

const scope = { isReady: true, context_type: 'worker', context_id: 'w1' } as const;

/**
 * With a `refreshKey` the workflow does not subscribe to hints, so `hint` stays the empty
 * function; such a test asks for a re-read by rendering with another key.
 */
async function open(refreshKey?: string) {
  let hint = () => {};
  const service = {
    subscribeNotificationEvents(onHint: () => void) {
      hint = onHint;
      return Object.assign(() => {}, { ready: new Promise<void>(() => {}) });
    },
  };
  // Has neither `shows` nor `hasId`: the data never prove that a command was carried out, and no
  // command counts as one that can be sent again.
  const kind = {
    key: 'kind',
    list: vi.fn(async (_service: unknown, _read: ProofRead<string, object>) => 'read'),
    // The choice is a mere boolean: true makes an empty command, false throws without advice,
    // which ends in the general text of `adviceOf`.
    operation: (_data: string, isSound: boolean) => (isSound ? {} : refuseChoice('INVALID')),
    write: vi.fn(async () => {}),
  };
  const { result, rerender } = renderHook(
    (more) => {
      const proofs = useProofWorkflow({ accountId: 'a1', scope, service, ...more }, kind);
      // The object is new at each render, yet an edit survives, because the switches compare the
      // JSON of the failures and values.
      const [switches, change] = useConsentSwitches(proofs.failures, { isOn: false });
      return { ...proofs, switches, change };
    },
    { initialProps: refreshKey ? { refreshKey } : {} },
  );
  const rests = () =>
    waitFor(() => expect(result.current).toMatchObject({ isLocked: false, refreshing: false }));
  await rests();
  const mutate = (isSound = true) => act(() => result.current.mutate(isSound));
  // Looks `hint` up at each call, so a handler from a later subscription is used too.
  return { result, rerender, kind, rests, mutate, hint: () => hint() };
}

it('folds a burst of hints into one further read, which leaves what is being chosen', async () => {
  const { result, kind, rests, hint } = await open();
  act(() => result.current.change({ isOn: true }));
  act(() => {
    for (let i = 0; i < 11; i += 1) hint();
  });
  expect(result.current).toMatchObject({ data: 'read', refreshing: true });
  await rests();
  // Three reads in all, the opening one included, although eleven hints came.
  expect(kind.list).toHaveBeenCalledTimes(3);
  expect(result.current.switches).toEqual({ isOn: true });
});

it.each([
  [409, 'error'],
  [501, 'error'],
  [503, 'uncertain'],
])('keeps its data after a command fails with %i, and never resends', async (status, phase) => {
  const { result, kind, rests, hint } = await open();
  act(() => result.current.change({ isOn: true }));
  kind.write.mockRejectedValueOnce(createBackendError(status));
  // Kept without being awaited inside `act`, so that the phase in between can be checked before
  // the refresh.
  let sent: Promise<boolean> | undefined;
  await act(async () => {
    sent = result.current.mutate(true);
  });
  await waitFor(() => expect(result.current).toMatchObject({ phase, data: 'read' }));
  // No hint ends a doubt: only the person does, who looks.
  await act(async () => hint());
  await waitFor(() => expect(result.current).toMatchObject({ phase, refreshing: false }));
  act(() => result.current.refresh());
  expect(await sent).toBe(false);
  await rests();
  // A consent that was not saved must not look as if it had been.
  expect(result.current).toMatchObject({ phase: 'ready', switches: { isOn: false } });
  // After 503 the refresh goes through `repeat`, which must settle the doubt without a second
  // write, as the command has no id.
  expect(kind.write).toHaveBeenCalledTimes(1);
});

it.each([
  ['what is in its way by now', 'gone', 'Non siete più collegati.'],
  ['only what the status tells', 'read', 'I dati sono appena cambiati. Controllali e riprova.'],
])('says of a refused command %s', async (_what, read, reason) => {
  const { result, kind, mutate } = await open();
  kind.operation = (data) =>
    data === 'gone' ? refuseChoice('INVALID', 'Non siete più collegati.') : {};
  kind.write.mockRejectedValueOnce(createBackendError(409));
  // Set after the opening read: the command is still made from `read`, and only the read that
  // follows the refusal finds this value. With `gone` the new obstacle is the reason; with `read`
  // nothing is in the way, so the text for 409 remains.
  kind.list.mockResolvedValue(read);
  expect(await mutate()).toBe(false);
  expect(result.current).toMatchObject({ isRefused: true, reason, saving: false });
});

it('says why a command was refused as soon as that can be read, and no longer than it is true', async () => {
  const { result, kind, mutate, hint } = await open();
  kind.operation = (data) =>
    data === 'gone' ? refuseChoice('INVALID', 'Non siete più collegati.') : {};
  kind.write.mockRejectedValueOnce(createBackendError(403));
  // The data on screen were read at 0 failures and the complaint counts 1, so no reason can be
  // given until a read succeeds.
  kind.list.mockRejectedValue(createBackendError());
  // The second press finds out no more, and is not sent.
  for (const _press of ['refused', 'held back']) {
    expect(await mutate()).toBe(false);
    expect(result.current.reason).toContain('Non sappiamo ancora perché');
  }
  expect(kind.write).toHaveBeenCalledTimes(1);
  // This read carries 1 failure, enough to judge the complaint, and `gone` makes the operation
  // throw the advice expected below.
  kind.list.mockResolvedValue('gone');
  act(() => result.current.refresh());
  await waitFor(() => expect(result.current.reason).toBe('Non siete più collegati.'));
  expect(result.current.isRefused).toBe(true);
  // The obstacle disappears, which ends the complaint and with it the refused phase.
  kind.list.mockResolvedValue('read');
  act(hint);
  await waitFor(() => expect(result.current).toMatchObject({ phase: 'ready', error: null }));
});

it('forgets a refusal with the next press, also one that an outage holds back', async () => {
  const { result, kind, mutate, hint } = await open();
  kind.write.mockRejectedValueOnce(createBackendError(403));
  await mutate();
  expect(result.current.reason).toBe('Il profilo attivo non può farlo.');
  // The reason is already known here, so the next press drops it. Its own re-read fails, which
  // leaves a refusal with no reason: the press was not sent.
  kind.list.mockRejectedValue(createBackendError());
  act(hint);
  await waitFor(() => expect(result.current.refreshing).toBe(false));
  await mutate();
  expect(result.current).toMatchObject({ isRefused: true, reason: null });
  kind.list.mockResolvedValue('read');
  act(hint);
  await waitFor(() => expect(result.current).toMatchObject({ phase: 'ready', isRefused: false }));
});

it('sends nothing for a choice that is refused, nor before stale data are read again', async () => {
  const { result, rerender, kind, mutate } = await open('first');
  await mutate(false);
  expect(result.current.error).toBe('Scelta non valida. Aggiorna e riprova.');
  const stale = { phase: 'error', data: 'read', isLocked: false };
  kind.list.mockRejectedValue(createBackendError());
  rerender({ refreshKey: 'second' });
  // A failed re-read that nobody pressed for is an error but no refusal, and leaves the workflow
  // unlocked so that a press can try again.
  await waitFor(() => expect(result.current).toMatchObject({ ...stale, isRefused: false }));
  await mutate();
  expect(result.current).toMatchObject({ ...stale, isRefused: true });
  expect(kind.write).not.toHaveBeenCalled();
  kind.list.mockResolvedValue('read');
  // One press reads again and sends: the data come back as `read`, equal to what was on screen.
  expect(await mutate()).toBe(true);
});

it.each([
  ['the same', 'read', 1, { error: null }],
  ['something new', 'changed', 0, { error: expect.stringContaining('Non inviato') }],
  ['nothing', null, 0, { phase: 'error' }],
])('holds a press until a re-read ends, which finds %s', async (_found, data, writes, shown) => {
  const { result, kind, hint } = await open();
  let answer = () => {};
  const answered = new Promise<void>((resolve) => (answer = resolve));
  // Every further read waits for `answer`, so the press arrives while one is running. A null row
  // makes them reject, also the retry that the press itself starts.
  kind.list.mockImplementation(() =>
    answered.then(() => data ?? Promise.reject(createBackendError())),
  );
  await act(async () => hint());
  await act(async () => void result.current.mutate(true));
  expect(result.current.saving).toBe(true);
  expect(kind.write).not.toHaveBeenCalled();
  answer();
  await waitFor(() => expect(result.current).toMatchObject({ saving: false, ...shown }));
  expect(kind.write).toHaveBeenCalledTimes(writes);
});

it('lets the read after a command reuse data only when no hint came meanwhile', async () => {
  const { kind, mutate, hint } = await open();
  await mutate();
  // The second argument of `list` is the read; its `after` pairs the command with the data read
  // before it.
  expect(kind.list.mock.lastCall![1].after).toEqual({ command: {}, data: 'read' });
  // The hint arrives during the write, so something else may have changed and the earlier data
  // must not be reused.
  kind.write.mockImplementationOnce(async () => hint());
  await mutate();
  expect(kind.list.mock.lastCall![1].after).toBeNull();
});
