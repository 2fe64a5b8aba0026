/*
 * Tests the hooks that hold state for the gate: page visibility, the current account, the phase of
 * post drafts and the notes kept per person. Each is rendered alone with small fakes, then driven
 * by window events or by new session and context values. What matters is mostly the transition, so
 * several tests render once with the first account and then rerender with another state, keeping
 * the refs inside the hook alive.
 */
import { act, renderHook } from '@testing-library/react';
import { describe, expect, it, vi } from 'vitest';
import { authState, signedOut } from '#core/identity/auth.fixtures.ts';
import type { AuthState } from '#core/identity/auth.ts';
import { companyActiveContext, workerActiveContext } from '#core/identity/identity.ts';
import type { UserContextValue } from '#core/identity/userContext.ts';
import { sendWindowEvent } from '#core/page/windowEvents.ts';
import { useAccountJournals } from './useAccountJournals.ts';
import { useCurrentAccount } from './useCurrentAccount.ts';
import { useForeground } from './useForeground.ts';
import { usePostDraftPhase } from './usePostDraftPhase.ts';

/**
 * The profile id matches the journal entry used further down; changing one without the other makes
 * the kept cases fail.
 */
const worker: UserContextValue = {
  user: { id: 'giulia' },
  workerProfile: { id: 'w1' },
  companies: [],
  activeContext: workerActiveContext('giulia', { id: 'w1' }, 'owner'),
  loading: false,
  error: null,
  switchContext: async () => false,
  refresh: () => undefined,
  recheck: async () => {},
  onConfirmedProfilePolicy: () => false,
};
/**
 * The same person in another context, to show that the account alone does not make a journal entry
 * theirs.
 */
const company = { ...worker, activeContext: companyActiveContext('giulia', { id: 'c1' }) };
const giulia = authState();
const marco = authState({ user: { id: 'marco' } });
const nobody = authState(signedOut);

/** Native runtimes vouch for what stays on screen while the app is away; browsers never do. */
const runtime = (keepsView: boolean) => ({
  ...giulia.sessionRuntime,
  canKeepSessionView: () => keepsView,
});

describe('the page left for another application', () => {
  // One round trip: the app reports itself inactive, then active. act lets React apply the state
  // before the next step.
  const awayAndBack = () => {
    for (const isActive of [false, true]) {
      act(() => void sendWindowEvent('vesk:native-app-state-change', { isActive }));
    }
  };
  it.each([
    ['counts where nobody vouches for the view', false, 2],
    ['leaves no trace where the session does', true, 0],
  ])('%s', (_name, keepsView, trips) => {
    const { result } = renderHook(useForeground, { initialProps: runtime(keepsView) });
    awayAndBack();
    awayAndBack();
    // Two round trips give an epoch of 2, not 4, since only the leaving half counts. When the
    // session vouches for the view the epoch stays 0, though the page was away just as often.
    expect([result.current.foreground, result.current.getVisibilityEpoch()]).toEqual([true, trips]);
  });
});

it('knows the account of its render until that changes or the gate is gone', () => {
  const { result, rerender, unmount } = renderHook(useCurrentAccount, { initialProps: giulia });
  // Held on purpose across the renders below, as a pending request would hold it: it must keep
  // answering for the account it was made for.
  const isGiulia = result.current;
  expect(isGiulia()).toBe(true);
  // The account is unchanged here; the recovery of a password alone must make the test fail.
  rerender(authState({ isRecoveringPassword: true }));
  expect(isGiulia()).toBe(false);
  rerender(marco);
  // The old function refuses the new account while the one from the latest render accepts it.
  // After unmounting, even that one answers false, because the ref has been emptied.
  expect([isGiulia(), result.current()]).toEqual([false, true]);
  unmount();
  expect(result.current()).toBe(false);
});

