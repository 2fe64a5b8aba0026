/*
 * Runs the lifecycle service against a fake adapter that fails with a scripted list of statuses,
 * and checks how the service holds, repeats and drops a command that changes something. Each test
 * builds its own service, so neither the held command nor the bound account carries over to the
 * next test. Within a test the order of calls matters, since each call meets the state that the
 * last one left.
 */
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { onWindowEvent } from '#core/page/windowEvents.ts';
import { createCompanyLifecycleService } from './lifecycleService.adapter.ts';

const giulia = { expectedAccountId: 'giulia' };
const pause = {
  action: 'pause',
  company_id: 'c1',
  expected_revision: 1,
  operation_id: 'a',
} as const;
const resume = { ...pause, action: 'resume', operation_id: 'b' } as const;

/**
 * Each call to the adapter, reads included, takes the next status off the list and throws it. Once
 * the list is empty, calls succeed: open(503) fails the first and answers the rest.
 */
function open(...failures: number[]) {
  const sent = vi.fn(async () => {
    const status = failures.shift();
    if (status) throw createBackendError(status);
    return { ok: true as const };
  });
  return { sent, service: createCompanyLifecycleService({ manageLifecycle: sent }) };
}

it('holds an unknown command, and takes no other until it is acknowledged', async () => {
  const { sent, service } = open(503);
  await expect(service.manageLifecycle(pause, giulia)).rejects.toMatchObject({ status: 503 });
  // Nothing was confirmed yet, so this acknowledgement must leave the command held.
  service.acknowledgeOperation('a', 'giulia');
  expect(service.pendingOperation('giulia')).toEqual(pause);
  expect(service.pendingOperation('marco')).toBeNull();
  await expect(service.manageLifecycle(resume, giulia)).rejects.toThrow('RECONCILIATION_REQUIRED');
  await service.manageLifecycle({ action: 'list' }, giulia);

  await Promise.all([
    service.manageLifecycle(pause, giulia),
    service.manageLifecycle(pause, giulia),
  ]);
  await service.manageLifecycle(pause, giulia);
  // The failed pause, the list, and one resend shared by the two parallel calls. The last pause
  // gets the stored reply, and the refused resume never reached the adapter.
  expect(sent).toHaveBeenCalledTimes(3);
  service.acknowledgeOperation('a', 'giulia');
  await expect(service.manageLifecycle(resume, giulia)).resolves.toEqual({ ok: true });
});

it('says which company is being closed before it is, and takes that back when refused', async () => {
  const said: unknown[] = [];
  const stop = onWindowEvent('vesk:company-given-up', ({ company_id }) => said.push(company_id));
  const close = { ...pause, action: 'close', confirmation: 'CLOSE_COMPANY' } as const;
  // The 503 leaves the outcome open, so the company stays given up. The 409 is final, and adds the
  // null after the second 'c1'.
  const { service } = open(503, 409);
  await service.manageLifecycle(close, giulia).catch(() => {});
  expect(said).toEqual(['c1']);
  await service.manageLifecycle(close, giulia).catch(() => {});
  expect(said).toEqual(['c1', 'c1', null]);
  stop();
});

it('forgets a command that was refused, or whose sender signed out', async () => {
  const { service } = open(409, 503);
  await service.manageLifecycle(pause, giulia).catch(() => {});
  expect(service.pendingOperation('giulia')).toBeNull();

  await service.manageLifecycle(pause, giulia).catch(() => {});
  // The account is compared before the held command, so this fails with ACCOUNT_CHANGED although a
  // different command is also waiting.
  const asMarco = service.manageLifecycle(resume, { expectedAccountId: 'marco' });
  await expect(asMarco).rejects.toThrow('ACCOUNT_CHANGED');
  // Binding null drops the held command, and binding the same account again does not bring it
  // back.
  service.bindAccount(null);
  service.bindAccount('giulia');
  expect(service.pendingOperation('giulia')).toBeNull();
});
