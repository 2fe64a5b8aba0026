import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { createKeptCommands } from './keptCommands.controller.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function open() {
  const commands = createKeptCommands({
    acting: { context_type: 'worker', context_id: 'sara', expected_account_id: 'account' },
    assertCurrent() {},
    changed: () => new Error('changed'),
  });
  const send = vi.fn();
  const ids = () => send.mock.calls.map(([{ command_id }]) => command_id as string);
  return { commands, send, ids };
}

it('gives up a command whose reply never comes, and sends the next attempt under its id', async () => {
  const { commands, send, ids } = open();
  send.mockReturnValueOnce(new Promise(() => {})).mockResolvedValue('done');
  await Promise.all([
    expect(commands.run('like', {}, send)).rejects.toThrow('Risposta non arrivata'),
    vi.advanceTimersByTimeAsync(25_000),
  ]);
  await expect(commands.run('like', {}, send)).resolves.toBe('done');
  expect(new Set(ids()).size).toBe(1);
});

it('asks once more for a lost reply before anybody hears of it, but not after a refusal', async () => {
  const { commands, send, ids } = open();
  send.mockRejectedValueOnce(new TypeError('Failed to fetch')).mockResolvedValueOnce('done');
  await expect(commands.runSurely('delete', {}, send)).resolves.toBe('done');
  expect([ids().length, new Set(ids()).size]).toEqual([2, 1]);
  send.mockRejectedValueOnce(createBackendError(403));
  await expect(commands.runSurely('delete', {}, send)).rejects.toMatchObject({ status: 403 });
  expect(ids()).toHaveLength(3);
});
