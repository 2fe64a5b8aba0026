/*
 * Runs the client's own erasure sessions against a test backend, from the preview to the last
 * stage and through the ways of calling it off. A device pairs a signed-in client with its own
 * storage, and each `open` builds a new session over that storage, so what survives a reload is
 * what was stored. Most tests prepare, confirm and then resume or cancel; `finish` comes last and
 * must leave the storage empty. Lost connections are played by a mocked `rpc`, and time passes
 * when the clock is advanced.
 */
import type { SupabaseClient } from '@supabase/supabase-js';
import { expect, it, vi } from 'vitest';
import { day, hour, minute } from '../../core/clock.ts';
import { localProject, localPublishableKey } from '../../core/project.ts';
import { openTestBackend } from '../../testing.ts';
import { createAccountErasureAdapter } from '../../../src/backend/erasure/erasure.adapter.ts';
import { createAccountErasureSession } from '../../../src/backend/erasure/erasureSession.ts';

type TestBackend = Awaited<ReturnType<typeof openTestBackend>>;

/** A device with the client's own erasure; every `open` is a page load over the same storage. */
async function openDevice(name: string, backend: TestBackend) {
  const held = new Map<string, string>();
  const storage = {
    // Gives null for a missing key, as the browser's storage does.
    getItem: (key: string) => held.get(key) ?? null,
    setItem: (key: string, value: string) => void held.set(key, value),
    removeItem: (key: string) => void held.delete(key),
  };
  const client = await backend.clientFor(name);
  // A spy in place of the real clean-up, so a test can count how often the session is forgotten.
  const forgetErasedSession = vi.fn(async () => {});
  const adapter = createAccountErasureAdapter(client, {
    projectRef: localProject,
    gatewayAnonKey: localPublishableKey,
    forgetErasedSession,
  });
  const open = () => createAccountErasureSession(adapter, { storage, storageKey: 'erasure' });
  const { id } = backend.auth.byEmail(`${name}@example.com`)!;
  return { id, client, held, forgetErasedSession, open };
}

/**
 * Suits accounts with one worker and no company of their own. An owner's preview is blocked and
 * has no `plan_id`, so the expectation fails before anything is confirmed. The session is returned
 * because some tests go on with it rather than with a reload.
 */
async function confirmErasure({ id, open }: Awaited<ReturnType<typeof openDevice>>) {
  const erasure = open();
  await erasure.prepare(id);
  const { preview } = erasure.snapshot(id);
  expect(preview).toMatchObject({ blocked: false, workers: 1 });
  await erasure.confirm(id, preview!.plan_id!);
  return erasure;
}

/**
 * Takes `data` and drops the error, so a client whose session is gone yields null instead of
 * throwing.
 */
const account = async (client: SupabaseClient) =>
  (await client.rpc('get_current_account', { payload: {} })).data;

