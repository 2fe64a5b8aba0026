/*
 * Tests the kept commands together with the repeated sending: a reply that gets lost leads to a
 * second attempt under the same id, while a refusal goes straight to the caller.
 */
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { createKeptCommands } from './keptCommands.controller.ts';

it('asks once more for a lost reply before anybody hears of it, but not after a refusal', async () => {
  const commands = createKeptCommands({
    acting: { context_type: 'worker', context_id: 'sara', expected_account_id: 'account' },
    assertCurrent() {},
    changed: () => new Error('changed'),
  });
  const send = vi.fn();
  const ids = () => send.mock.calls.map(([{ command_id }]) => command_id as string);
  send.mockRejectedValueOnce(new TypeError('Failed to fetch')).mockResolvedValueOnce('done');
  await expect(commands.runSurely('delete', {}, send)).resolves.toBe('done');
  // Two calls but one distinct id, so the backend can recognise the repeat.
  expect([ids().length, new Set(ids()).size]).toEqual([2, 1]);
  send.mockRejectedValueOnce(createBackendError(403));
  await expect(commands.runSurely('delete', {}, send)).rejects.toMatchObject({ status: 403 });
  // Two calls from before and one now: the 403 was not tried again.
  expect(ids()).toHaveLength(3);
});