describe('drafts of posts', () => {
  function open(auth: AuthState, contexts = worker, foreground = true) {
    const observe = vi.fn();
    const clear = vi.fn();
    const services = { postDraftSession: { observe, clear } };
    renderHook(() => usePostDraftPhase(services, auth, contexts, foreground));
    // Reads the last report only. If observe was never called, the optional chaining gives
    // undefined, which is what the row for a session under check expects.
    return {
      phase: observe.mock.lastCall?.[0].phase,
      scope: observe.mock.lastCall?.[0].scope,
      clear,
    };
  }

  it.each<[string, AuthState, UserContextValue, boolean, string | undefined]>([
    ['a profile in use', giulia, worker, true, 'ready'],
    ['contexts that load', giulia, { ...worker, loading: true }, true, 'checking'],
    ['a hidden page', giulia, worker, false, 'checking'],
    [
      'a hidden page that the session vouches for',
      authState({ sessionRuntime: runtime(true) }),
      worker,
      false,
      'ready',
    ],
    ['contexts that failed', giulia, { ...worker, error: new Error() }, true, 'retired'],
    ['nobody signed in', nobody, worker, true, 'retired'],
    ['a session being checked', authState({ isLoadingAuth: true }), worker, true, undefined],
  ])('%s', (_name, auth, contexts, foreground, phase) => {
    const drafts = open(auth, contexts, foreground);
    expect(drafts.phase).toBe(phase);
    // Only the 'ready' phase may carry a scope, and toBe asks for the very same object, not an
    // equal copy.
    expect(drafts.scope).toBe(phase === 'ready' ? contexts.activeContext : undefined);
  });

  it('close when the person changes context', () => {
    const { clear } = open(giulia);
    sendWindowEvent('vesk:context-changed', { context_type: 'company', context_id: 'c1' });
    expect(clear).toHaveBeenCalledTimes(1);
  });
});

describe('what is noted down for one person', () => {
  function open() {
    const entry = { account_id: 'giulia', context_type: 'worker', context_id: 'w1' };
    // A mutable holder, so that clear() in the fake journal is seen by the next read() and by the
    // test.
    const journal = { held: entry as object | null };
    const services = {
      companyLifecycleService: { bindAccount: vi.fn() },
      postShareAttempts: { clearAccount: vi.fn() },
      spotifyJournal: {
        read: () => journal.held as never,
        clear: () => {
          journal.held = null;
        },
      },
    };
    const { rerender } = renderHook(
      ({ auth, contexts }) => useAccountJournals(services, auth, contexts),
      { initialProps: { auth: giulia, contexts: worker } },
    );
    // Rerenders the same hook instead of mounting a new one. The refs for the last sharer and the
    // last music generation survive, and those are what these tests exercise.
    const become = (auth: AuthState, contexts = worker) => rerender({ auth, contexts });
    return { ...services, become, isMusicReturnKept: () => journal.held !== null };
  }

  it('is forgotten when somebody else signs in', () => {
    const { postShareAttempts, companyLifecycleService, become } = open();
    // The check in between has no account, yet it must neither clear nor bind anything. Hence the
    // expected calls hold both ids and no null between them.
    become(authState({ ...signedOut, isLoadingAuth: true }));
    expect(postShareAttempts.clearAccount).not.toHaveBeenCalled();
    become(marco);
    expect(postShareAttempts.clearAccount.mock.calls).toEqual([['giulia']]);
    expect(companyLifecycleService.bindAccount.mock.calls).toEqual([['giulia'], ['marco']]);
  });

  it.each<[string, AuthState, UserContextValue, boolean]>([
    ['while contexts load', giulia, { ...worker, loading: true }, true],
    [
      'while the session is checked',
      authState({ ...signedOut, isLoadingAuth: true }),
      worker,
      true,
    ],
    ['not after signing out', nobody, worker, false],
    ['not in another context', giulia, company, false],
    ['not after signing in again', authState({ authGeneration: 2 }), worker, false],
  ])('the return from the music service stays awaited %s', (_name, auth, contexts, kept) => {
    const { become, isMusicReturnKept } = open();
    // The first render is settled and its entry matches account and context, so it must leave the
    // journal alone. Without this line, a hook that cleared too early would pass the rows that
    // expect false.
    expect(isMusicReturnKept()).toBe(true);
    become(auth, contexts);
    expect(isMusicReturnKept()).toBe(kept);
  });
});
