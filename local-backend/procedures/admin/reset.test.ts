/*
 * Follows an account reset from the plan to the end of the erasure job, including the ways it can
 * stall, be taken over or lapse. The helpers prepare, confirm and confirmedJob go through the
 * procedure, and execute then calls the separate function that does the erasing. A fresh world is
 * opened before each test. Tests about time move its clock and, where background work matters, run
 * the tasks by hand.
 */
import { beforeEach, expect, it } from 'vitest';
import { hour, minute } from '../../core/clock.ts';
import { newId } from '../../core/tools.ts';
import { openPeople, type Person } from '../../domain/posts/people.fixtures.ts';
import { demoAccountId } from '../../seed/people.ts';

let world: Awaited<ReturnType<typeof openPeople>>;
let admin: Person;
const token = 'a'.repeat(64);
const otherToken = 'b'.repeat(64);
const saraId = demoAccountId('sara');

beforeEach(async () => {
  world = await openPeople();
  admin = await world.person('admin');
});

/**
 * Later members win, so a test can swap the target or the token for a single call.
 */
const manage = (action: string, more: object) =>
  admin.act('manage_admin_account_reset', { action, target_account_id: saraId, token, ...more });
const prepare = (more = {}) => manage('prepare', { operation_id: newId(), ...more });
const confirm = (plan_id: string, more = {}) =>
  manage('confirm', { plan_id, confirmation: 'RESET COMPLETO', ...more });
const confirmedJob = async (): Promise<string> => (await confirm((await prepare()).plan_id)).job_id;

/** The stage, or the status of a refusal. */
async function execute(job_id: string, more: object = {}, by = admin) {
  // The request goes out through the administrator's client, but the access token in the body is
  // that of the person given as by. This lets a test try someone else's session with otherwise
  // valid values.
  const { access_token } = (await by.client.auth.getSession()).data.session!;
  const sent = { action: 'continue', job_id, capability: token, mode: 'admin_reset', access_token };
  const body = { ...sent, ...more };
  const { data, error } = await admin.client.functions.invoke('account-erasure', { body });
  return error ? error.context.status : data.stage;
}

it('erases the profile, closes the sessions and keeps the sign-in', async () => {
  const sara = await world.person('sara');
  await sara.publish({});
  const before = world.auth.byEmail('sara@example.com');
  const operation_id = newId();
  const plan = await prepare({ operation_id });
  expect(plan).toMatchObject({ phase: 'preview', posts: 1 });
  // The same operation_id returns the plan already made, not a second one with another id.
  expect(await prepare({ operation_id })).toEqual(plan);

  const job = await confirm(plan.plan_id);
  expect(job).toMatchObject({ phase: 'job', job_id: plan.plan_id, stage: 'requested' });
  expect(await confirm(plan.plan_id)).toEqual(job);
  // Confirming has deleted Sara's sessions, so her old client is refused before anything is
  // erased.
  expect(await sara.publish({})).toBe(401);
  const monitor = await admin.call('get_admin_monitor', { expected_account_id: admin.account.id });
  // The fourth queue of the monitor is account_erasure.
  expect(monitor.queues[3].counts.requested).toBe(1);

  expect(await execute(job.job_id)).toBe('complete');
  // Running a finished job again is harmless and reports the same stage, which matters when the
  // first reply was lost.
  expect(await execute(job.job_id)).toBe('complete');
  expect(world.auth.byEmail('sara@example.com')).toEqual(before);
  expect(world.db.all('SELECT 1 FROM post')).toEqual([]);
  // The account still exists but has no profile left, so the number of contexts is 0 and not 1.
  expect(await prepare()).toMatchObject({ reason: 'single_owner_required' });
  // Previews aren't recorded, nor are repeated confirmations or executions: two entries remain.
  expect(world.db.all('SELECT decision FROM admin_decision WHERE subject_id = ?', saraId)).toEqual([
    { decision: 'reset_confirmed' },
    { decision: 'reset_completed' },
  ]);
});

// The three cases are an account with a company, the administrator's own account and an id that
// belongs to nobody.
it.each([
  [demoAccountId('giulia'), 'company_or_dual_context'],
  [demoAccountId('admin'), 'target_unavailable'],
  [newId(), 'target_unavailable'],
])('says why %s cannot be reset', async (target_account_id, reason) => {
  expect(await prepare({ target_account_id })).toEqual({ ok: true, phase: 'blocked', reason });
});

it('confirms a plan only in time, for its account and with its token', async () => {
  const { plan_id } = await prepare();
  // The first two attempts fail on the token and on the account while the plan is still valid. The
  // last sends the right values 11 minutes later and fails only because a plan lasts 10.
  expect(await confirm(plan_id, { token: otherToken })).toBe(409);
  expect(await confirm(plan_id, { target_account_id: demoAccountId('luca') })).toBe(409);
  world.clock.advance(11 * minute);
  expect(await confirm(plan_id)).toBe(409);
});

