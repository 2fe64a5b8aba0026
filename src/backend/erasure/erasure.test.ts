import { describe, expect, it, vi } from 'vitest';
import { readReply } from '#core/data/exact.ts';
import { createBackendError } from '#core/data/errors.ts';
import { fakeClient } from '../caller.fixtures.ts';
import { createAccountErasureAdapter } from './erasure.adapter.ts';
import { type ErasureJournal, erasurePreview } from './erasure.records.ts';
import { createAccountErasureSession } from './erasureSession.ts';

const planId = '5a6b3c1e-0000-4000-8000-000000000001';
const me = '5a6b3c1e-0000-4000-8000-000000000002';
const capability = 'a'.repeat(64);
const journal: ErasureJournal = {
  version: 1,
  account_id: me,
  job_id: planId,
  capability,
  mode: 'continue',
  stage: 'frozen',
};
const keyFor = (claims: object) => `x.${btoa(JSON.stringify(claims))}.y`;

function open({ stored = '', key = keyFor({ role: 'anon', ref: 'ref' }), at = 'requested' } = {}) {
  if (stored) localStorage.setItem('erasure', stored);
  const page = fakeClient(({ body }) => {
    const { action } = body as { action: string };
    if (action === 'prepare') return { data: { ok: true, blocked: false, plan_id: planId } };
    return { data: { ok: true, job_id: planId, stage: at } };
  });
  page.session = { access_token: 'token', user: { id: me } };
  const adapter = createAccountErasureAdapter(page.client, {
    projectRef: 'ref',
    gatewayAnonKey: key,
    forgetErasedSession: async () => {},
  });
  const options = { storage: localStorage, storageKey: 'erasure' };
  return { ...page, page, adapter, erasure: createAccountErasureSession(adapter, options) };
}
const unconfirmed = { status: 409, code: 'ERASURE_OPERATION_UNCONFIRMED' };

describe('an erasure', () => {
  it('is noted down before it is sent', async () => {
    const { client, erasure } = open();
    await erasure.prepare(me);
    vi.spyOn(client, 'rpc').mockImplementation(() => {
      const held = JSON.parse(localStorage.getItem('erasure')!);
      expect(held).toMatchObject({ job_id: planId, mode: 'confirm', stage: 'unconfirmed' });
      throw new TypeError('offline');
    });
    await expect(erasure.confirm(me, planId)).rejects.toMatchObject({ status: 503 });
    expect(client.rpc).toHaveBeenCalledOnce();
    expect(erasure.snapshot(null)).toMatchObject({ pending: true, error: { status: 503 } });
  });

  it('begins only with the plan that the person was shown', async () => {
    const { erasure } = open();
    await erasure.prepare(me);
    await expect(erasure.confirm(me, journal.account_id)).rejects.toMatchObject(unconfirmed);
    expect(localStorage).toHaveLength(0);
  });

  it.each([
    ['confirm', 'unconfirmed', planId],
    ['recover', 'unconfirmed', null],
    ['retired_plan', 'cancelled', null],
    ['continue', 'cancelled', planId],
  ])(
    'of another account that is %s, %s keeps nobody from theirs',
    async (mode, stage, followed) => {
      const others = { ...journal, account_id: planId, mode, stage };
      const { erasure } = open({ stored: JSON.stringify(others) });
      await erasure.initialize();
      expect(erasure.pendingAccountId()).toBe(followed);
      await erasure.prepare(me);
      await erasure.confirm(me, planId);
      expect(erasure.snapshot(me)).toMatchObject({ pending: true, stage: 'requested' });
    },
  );

  it('no longer asks for a sign-in after one', async () => {
    const { client, erasure } = open();
    vi.spyOn(client, 'rpc').mockImplementation(() => {
      throw createBackendError(401, 'BACKEND_401');
    });
    await expect(erasure.prepare(me)).rejects.toMatchObject({ status: 401 });
    expect(erasure.snapshot(me).error).toMatchObject({ status: 401 });
    erasure.noteSignIn();
    expect(erasure.snapshot(me).error).toBeNull();
  });

  it('takes one command at a time, and a repeated press as the same one', async () => {
    const { erasure, sent } = open({ stored: JSON.stringify(journal) });
    const [first, second] = [erasure.resume(me), erasure.resume(me)];
    expect(first).toBe(second);
    await expect(erasure.status(me)).rejects.toMatchObject({ code: 'ERASURE_OPERATION_PENDING' });
    await first;
    expect(sent).toHaveLength(1);
  });

  it('that another tab began is found here too', async () => {
    const { erasure } = open();
    await erasure.initialize();
    const newValue = JSON.stringify(journal);
    localStorage.setItem('erasure', newValue);
    window.dispatchEvent(new StorageEvent('storage', { key: 'erasure', newValue }));
    await vi.waitFor(() => expect(erasure.snapshot(me)).toMatchObject({ stage: 'frozen' }));
  });

  it('that has ended does not come back in the tab that left it first', async () => {
    const stored = JSON.stringify({ ...journal, stage: 'complete' });
    const { erasure } = open({ stored, at: 'complete' });
    await erasure.initialize();
    localStorage.clear();
    const write = vi.spyOn(Storage.prototype, 'setItem');
    await erasure.finish(me);
    expect(write).not.toHaveBeenCalled();
    expect(erasure.snapshot(null)).toMatchObject({ pending: false });
  });

  it.each([
    ['complete', false],
    ['cancelled', true],
  ])('that is %s and was left in another tab still waits here: %s', async (stage, pending) => {
    const { erasure } = open({ stored: JSON.stringify({ ...journal, stage }) });
    await erasure.initialize();
    localStorage.clear();
    window.dispatchEvent(new StorageEvent('storage', { key: 'erasure', newValue: null }));
    await new Promise((end) => setTimeout(end));
    expect(erasure.snapshot(null)).toMatchObject({ pending });
  });

  it('is not forgotten before the backend says that it has ended', async () => {
    const { erasure } = open({ stored: JSON.stringify({ ...journal, stage: 'complete' }) });
    await expect(erasure.finish(me)).rejects.toMatchObject(unconfirmed);
    expect(erasure.snapshot(me)).toMatchObject({ pending: true, stage: 'requested' });
  });

  it.each(['{', '{"version":1}', JSON.stringify({ ...journal, more: 1 })])(
    'that cannot be read back stops everything: %s',
    async (stored) => {
      const { erasure } = open({ stored });
      const invalid = { status: 503, code: 'ERASURE_JOURNAL_INVALID' };
      await expect(erasure.initialize()).rejects.toMatchObject(invalid);
      await expect(erasure.prepare(me)).rejects.toMatchObject(invalid);
    },
  );
});

