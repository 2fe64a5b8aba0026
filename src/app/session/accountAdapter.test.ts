import { expect, it } from 'vitest';
import { createAccountAdapter } from './accountAdapter.ts';
import { createContextIdentityAdapter } from './contextAdapter.ts';
import { createClientDouble, sessionOf } from './session.fixtures.ts';

const operation_id = '11111111-1111-4111-8111-111111111111';

function open() {
  const backend = createClientDouble(sessionOf('anna'));
  return { backend, adapter: createAccountAdapter(backend.client) };
}

it('lets only the latest read of the account count', async () => {
  const { adapter } = open();
  const [first, second] = await Promise.allSettled([
    adapter.getCurrentUser(),
    adapter.getCurrentUser(),
  ]);
  expect(first).toMatchObject({ reason: { code: 'AUTH_REQUEST_SUPERSEDED' } });
  expect(second).toMatchObject({ value: { id: 'anna' } });
  const copy = adapter.getAuthenticatedUserSnapshot();
  copy!.id = 'changed';
  expect(adapter.getAuthenticatedUserSnapshot()).toMatchObject({ id: 'anna' });
});

it.each<[string, (at: ReturnType<typeof open>) => unknown, string]>([
  ['the account was edited', ({ backend }) => backend.emit('USER_UPDATED'), 'ACCOUNT_CHANGED'],
  ['the adapter ended', ({ adapter }) => adapter.dispose(), 'AUTH_ADAPTER_DISPOSED'],
])('drops an answer when %s meanwhile', async (_, disturb, code) => {
  const at = open();
  at.backend.answer = () => {
    disturb(at);
    return { id: 'anna' };
  };
  await expect(at.adapter.getCurrentUser()).rejects.toMatchObject({ code });
});

it("refuses somebody else's account", async () => {
  const { adapter, backend } = open();
  backend.answer = () => ({ id: 'bruno' });
  await expect(adapter.getCurrentUser()).rejects.toMatchObject({
    code: 'INVALID_ACCOUNT_RESPONSE',
  });
  expect(adapter.getAuthenticatedUserSnapshot()).toBeNull();
});

it('checks the receipt of an old ownership link, and reads one at a time', async () => {
  const { backend } = open();
  const adapter = createContextIdentityAdapter(backend.client);
  const receipt = {
    operation_id,
    status: 'claimed',
    revision: 1,
    issued_at: '2026-02-01T10:00:00Z',
    expires_at: '2026-02-01T10:05:00Z',
    context_type: 'worker',
    context_id: 'a'.repeat(24),
    target_available: true,
  };
  const read = () => adapter.getProfileOwnershipReceipt({ operation_id });
  backend.answer = () => receipt;
  const first = read();
  await expect(read()).rejects.toMatchObject({ code: 'AUTH_COMMAND_PENDING' });
  expect(await first).toEqual(receipt);
  for (const fault of [
    { target_available: false },
    { expires_at: '2026-02-01T10:05:01Z' },
    { operation_id: operation_id.replace('1', '2') },
  ]) {
    backend.answer = () => ({ ...receipt, ...fault });
    await expect(read()).rejects.toMatchObject({ code: 'INVALID_OWNERSHIP_RESPONSE' });
  }
  const upperCase = { operation_id: 'AAAAAAAA-1111-4111-8111-111111111111' };
  await expect(adapter.cancelProfileOwnership(upperCase)).rejects.toMatchObject({ status: 400 });
});
