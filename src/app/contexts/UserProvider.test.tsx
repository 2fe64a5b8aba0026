import { act, render } from '@testing-library/react';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { authState, signedOut } from '#core/identity/auth.fixtures.ts';
import { AuthContext, type AuthState } from '#core/identity/auth.ts';
import { createBackendError } from '#core/data/errors.ts';
import { useUserContext, type UserContextValue } from '#core/identity/userContext.ts';
import { onWindowEvent, sendWindowEvent } from '#core/page/windowEvents.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { UserProvider } from './UserProvider.tsx';

vi.mock('#ui/overlays/toast.tsx', () => ({ toast: vi.fn() }));

const authority_version = 'a'.repeat(64);
const companies = ['c1', 'c2'].map((id) => ({ id, name: id }));

function answerFor(owner: string, context_type = 'worker', context_id = `${owner}-profile`) {
  const profile = { id: `${owner}-profile`, full_name: owner, visibility: { phone: 'private' } };
  const row = { context_type, context_id, role: 'owner', authority_version };
  return { worker_profile: profile, companies, active_context: row, contexts: [row] };
}

/** Every call waits until the test answers it, in whatever order it likes. */
async function open(first: Partial<AuthState> = {}) {
  const calls: { request: Record<string, unknown>; answer(reply: unknown): Promise<void> }[] = [];
  const contextService: AuthState['contextService'] = {
    createInitialProfile: vi.fn(),
    bootstrap(request) {
      const { promise, resolve, reject } = Promise.withResolvers<unknown>();
      calls.push({
        request,
        answer: (reply) =>
          act(async () => (reply instanceof Error ? reject(reply) : resolve({ data: reply }))),
      });
      return promise;
    },
  };
  const seen: { value: UserContextValue } = { value: undefined as never };
  function Reader() {
    seen.value = useUserContext();
    return null;
  }
  const tree = (change: Partial<AuthState>) => (
    <AuthContext value={authState({ contextService, ...change })}>
      <UserProvider>
        <Reader />
      </UserProvider>
    </AuthContext>
  );
  const view = render(tree(first));
  const settle = () => act(async () => {});
  await settle();
  const become = (change: Partial<AuthState>) => act(async () => view.rerender(tree(change)));
  return { calls, seen, become, settle };
}

const marco: Partial<AuthState> = { user: { id: 'marco' } };