it('waits for an administrator, who can take it over with a new token', async () => {
  const job_id = await confirmedJob();
  world.clock.advance(hour / 2);
  // Half an hour of waiting changes nothing: the background tasks leave the job at its stage
  // instead of finishing it.
  world.runTasks();
  expect(await prepare()).toMatchObject({ phase: 'pending', job_id, stage: 'requested' });
  await manage('recover', { job_id, operation_id: newId(), token: otherToken });
  // The replaced token still learns the stage but no longer moves the job on. The new one
  // completes it.
  expect(await execute(job_id)).toBe('requested');
  expect(await execute(job_id, { capability: otherToken })).toBe('complete');
});

it('lets the person in again when no administrator goes on with it for a day', async () => {
  const job_id = await confirmedJob();
  // One hour more than the day, so the tasks find the job overdue and call it off.
  world.clock.advance(25 * hour);
  world.runTasks();
  const { data } = await (await world.clientFor('sara')).rpc('get_current_account', {});
  expect(data).toMatchObject({ account_erasure_pending: false, full_name: 'Sara Conti' });
  admin = await world.person('admin');
  // The old token can't revive the job, and the answer tells the administrator what became of it.
  expect(await execute(job_id)).toBe('cancelled');
});

it('takes the token from nobody but an administrator', async () => {
  const job_id = await confirmedJob();
  const marco = await world.person('marco');
  // Marco holds the right token, yet his session isn't an administrator's. Leaving the mode out
  // doesn't help him either.
  expect(await execute(job_id, {}, marco)).toBe(403);
  expect(await execute(job_id, { mode: undefined }, marco)).toBe(403);
  // Without a session the answer is 401, and with a token that doesn't belong to the job it is
  // 404, as if there were no job.
  expect(await execute(job_id, { access_token: undefined })).toBe(401);
  expect(await execute(job_id, { capability: otherToken })).toBe(404);
});

it('tells the person concerned, who can neither take it over nor call it off', async () => {
  const job_id = await confirmedJob();
  // Sara can sign in again while the reset is pending, which is how she learns of it.
  const client = await world.clientFor('sara');
  const account = await client.rpc('get_current_account', {});
  expect(account.data).toMatchObject({ account_reset_pending: true });
  for (const action of ['recover', 'cancel']) {
    const payload = { action, plan_id: job_id, capability: otherToken };
    const { error } = await client.rpc('manage_account_erasure', { payload });
    expect(error).not.toBeNull();
  }
  // Her attempts have changed nothing: the administrator's token still completes the job.
  expect(await execute(job_id)).toBe('complete');
});

it('leaves no second end of the account beside it, though the person had prepared one', async () => {
  const sara = await world.person('sara');
  const own = (client: typeof sara.client, payload: object) =>
    client.rpc('manage_account_erasure', { payload });
  // Sara's own plan is made before the reset is confirmed, so it is still at hand when she tries
  // to confirm it.
  const { data: plan } = await own(sara.client, { action: 'prepare', operation_id: newId() });
  const job_id = await confirmedJob();
  const confirmation = { confirmation: 'DELETE_ACCOUNT', capability: otherToken };
  // The confirmed reset has closed her first session, so she needs a new client to get as far as
  // the conflict.
  const again = await world.clientFor('sara');
  const late = await own(again, { action: 'confirm', plan_id: plan.plan_id, ...confirmation });
  expect(late.status).toBe(409);
  expect(await execute(job_id)).toBe('complete');
  const { data } = await (await world.clientFor('sara')).rpc('get_current_account', {});
  // After the reset no erasure of the whole account is left waiting.
  expect(data).toMatchObject({ account_erasure_pending: false });
});

it('keeps the person’s alias for them alone, until they begin anew', async () => {
  const alias = 'saraconti';
  const isFreeFor = async (login: string) => {
    const client = await world.clientFor(login);
    const payload = { alias, exclude: {} };
    return (await client.rpc('check_alias_availability', { payload })).data.available;
  };
  await execute(await confirmedJob());
  // The alias outlives the erased profile: it is taken for Marco but free for Sara.
  expect([await isFreeFor('marco'), await isFreeFor('sara')]).toEqual([false, true]);
  const client = await world.clientFor('sara');
  const first = { type: 'worker', name: 'Sara Conti', city: '', alias, initialIntent: 'home' };
  const payload = { ...first, imageUrl: null };
  // Beginning anew with the reserved alias must succeed, or the reservation would shut out the
  // very person it is for.
  const { data } = await client.rpc('create_initial_onboarding_profile', { payload });
  expect(data).toMatchObject({ ok: true });
});
