import { assertSignedOut, isAbandoned, refuse, runAlone, runAuthCommand } from './commandRunner.ts';
import { listenOAuthCallbacks } from './oauthCallbacks.ts';
import { failed, type Lifecycle, type RuntimeState, untilIdle } from './runtimeState.ts';
import { cleanUpOAuth, endSession } from './signOut.ts';

const googleFailed = failed('Accesso Google non riuscito. Annulla e riprova.');

export function signInWithGoogle(runtime: RuntimeState): Promise<true> {
  const { oauthFlow, records } = runtime;
  return runAuthCommand<true>(runtime, async (lifecycle) => {
    assertSignedOut(lifecycle);
    if (!oauthFlow || (await records.readRecoveryRecord())) refuse();
    lifecycle.continuity = null;
    lifecycle.oauthPending = true;
    try {
      // The session that led to this form cannot be used, but Google's would be taken for another's.
      const { data } = await runtime.client.auth.getSession();
      if (data.session) await endSession(runtime);
      await oauthFlow.begin('google');
    } catch (error) {
      lifecycle.oauthError = googleFailed;
      throw error;
    }
    return true;
  });
}

/** The way out of everything unfinished, so it asks nothing but that no other command runs. */
export async function cancelGoogle(runtime: RuntimeState): Promise<true> {
  const { lifecycle, oauthFlow } = runtime;
  if (!oauthFlow || !lifecycle || lifecycle.stopped) refuse();
  if (runtime.commandRunning || runtime.signOut) refuse();
  if (!runtime.cleanUpRequired) assertSignedOut(lifecycle);
  return runAlone<true>(runtime, async () => {
    try {
      await cleanUpOAuth(runtime);
    } catch {
      runtime.cleanUpRequired = true;
      throw new Error('Annullamento non riuscito. Riprova.');
    }
    return true;
  });
}

/** Takes the returns from Google for as long as the lifecycle lasts. */
export function followGoogleReturns(runtime: RuntimeState, lifecycle: Lifecycle): () => void {
  const { nativeApp } = runtime;
  let listener: { stop(): Promise<void> } | null = null;

  async function listen(app: NonNullable<typeof nativeApp>) {
    listener = await listenOAuthCallbacks({
      app,
      flow: { complete: (address) => completeOAuthCallback(runtime, address) },
      onAuthenticated(account) {
        if (account) lifecycle.schedule();
      },
      onError() {
        if (lifecycle.phase === 'ready' || lifecycle.recoveryAccountId) return;
        lifecycle.oauthPending = true;
        lifecycle.oauthError = googleFailed;
        lifecycle.publish('oauth', googleFailed);
      },
    });
    if (lifecycle.stopped) await listener.stop();
  }

  async function begin() {
    await untilIdle(runtime);
    if (lifecycle.stopped) return;
    const address = runtime.webCallback;
    runtime.webCallback = null;
    try {
      if (nativeApp) await listen(nativeApp);
      else if (address) await completeOAuthCallback(runtime, address);
    } catch {
      lifecycle.publish('oauth', googleFailed);
    }
    if (lifecycle.phase !== 'ready') lifecycle.schedule();
  }

  /** Another tab completed the sign-in that this one found under way, or gave it up. */
  const lookAgain = () => {
    if (lifecycle.oauthPending) lifecycle.resume();
  };

  window.addEventListener('storage', lookAgain);
  void begin();
  return () => {
    window.removeEventListener('storage', lookAgain);
    void listener?.stop().catch(() => undefined);
  };
}

/** The account of the new session; null for a return that no attempt of this device waits for. */
async function completeOAuthCallback(
  runtime: RuntimeState,
  address: string,
): Promise<{ readonly accountId: string } | null> {
  const { client, oauthFlow, records } = runtime;
  await untilIdle(runtime);
  if (!oauthFlow || isAbandoned(runtime, runtime.lifecycle)) refuse();
  if (!(await oauthFlow.hasPending())) {
    // Anybody can send a link to this address: it must not end the session of who opens it.
    const { data } = await client.auth.getSession();
    if (data.session) return null;
  }
  return runAuthCommand(
    runtime,
    async (lifecycle) => {
      const assertWanted = () => {
        if (isAbandoned(runtime, lifecycle)) refuse();
      };
      assertSignedOut(lifecycle);
      lifecycle.oauthPending = true;
      await records.setReturnMark();
      assertWanted();
      const result = await oauthFlow.complete(address).catch((error: unknown) => {
        lifecycle.oauthError = googleFailed;
        throw error;
      });
      assertWanted();
      await records.removeReturnMark();
      lifecycle.oauthPending = false;
      lifecycle.oauthError = null;
      return result;
    },
    { allowOAuth: true },
  );
}