describe('UserProvider', () => {
  it('loads the account’s contexts once the session is known', async () => {
    const { calls, seen, become } = await open({ ...signedOut, isLoadingAuth: true });
    expect([calls.length, seen.value.loading]).toEqual([0, true]);
    await become({});
    expect(calls[0]!.request).toEqual({ expected_account_id: 'giulia' });
    await calls[0]!.answer(answerFor('giulia'));
    expect(seen.value).toMatchObject({ loading: false, error: null, companies });
    expect(seen.value.activeContext).toMatchObject({ isReady: true, displayName: 'giulia' });
  });

  it('drops an answer for an account that left, even when it came back', async () => {
    const { calls, seen, become } = await open();
    await become(marco);
    await become({});
    await calls[0]!.answer(answerFor('first visit'));
    expect(seen.value).toMatchObject({ loading: true, workerProfile: null });
    expect(calls).toHaveLength(2);
    expect(calls[1]!.request).toEqual({ expected_account_id: 'giulia' });
    await calls[1]!.answer(answerFor('second visit'));
    expect(seen.value.workerProfile?.full_name).toBe('second visit');
  });

  it('shows nothing of an account in the very render in which it leaves', async () => {
    const { calls, seen, become } = await open();
    await calls[0]!.answer(answerFor('giulia'));
    const rendered: unknown[] = [];
    Object.defineProperty(seen, 'value', {
      set(value: UserContextValue) {
        rendered.push(value.workerProfile);
      },
    });
    await become(signedOut);
    expect(rendered).not.toHaveLength(0);
    expect(rendered.every((profile) => profile === null)).toBe(true);
  });

  it('keeps a failure for the gate and recovers on refresh', async () => {
    const log = vi.spyOn(console, 'error').mockImplementation(() => {});
    const { calls, seen, settle } = await open();
    const failure = new Error('offline');
    await calls[0]!.answer(failure);
    expect(seen.value).toMatchObject({ loading: false, error: failure, workerProfile: null });
    expect(log).toHaveBeenCalledWith('UserProvider context bootstrap error', failure);
    void seen.value.refresh();
    void seen.value.refresh();
    await settle();
    expect(seen.value).toMatchObject({ loading: true, error: null });
    await calls[1]!.answer(answerFor('giulia'));
    expect(seen.value.activeContext.isReady).toBe(true);
    expect(calls).toHaveLength(2);
  });

  it('reads them once more for what was saved since a read was sent', async () => {
    const { calls, seen, settle } = await open();
    await calls[0]!.answer(answerFor('giulia'));
    for (const _ of ['the first name', 'the second']) {
      void seen.value.refresh();
      await settle();
    }
    await calls[1]!.answer(answerFor('giulia rossi'));
    await calls[2]!.answer(answerFor('giulia bianchi'));
    expect(seen.value.workerProfile?.full_name).toBe('giulia bianchi');
    expect(calls).toHaveLength(3);
  });

  it('goes on loading for whoever has just made a profile while an older read is answered', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    const { calls, seen, settle } = await open();
    const nobody = { worker_profile: null, companies: [] };
    await calls[0]!.answer(nobody);
    for (const [at, older] of [nobody, createBackendError(503)].entries()) {
      void (at ? seen.value.refresh() : seen.value.recheck());
      await settle();
      void seen.value.refresh();
      await calls[1 + 2 * at]!.answer(older);
      expect(seen.value).toMatchObject({ loading: true, error: null });
      await calls[2 + 2 * at]!.answer(at ? answerFor('giulia') : nobody);
    }
    expect(seen.value).toMatchObject({ loading: false, activeContext: { isReady: true } });
    expect(calls).toHaveLength(5);
  });

  it('reads them again behind the page that says that they failed, until it has them', async () => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    vi.spyOn(console, 'error').mockImplementation(() => {});
    const { calls, seen } = await open();
    for (const [at, status] of [503, 544, 429].entries()) {
      await calls[at]!.answer(createBackendError(status));
      await act(() => vi.advanceTimersByTimeAsync(10_000));
      expect(seen.value).toMatchObject({ loading: false, error: { status } });
    }
    await calls[3]!.answer(createBackendError());
    await act(async () => sendWindowEvent('vesk:backend-back'));
    expect(seen.value).toMatchObject({ loading: false, error: { status: 503 } });
    await calls[4]!.answer(answerFor('giulia'));
    expect(seen.value).toMatchObject({ error: null, activeContext: { isReady: true } });
  });

  it('reads the contexts again behind the screens of whoever acts, until it has them', async () => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    vi.spyOn(console, 'error').mockImplementation(() => {});
    const { calls, seen, settle } = await open();
    await calls[0]!.answer(answerFor('giulia'));
    const acts = { loading: false, error: null, activeContext: { isReady: true } };
    void seen.value.refresh();
    await settle();
    expect(seen.value).toMatchObject(acts);
    for (const [at, status] of [503, 544, 500, 429].entries()) {
      await calls[at + 1]!.answer(createBackendError(status, `BACKEND_${status}`));
      expect(seen.value).toMatchObject(acts);
      await act(() => vi.advanceTimersByTimeAsync(60_000));
    }
    // The name is changed once more while they are read.
    void seen.value.refresh();
    await calls[5]!.answer(answerFor('giulia'));
    await calls[6]!.answer(answerFor('giulia rossi'));
    expect(seen.value.workerProfile?.full_name).toBe('giulia rossi');
    await act(() => vi.advanceTimersByTimeAsync(60_000));
    expect(calls).toHaveLength(7);

    void seen.value.refresh();
    await settle();
    await calls[7]!.answer(createBackendError(403, 'BACKEND_403'));
    expect(seen.value).toMatchObject({ workerProfile: null, error: { status: 403 } });
  });

  it('learns at every return which companies there are, and keeps the screens if it cannot', async () => {
    const { calls, seen, settle } = await open();
    await calls[0]!.answer(answerFor('giulia', 'company', 'c1'));
    const before = seen.value;
    const comeBack = async () => {
      document.dispatchEvent(new Event('visibilitychange'));
      window.dispatchEvent(new Event('focus'));
      await settle();
    };
    await comeBack();
    await calls[1]!.answer(createBackendError(403));
    await comeBack();
    await calls[2]!.answer(answerFor('giulia', 'company', 'c1'));
    expect(seen.value).toBe(before);
    await comeBack();
    await calls[3]!.answer({ ...answerFor('giulia'), companies: [companies[1]] });
    expect(seen.value.companies).toEqual([companies[1]]);
    expect(seen.value.activeContext.context_type).toBe('worker');
    // Without any profile, one may have been made in another tab.
    await comeBack();
    await calls[4]!.answer({ worker_profile: null, companies: [] });
    expect(seen.value.activeContext.isReady).toBe(false);
    await comeBack();
    await calls[5]!.answer(answerFor('giulia'));
    expect(seen.value.activeContext.isReady).toBe(true);
  });

  it('goes on as whom it shows while other tabs choose, also after a reload, with their own rights', async () => {
    const first = await open();
    await first.calls[0]!.answer(answerFor('giulia', 'company', 'c1'));
    const elsewhere = {
      ...answerFor('giulia', 'company', 'c2'),
      contexts: ['c1', 'c2'].map((context_id) => ({
        ...{ context_type: 'company', context_id, authority_version },
        role: context_id === 'c1' ? 'recruiter' : 'owner',
      })),
    };
    const own = { context_id: 'c1', role: 'recruiter' };
    void first.seen.value.refresh();
    await first.settle();
    await first.calls[1]!.answer(elsewhere);
    expect(first.seen.value.activeContext).toMatchObject(own);
    await first.become({ authGeneration: 7 });
    await first.calls[2]!.answer(elsewhere);
    expect(first.seen.value.activeContext).toMatchObject(own);

    const reloaded = await open();
    await reloaded.calls[0]!.answer({ ...elsewhere, companies: [companies[1]] });
    expect(reloaded.seen.value.activeContext.context_id).toBe('giulia-profile');
    expect(vi.mocked(toast).mock.lastCall?.[0]).toContain('Continui come giulia.');

    sessionStorage.clear();
    const another = await open();
    await another.calls[0]!.answer(elsewhere);
    expect(another.seen.value.activeContext.context_id).toBe('c2');
  });

  it.each([
    ['c2', 0],
    ['c1', 1],
  ])(
    'whose company is gone after giving up %s reads %i notices of it',
    async (company_id, told) => {
      const { calls, become } = await open();
      await calls[0]!.answer(answerFor('giulia', 'company', 'c2'));
      sendWindowEvent('vesk:company-given-up', { company_id });
      vi.mocked(toast).mockClear();
      // The closing is followed by a check of the session.
      await become({ authGeneration: 7 });
      await calls[1]!.answer({ ...answerFor('giulia'), companies: [companies[0]] });
      expect(toast).toHaveBeenCalledTimes(told);
    },
  );

  it('switches one context after the other, without a loading state', async () => {
    const { calls, seen, settle } = await open();
    await calls[0]!.answer(answerFor('giulia'));
    const changed = vi.fn();
    const stop = onWindowEvent('vesk:context-changed', changed);
    const results = [
      seen.value.switchContext('company', 'c1'),
      seen.value.switchContext('company', 'c1'),
      seen.value.switchContext('company', 'c2'),
      seen.value.switchContext('company', 'not mine'),
    ];
    await settle();
    expect(calls).toHaveLength(2);
    expect(seen.value).toMatchObject({ loading: false, activeContext: { context_type: 'worker' } });
    await calls[1]!.answer(answerFor('giulia', 'company', 'c1'));
    expect(seen.value.activeContext).toMatchObject({ context_id: 'c1', isReady: true });
    expect(changed.mock.lastCall?.[0]).toEqual({ context_type: 'company', context_id: 'c1' });
    await calls[2]!.answer(new Error('offline'));
    expect(await Promise.all(results)).toEqual([true, true, false, false]);
    expect(seen.value).toMatchObject({ error: null, activeContext: { context_id: 'c1' } });
    expect([calls.length, changed.mock.calls.length]).toEqual([3, 1]);
    stop();
  });

  it('drops a company that refuses whoever wants to act for it, and says why', async () => {
    const { calls, seen, settle } = await open();
    await calls[0]!.answer(answerFor('giulia'));
    vi.mocked(toast).mockClear();
    const isSwitched = seen.value.switchContext('company', 'c1');
    await settle();
    await calls[1]!.answer(createBackendError(403));
    await calls[2]!.answer({ ...answerFor('giulia'), companies: [companies[1]] });
    expect(await isSwitched).toBeNull();
    expect(seen.value.companies).toEqual([companies[1]]);
    expect(vi.mocked(toast).mock.calls).toEqual([
      [expect.stringContaining('c1'), expect.anything()],
    ]);
  });

  it('follows a context that the backend had to repair, when it is the account’s own', async () => {
    const { calls, seen, settle } = await open();
    await calls[0]!.answer(answerFor('giulia'));
    const repaired = (context_type: 'worker' | 'company', context_id: string) =>
      sendWindowEvent('vesk:canonical-context-resolved', {
        context_type,
        context_id,
        repaired: true,
      });
    repaired('worker', 'marco-profile');
    repaired('company', 'c9');
    repaired('company', 'c2');
    repaired('company', 'c2');
    await settle();
    expect(calls).toHaveLength(2);
    await calls[1]!.answer(answerFor('giulia', 'company', 'c2'));
    expect(seen.value.activeContext.context_id).toBe('c2');
  });

  it('merges a confirmed privacy save only while the rights it rests on are the last word', async () => {
    const { calls, seen, settle } = await open();
    await calls[0]!.answer(answerFor('giulia'));
    const owned = { context_type: 'worker', context_id: 'giulia-profile' };
    const save = {
      ok: true,
      context: owned,
      profile: { id: 'giulia-profile', ...owned, visibility: { email: 'public' } },
      permissions: { can_manage_privacy: true, can_edit: true },
    };
    const confirm = seen.value.onConfirmedProfilePolicy;
    const keys = { visibilityKeys: ['email'], isPublic: false };
    await act(async () => expect(confirm(save, keys)).toBe(true));
    expect(seen.value.workerProfile?.visibility).toEqual({ phone: 'private', email: 'public' });

    void seen.value.switchContext('worker');
    expect(confirm(save, keys)).toBe(false);
    await settle();
    await calls[1]!.answer(answerFor('giulia'));
    expect(confirm(save, keys)).toBe(false);
    expect(seen.value.onConfirmedProfilePolicy(save, keys)).toBe(true);
  });
});