it('erases an account through every stage, over reloads, and leaves nothing of it', async () => {
  const backend = await openTestBackend();
  const { db } = backend;
  const device = await openDevice('irina', backend);
  const { id, client } = device;
  // Signed in before the confirmation, to show below that confirming ends the account's other
  // sessions.
  const other = await backend.clientFor('irina');
  const worker = db.get<{ id: string }>('SELECT id FROM worker WHERE account_id = ?', id)!;
  const sql = 'SELECT alias FROM alias WHERE context_id = ?';
  // Read now, since the alias row is gone by the time its availability is checked.
  const { alias } = db.get<{ alias: string }>(sql, worker.id)!;
  const assets = db.all<{ id: string }>('SELECT id FROM media_asset WHERE account_id = ?', id);
  // Guards the search for leftovers below, which would prove little about media if the account had
  // none.
  expect(assets.length).toBeGreaterThanOrEqual(3);

  const confirmed = await confirmErasure(device);
  // The procedure answers a first confirmation with `requested`; by the time `confirm` resolves,
  // the session has moved on to `quiesced`.
  expect(confirmed.snapshot(id)).toMatchObject({ mode: 'continue', stage: 'quiesced' });
  expect(await account(client)).toMatchObject({ account_erasure_pending: true });
  expect(await account(other)).toBeNull();

  // One `resume` per page load has to move the job by exactly one stage, in this order.
  for (const stage of ['frozen', 'files_deleted', 'data_deleted', 'complete']) {
    const erasure = device.open();
    await erasure.resume(id);
    expect(erasure.snapshot(id).stage).toBe(stage);
  }
  await device.open().finish(id);
  expect(device.forgetErasedSession).toHaveBeenCalledOnce();
  expect(device.held.size).toBe(0);

  backend.runTasks();
  expect(backend.auth.byEmail('irina@example.com')).toBeUndefined();
  // The worker row itself stays, stripped of its owner, name and city.
  expect(db.get('SELECT * FROM worker WHERE id = ?', worker.id)).toMatchObject({
    account_id: null,
    full_name: 'Account eliminato',
    city: null,
  });
  const tables = ['alias', 'media_asset', 'media_use', 'company_member', 'core_reply'];
  tables.push('notification', 'network_connection', 'post', 'post_comment', 'post_mark');
  // Whole rows are searched as text, so an id left in an unexpected column or inside stored JSON
  // is found as well.
  const rows = JSON.stringify(tables.map((table) => db.all(`SELECT * FROM ${table}`)));
  const ids = [id, worker.id, ...assets.map((asset) => asset.id)];
  expect(ids.filter((one) => rows.includes(one))).toEqual([]);

  // Links to the old profile lead to nobody else for a while.
  const isFree = async () => {
    const payload = { alias, exclude: {} };
    const marco = await backend.clientFor('marco');
    return (await marco.rpc('check_alias_availability', { payload })).data.available;
  };
  expect(await isFree()).toBe(false);
  // Shows that the hold on the alias ends within 200 days, not the day on which it does.
  backend.clock.advance(200 * day);
  expect(await isFree()).toBe(true);
});

it('asks an owner to give up the company first', async () => {
  const { id, open } = await openDevice('giulia', await openTestBackend());
  const erasure = open();
  await erasure.prepare(id);
  expect(erasure.snapshot(id).preview).toMatchObject({
    blocked: true,
    reason: 'transfer_or_close_company_first',
    companies: [{ name: 'Ferrero Legno' }],
  });
});

it('wants a recent sign-in', async () => {
  const backend = await openTestBackend();
  const { id, open } = await openDevice('sara', backend);
  const erasure = open();
  // Two hours is past the one-hour limit for a recent sign-in. The update has no condition, so it
  // ages every session.
  backend.db.run('UPDATE auth_session SET created_at = ?', backend.clock.after(-2 * hour));
  await expect(erasure.prepare(id)).rejects.toMatchObject({ status: 401 });
});

it('can be called off before anything is removed, whether the confirmation arrived or not', async () => {
  const backend = await openTestBackend();
  const device = await openDevice('sara', backend);
  const { id, client } = device;
  // First case: the confirmation arrived and the job stands at `quiesced`, a stage that may still
  // be cancelled.
  const confirmed = await confirmErasure(device);
  await confirmed.cancel(id);
  await confirmed.finish(id);
  expect(await account(client)).toMatchObject({ account_erasure_pending: false });

  const erasure = device.open();
  await erasure.prepare(id);
  // Second case: the confirmation never reaches the backend, so the job stays `unconfirmed` there
  // while the device can't know that. Cancelling after a reload then retires the plan instead of
  // stopping a running job.
  const rpc = vi.spyOn(client, 'rpc').mockImplementation(() => {
    throw new TypeError('offline');
  });
  const planId = erasure.snapshot(id).preview!.plan_id!;
  await expect(erasure.confirm(id, planId)).rejects.toMatchObject({ status: 503 });
  rpc.mockRestore();
  const reloaded = device.open();
  await reloaded.cancel(id);
  expect(reloaded.snapshot(id)).toMatchObject({ mode: 'retired_plan', stage: 'cancelled' });
  await reloaded.finish(id);
  expect(device.held.size).toBe(0);
});

