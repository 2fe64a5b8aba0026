/*
 * Runs the real reset controller, service and reply check against two mocked backend functions, so
 * the tests cover the whole way from a click to the command sent. Most of them prepare a plan,
 * confirm it and then read the phase, the message or the recorded calls. The rest feed replies
 * straight to the check. The order of calls matters throughout, because a confirmation needs the
 * plan that came before it.
 */
import { expect, it, vi } from 'vitest';
import { compareClocks } from '#core/data/backendClock.ts';
import { createBackendError } from '#core/data/errors.ts';
import { createAdminAccountResetService } from './reset.adapter.ts';
import { createAccountResetController } from './reset.controller.ts';
import { checkAdminResetReply, resetPhrase } from './reset.records.ts';

/**
 * The ids end in a repeated letter, such as aaaaaaaaaaaa, so that changing the case gives a
 * different string. Digits alone would make the upper-case tests below prove nothing.
 */
const [me, target, planId] = ['a', 'b', 'c'].map(
  (letter) => `00000000-0000-4000-8000-${letter.repeat(12)}`,
) as [string, string, string];
const preview = {
  ok: true,
  phase: 'preview',
  plan_id: planId,
  target_account_id: target,
  expires_at: '2999-01-01T00:00:00Z',
  workers: 1,
  files: 0,
  grants: 1,
  posts: 2,
  shared_history: 'preserved',
  login: 'preserved',
};
const job = { ok: true, phase: 'job', job_id: planId, stage: 'requested' };

/**
 * Builds a fresh controller for each test. `manage` answers 'prepare' with the given plan and any
 * other action with the job; `me` is the acting account and `target` the one to reset.
 */
function open(plan: object = preview) {
  const manage = vi.fn(async (command: { action?: string; token?: string }) => ({
    data: command.action === 'prepare' ? plan : job,
  }));
  // This reply names no phase, so it also exercises the branch that adds 'job' to bare progress.
  const execute = vi.fn(async (_command: object) => ({
    ok: true,
    job_id: planId,
    stage: 'frozen',
  }));
  const adapter = { manageAdminReset: manage, executeAdminReset: execute };
  const reset = createAccountResetController({
    acting: { context_type: 'worker', context_id: 'w1', expected_account_id: me },
    service: createAdminAccountResetService(adapter as never),
  });
  reset.setActive(true);
  return { reset, manage, execute, phase: () => reset.getSnapshot().phase };
}

// Each row breaks one rule: a fixed count, a fixed word, the stage that is filtered out, and a
// reason without a text.
it.each([
  { ...preview, workers: 2 },
  { ...preview, login: 'deleted' },
  { ok: true, job_id: planId, stage: 'unconfirmed' },
  { ok: true, phase: 'blocked', reason: 'other' },
])('refuses a reply that cannot be trusted (%#)', (reply) => {
  expect(() => checkAdminResetReply(reply)).toThrow('RESET_RECEIPT_INVALID');
});

// JavaScript reads a date and time without a zone as local time, which would move the end of the
// plan with the reader's time zone.
it('takes the end of a plan without a zone for UTC, wherever the page is', () => {
  const plan = checkAdminResetReply({ ...preview, expires_at: '2999-01-01T00:00:00' });
  expect(plan).toEqual(preview);
});

// The own account is recognised in upper case too, while the confirmation must match letter for
// letter. The one call counted is the valid prepare.
it('sends nothing for the own account, an inexact confirmation or an expired plan', async () => {
  const { reset, manage } = open();
  await reset.prepare(me.toUpperCase());
  await reset.prepare(target);
  await reset.confirm(target.toUpperCase(), resetPhrase);
  await reset.confirm(target, resetPhrase.toLowerCase());
  expect(manage).toHaveBeenCalledOnce();

  // Here the prepare goes out and the confirmation does not, which leaves one call and the phase
  // 'expired'.
  const late = open({ ...preview, expires_at: '2000-01-01T00:00:00Z' });
  await late.reset.prepare(target);
  await late.reset.confirm(target, resetPhrase);
  expect([late.phase(), late.manage.mock.calls.length]).toEqual(['expired', 1]);
});

// The plan ends in 10 minutes while a difference of 30 is on record, so applying that old
// difference could make a new plan look expired. The second call shows that the confirmation went
// out.
it('sends a plan that has just come, also where the clock was put right since it was compared', async () => {
  const minute = 60_000;
  compareClocks(0, 30 * minute);
  const expires_at = new Date(Date.now() + 10 * minute).toISOString();
  const { reset, manage } = open({ ...preview, expires_at });
  await reset.prepare(target);
  await reset.confirm(target, resetPhrase);
  expect(manage).toHaveBeenCalledTimes(2);
  // The comparison is shared by the whole module, so it is put back for the tests that follow.
  compareClocks(0, 0);
});

it('holds an unknown confirmation, also past a question for its status', async () => {
  const { reset, manage, execute, phase } = open();
  await reset.prepare(target);
  // The reply is well formed but names another job than the plan's, so it does not settle the
  // confirmation. The phase becomes 'uncertain' and `clear` refuses.
  manage.mockResolvedValueOnce({ data: { ...job, job_id: me } });
  await reset.confirm(target, resetPhrase);
  expect([phase(), reset.clear()]).toEqual(['uncertain', false]);
  await reset.status();
  // The token made for the prepare serves again as the capability when asking for the status.
  const capability = manage.mock.calls[0]![0].token;
  expect(execute.mock.calls[0]![0]).toEqual({ action: 'status', job_id: planId, capability });
  await reset.retry();
  // Call 0 is the prepare, 1 the confirmation and 2 the retry, which must equal call 1 in every
  // member to be the same command.
  expect(manage.mock.calls[2]![0]).toEqual(manage.mock.calls[1]![0]);
});

it.each([
  [409, 'expired'],
  [403, 'forbidden'],
  [400, 'uncertain'],
])('takes a confirmation that fails with %i as %s', async (status, expected) => {
  const { reset, manage, phase } = open();
  await reset.prepare(target);
  manage.mockRejectedValueOnce(createBackendError(status));
  await reset.confirm(target, resetPhrase);
  expect(phase()).toBe(expected);
});

// A resume that still answers 'requested', where the mock otherwise gives 'frozen', is read as a
// takeover. After `recover` the next resume gets 'frozen' and the message goes.
it('says so when somebody else has taken the procedure over', async () => {
  const { reset, execute } = open();
  await reset.prepare(target);
  await reset.confirm(target, resetPhrase);
  execute.mockResolvedValueOnce({ ok: true, job_id: planId, stage: 'requested' });
  await reset.resume();
  expect(reset.getSnapshot().message).toContain('un altro amministratore');
  await reset.recover();
  await reset.resume();
  expect(reset.getSnapshot().message).toBeNull();
});

it('drops a reply that arrives in the background', async () => {
  const { reset, phase } = open();
  // Not awaited here, so that the page turns inactive while the reply is still on its way.
  const preparing = reset.prepare(target);
  reset.setActive(false);
  await preparing;
  expect([phase(), reset.getSnapshot().data]).toEqual(['uncertain', null]);
});

// The expected value is what `clear` returns: a job can be left once its stage is an end.
it.each([
  ['data_deleted', false],
  ['complete', true],
  ['cancelled', true],
])('can be left in the stage %s: %s', async (stage, isLeft) => {
  const { reset, execute } = open();
  await reset.prepare(target);
  await reset.confirm(target, resetPhrase);
  execute.mockResolvedValueOnce({ ok: true, job_id: planId, stage });
  await reset.resume();
  expect(reset.clear()).toBe(isLeft);
});
