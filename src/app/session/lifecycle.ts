/*
 * Runs the session of a page from its start to its stop. On the main path invalidate() closes the
 * current generation, check() reads the session for the new one, and publish() hands the outcome
 * to the listener. Auth events, the network, the native app and refused requests all lead into
 * this path through one shared record. Its generation and app epoch tell a late answer from a
 * current one. Another start is possible only after stop().
 */
import { createAccountFacade, createContextIdentityFacade } from '#backend/facades/session.ts';
import { takeRefusedSession } from '#backend/session.ts';
import { createLatest } from '#core/data/currency.ts';
import { errorStatus } from '#core/data/errors.ts';
import type {
  AccountRecord,
  AuthFailure,
  SessionPhase,
  SessionState,
} from '#core/identity/auth.ts';
import { isDocumentVisible, onNetworkBack, onWindowEvent } from '#core/page/windowEvents.ts';
import { createAccountAdapter } from './accountAdapter.ts';
import { handleAuthEvent } from './authEvents.ts';
import { attemptCleanUp, runAlone } from './commandRunner.ts';
import { createContextIdentityAdapter } from './contextAdapter.ts';
import { followGoogleReturns } from './googleCommands.ts';
import { followAppState } from './hibernation.ts';
import {
  formPhases,
  freshSignInAsked,
  type Lifecycle,
  type RuntimeState,
  shownAccountId,
} from './runtimeState.ts';
import type { SessionHandle } from './session.records.ts';
import { checkSession } from './sessionCheck.ts';
import { signOutAccount } from './signOut.ts';

const betweenLooksMs = 10_000;

interface LifecycleListener {
  publish(state: SessionState): void;
  clearCache(): void;
}