it('goes on by itself, and another device can take it over', async () => {
  const backend = await openTestBackend();
  const first = await openDevice('sara', backend);
  const begun = await confirmErasure(first);
  // Nobody resumes here: time passes and the backend's own tasks run.
  backend.clock.advance(2 * minute);
  backend.runTasks();

  const second = await openDevice('sara', backend);
  const { account_erasure_job_id: jobId } = await account(second.client);
  const taken = second.open();
  await taken.recover(second.id, jobId);
  expect(taken.snapshot(second.id).stage).toBe('frozen');
  // `frozen` is past the stages that may be called off, so even the device now in charge gets a
  // 409.
  await expect(taken.cancel(second.id)).rejects.toMatchObject({ status: 409 });

  // The first device drives nothing any more, and still gets to the end.
  await begun.resume(first.id);
  expect(begun.snapshot(first.id).stage).toBe('frozen');
  // Three steps lead from `frozen` over `files_deleted` and `data_deleted` to `complete`.
  for (let step = 0; step < 3; step += 1) await taken.resume(second.id);
  await begun.finish(first.id);
  expect(begun.snapshot(first.id).pending).toBe(false);
});

it('locks no device on which it was to be taken over while another one called it off', async () => {
  const backend = await openTestBackend();
  const phone = await openDevice('sara', backend);
  const begun = await confirmErasure(phone);
  const { account_erasure_job_id: jobId } = await account(await backend.clientFor('sara'));
  // Both sign in after the confirmation, which would have ended their sessions, and before the
  // cancellation, so they hold the id of a job that was still open.
  const [checking, calling] = [
    await openDevice('sara', backend),
    await openDevice('sara', backend),
  ];
  await begun.cancel(phone.id);
  for (const device of [checking, calling]) {
    // With the job cancelled there is no open erasure to take over, hence the 409.
    await expect(device.open().recover(device.id, jobId)).rejects.toMatchObject({ status: 409 });
    // Nobody else is kept out by it, signed in or not.
    const { pendingAccountId, initialize } = device.open();
    await initialize();
    expect(pendingAccountId()).toBeNull();
  }
  // Two ways out of the failed takeover, asking for the status and cancelling, must both end as
  // `cancelled`.
  await checking.open().status(phone.id);
  await calling.open().cancel(phone.id);
  for (const device of [checking, calling, phone]) {
    const left = device.open();
    await left.initialize();
    expect(left.snapshot(phone.id)).toMatchObject({ stage: 'cancelled' });
    await left.finish(phone.id);
    expect(device.held.size).toBe(0);
  }
});

it('is called off from a second device whose wish to take it over was lost', async () => {
  const backend = await openTestBackend();
  const phone = await openDevice('sara', backend);
  const begun = await confirmErasure(phone);
  const laptop = await openDevice('sara', backend);
  const { account_erasure_job_id: jobId } = await account(laptop.client);
  const rpc = vi.spyOn(laptop.client, 'rpc').mockRejectedValue(new TypeError('offline'));
  // The takeover never arrived, so the job still carries the phone's proof. The cancellation below
  // comes with another one and passes because the laptop's sign-in is recent.
  await expect(laptop.open().recover(laptop.id, jobId)).rejects.toMatchObject({ status: 503 });
  rpc.mockRestore();
  const left = laptop.open();
  await left.cancel(laptop.id);
  await left.finish(laptop.id);
  // The phone took no part in the cancellation and learns of it by asking.
  await begun.status(phone.id);
  expect(begun.snapshot(phone.id)).toMatchObject({ stage: 'cancelled' });
});

it('waits on no device for a plan that went with the account', async () => {
  const backend = await openTestBackend();
  const laptop = await openDevice('sara', backend);
  const begun = laptop.open();
  await begun.prepare(laptop.id);
  const rpc = vi.spyOn(laptop.client, 'rpc').mockRejectedValue(new TypeError('offline'));
  const planId = begun.snapshot(laptop.id).preview!.plan_id!;
  await expect(begun.confirm(laptop.id, planId)).rejects.toMatchObject({ status: 503 });
  rpc.mockRestore();
  // Preparing on the phone deletes the account's unconfirmed plan, which is the laptop's, and
  // confirming ends the laptop's session.
  const phone = await confirmErasure(await openDevice('sara', backend));
  // Both devices belong to the same account, so the laptop's id serves for the phone's session
  // too.
  while (phone.snapshot(laptop.id).stage !== 'complete') await phone.resume(laptop.id);

  const left = laptop.open();
  await left.status(laptop.id);
  // Asked with null because the account no longer exists, and the laptop must still learn that its
  // plan is over.
  expect(left.snapshot(null)).toMatchObject({ stage: 'cancelled' });
  await left.finish(laptop.id);
  expect(laptop.held.size).toBe(0);
});