it('reads a preview that says no more than yes, and leaves out what has no name', () => {
  expect(readReply(erasurePreview, { ok: true })).toEqual({ ok: true });
  const rich = {
    ok: true,
    blocked: true,
    workers: '1',
    companies: [{ id: 'c1' }, { name: 'Edil' }],
  };
  expect(readReply(erasurePreview, rich)).toEqual({
    ...rich,
    workers: 1,
    companies: [{ name: 'Edil' }],
  });
  expect(readReply(erasurePreview, { ok: true, companies: null })).toBeDefined();
});

describe('the gateway of erasures', () => {
  const request = { action: 'continue', job_id: planId, capability } as const;
  const options = { expectedAccountId: me };

  it('answers a device without a session', async () => {
    const { adapter, page, sent } = open();
    page.session = null;
    const receipt = { ok: true, job_id: planId, stage: 'requested' };
    await expect(adapter.executeAccountErasure(request, options)).resolves.toEqual(receipt);
    expect(sent[0]!.body).toEqual(request);
  });

  it.each([
    ['a key of another project', { key: keyFor({ role: 'anon', ref: 'other' }) }],
    ['a key that tells nothing', { key: 'sb_publishable_abcdefghijklmnopqrstuv' }],
  ])('is not asked with %s', async (_name, change) => {
    const { adapter, sent } = open(change);
    await expect(adapter.executeAccountErasure(request, options)).rejects.toMatchObject({
      status: 503,
      code: 'ERASURE_PUBLIC_GATEWAY_CONFIG_REQUIRED',
    });
    expect(sent).toEqual([]);
  });

  it('tells nothing to a page where somebody else signed in', async () => {
    const { adapter, page } = open();
    page.session = { access_token: 'token', user: { id: 'marco' } };
    await expect(adapter.executeAccountErasure(request, options)).rejects.toMatchObject({
      code: 'ACCOUNT_CHANGED',
    });
  });

  it('must name a stage that exists', async () => {
    const { adapter } = open({ at: 'deleting' });
    await expect(adapter.executeAccountErasure(request, options)).rejects.toMatchObject({
      status: 503,
    });
  });
});