export function startLifecycle(runtime: RuntimeState, listener: LifecycleListener): SessionHandle {
  if (runtime.lifecycle && !runtime.lifecycle.stopped) {
    throw new Error('AUTH_LIFECYCLE_ALREADY_STARTED');
  }
  const { client, nativeApp, presentation, requestGate } = runtime;
  let timesHidden = 0;
  let checkTimer: ReturnType<typeof setTimeout> | undefined;
  // The check under way with the generation and epoch it was begun for, so that callers of the
  // same moment share one result.
  let running: { generation: number; epoch: number; result: Promise<AccountRecord | null> } | null =
    null;

  const countHidden = () => {
    if (!isDocumentVisible()) timesHidden += 1;
  };
  document.addEventListener('visibilitychange', countHidden);
  const stopAwaitingNetwork = onNetworkBack(tryAgain);
  const stopAwaitingRetries = (['vesk:try-again', 'vesk:refresh'] as const).map((event) =>
    onWindowEvent(event, () => void lookIntoRefusal()),
  );

  // What the account's own operations may rely on: a screen that somebody sees, and its moment.
  const isShown = () =>
    lifecycle.active && lifecycle.phase === 'ready' && !runtime.signOut && isDocumentVisible();
  // Hiding the page changes the number for good: generation 3 and hidden once gives 4, hidden
  // again gives 5, even when the page is visible again. isShown alone would miss such an absence.
  const moment = () => lifecycle.generation + timesHidden;
  const account = createAccountAdapter(client, {
    isLegacyLinkCurrent: isShown,
    getLegacyLinkGeneration: moment,
  });
  const context = createContextIdentityAdapter(client, {
    isProfileOwnershipCurrent: isShown,
    getProfileOwnershipGeneration: moment,
  });

  // In a browser it is active at once. In the native app it stays inactive until the app reports
  // that it is in front, and no check starts before.
  const lifecycle: Lifecycle = {
    generation: 0,
    phase: 'checking',
    stopped: false,
    account: null,
    sessionId: null,
    sessionAccountId: null,
    recoveryAccountId: null,
    choosesFirstPassword: false,
    signupPending: false,
    oauthPending: false,
    oauthError: null,
    ended: null,
    continuity: null,
    active: nativeApp === null,
    appEpoch: 0,
    hibernation: null,
    accountService: createAccountFacade(account),
    contextService: createContextIdentityFacade(context),
    clearCache: () => listener.clearCache(),
    publish,
    invalidate,
    schedule,
    check,
    resume() {
      if (!lifecycle.stopped && lifecycle.active) void check();
    },
  };

  /** Nobody answered the last check. Until one is answered, whoever tries again is still told so. */
  let outage: AuthFailure | null = null;
  const rereads = createLatest(() => lifecycle.phase === 'ready');
  let isLooking = false;
  let nextLook: ReturnType<typeof setTimeout> | undefined;

  // An error of type 'unknown' outlives the 'checking' that follows it, and any other phase
  // replaces or clears it. Form phases drop the continuity before the state is built.
  function publish(phase: SessionPhase, error: AuthFailure | null = null) {
    if (lifecycle.stopped) return;
    lifecycle.phase = phase;
    if (phase !== 'checking') outage = error?.type === 'unknown' ? error : null;
    if (formPhases.has(phase)) lifecycle.continuity = null;
    listener.publish({
      phase,
      user: phase === 'ready' ? lifecycle.account : null,
      error: phase === 'checking' ? outage : error,
      generation: lifecycle.generation,
      sessionContinuity: lifecycle.continuity?.receipt ?? null,
      presentationIdentity: presentation.current(),
      recoveryAccountId: lifecycle.recoveryAccountId,
      choosesFirstPassword: lifecycle.choosesFirstPassword,
      oauthPending: lifecycle.oauthPending,
    });
  }

  // The generation rises before anything is published, so a running check is already outdated when
  // the listener hears 'checking'. After a stop the clearing still happens, but publish() stays
  // silent.
  function invalidate() {
    presentation.drop();
    lifecycle.hibernation = null;
    runtime.retainedView = null;
    requestGate?.open();
    lifecycle.generation += 1;
    clearTimeout(checkTimer);
    lifecycle.clearCache();
    publish('checking');
  }

  // Each call clears the timer of the one before, so several in a row end in a single check, which
  // starts after the current code has finished.
  function schedule() {
    if (lifecycle.stopped) return;
    invalidate();
    if (lifecycle.active) checkTimer = setTimeout(() => void check());
  }

  function check(): Promise<AccountRecord | null> {
    const { generation, appEpoch: epoch } = lifecycle;
    if (running?.generation === generation && running.epoch === epoch) return running.result;
    clearTimeout(checkTimer);
    const isCurrent = () =>
      !lifecycle.stopped &&
      lifecycle.active &&
      lifecycle.generation === generation &&
      lifecycle.appEpoch === epoch;
    const result = checkSession(runtime, lifecycle, isCurrent).finally(() => {
      // A newer check may have taken the place by now. Clearing without this comparison would let
      // yet another start beside it.
      if (running?.result === result) running = null;
    });
    running = { generation, epoch, result };
    return result;
  }

  /** What failed for want of a network needs nobody to press anything. */
  function tryAgain() {
    // Readiness comes first, because somebody may have signed in through another tab since the
    // sign-out failed, and repeating it would end that session.
    if (lifecycle.phase === 'ready') return;
    if (runtime.cleanUpRequired || runtime.leavingAccountId)
      void signOutAccount(runtime, lifecycle);
    else if (lifecycle.phase === 'error') lifecycle.resume();
  }

  function endView() {
    // The account is determined before invalidate() drops what is presented.
    presentation.retire('denied', shownAccountId(runtime));
    invalidate();
    lifecycle.resume();
  }

  /**
   * A call may be refused though nothing is wrong with the session, as by a gateway that takes no valid
   * token: the session has ended if its account cannot be read either. A phone looks at once; in a browser
   * a refused call says so in the words of its screen, and whoever tries again needs the form.
   */
  async function lookIntoRefusal() {
    const { generation, phase } = lifecycle;
    // The refusal is taken last, so that it is not used up while another look runs or the session
    // is not ready.
    if (isLooking || phase !== 'ready' || !takeRefusedSession(client)) return;
    isLooking = true;
    const error: unknown = await lifecycle.accountService.getCurrentUser().then(
      () => null,
      (reason: unknown) => reason,
    );
    isLooking = false;
    // A 503 or a lost network proves nothing and leaves the view alone, as does an answer for an
    // earlier generation.
    if (errorStatus(error) === 401 && lifecycle.generation === generation) endView();
  }

  /** A gateway that takes no valid token refuses every picture that somebody scrolls to. */
  function lookOnceInAWhile() {
    // Refusals at 0, 2 and 5 seconds lead to one look at once and one at 10 seconds, which covers
    // those in between.
    if (nextLook) return;
    void lookIntoRefusal();
    nextLook = setTimeout(() => {
      nextLook = undefined;
      void lookIntoRefusal();
    }, betweenLooksMs);
  }

  function stop() {
    if (lifecycle.stopped) return;
    // Settled before anything is torn down. A command that still runs is not joined by a clean-up
    // from here.
    const unfinished = runtime.oauthFlow && lifecycle.oauthPending && !runtime.commandRunning;
    lifecycle.stopped = true;
    lifecycle.continuity = null;
    invalidate();
    clearTimeout(nextLook);
    document.removeEventListener('visibilitychange', countHidden);
    stopAwaitingNetwork();
    for (const stopAwaiting of stopAwaitingRetries) stopAwaiting();
    events.data.subscription.unsubscribe();
    stopListening?.();
    stopFollowing?.();
    account.dispose();
    context.dispose();
    if (unfinished) void runAlone(runtime, () => attemptCleanUp(runtime));
    // The next start hands this on to the code that follows the app's state.
    if (appState) runtime.appStateStopped = appState.stop();
  }

  runtime.lifecycle = lifecycle;
  const events = client.auth.onAuthStateChange((event, session) => {
    if (!lifecycle.stopped) handleAuthEvent(runtime, lifecycle, event, session);
  });
  const stopFollowing = runtime.oauthFlow && followGoogleReturns(runtime, lifecycle);
  // Publishes the first 'checking' before startLifecycle returns, so the listener must be ready by
  // then.
  schedule();
  const appState = nativeApp && followAppState(runtime, lifecycle, nativeApp);
  const stopListening = requestGate?.onSessionRejected(lookOnceInAWhile);

  return Object.freeze<SessionHandle>({
    // Invalidates even when no check can follow: in the background it asks for the app's state
    // instead, and during a command it returns null.
    async refresh() {
      if (lifecycle.stopped) return null;
      invalidate();
      if (!lifecycle.active) void appState?.ask();
      return lifecycle.active && !runtime.commandRunning ? check() : null;
    },
    async rereadAccount() {
      const { generation } = lifecycle;
      const isLatest = rereads.begin();
      if (!isLatest()) return null;
      const fresh = await lifecycle.accountService.getCurrentUser();
      const { account: shown } = lifecycle;
      // Null also stands for an answer overtaken by a newer reread, a new generation or another
      // account. Unlike refresh(), this leaves the view in place.
      if (!isLatest() || lifecycle.generation !== generation || fresh.id !== shown?.id) return null;
      // Publishes only if the text of the two records differs, so an unchanged account causes no
      // new state.
      if (JSON.stringify(fresh) !== JSON.stringify(shown)) {
        lifecycle.account = fresh;
        publish('ready');
      }
      return fresh;
    },
    // Undefined after a stop, which differs from false for a sign-out that was not confirmed.
    logout: async () => (lifecycle.stopped ? undefined : signOutAccount(runtime, lifecycle)),
    signInAgain: async () =>
      lifecycle.stopped ? undefined : signOutAccount(runtime, lifecycle, freshSignInAsked),
    stop,
  });
}
