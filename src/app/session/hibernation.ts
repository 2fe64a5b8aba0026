import type { SessionPhase } from '#core/identity/auth.ts';
import type { NativeApp } from '#core/native/appPlugin.ts';
import { createAppStateTokenRefresh } from './appState.ts';
import {
  failed,
  type Hibernation,
  type Lifecycle,
  type RuntimeState,
  sessionUnavailable,
  untilIdle,
} from './runtimeState.ts';
import { sessionIdOf } from './tokenClaims.ts';
import { canKeepSessionView } from './viewTests.ts';

/** A sign-in form stands there: it must wait for whoever fetches a code from their mail. */
const showsForm = new Set<SessionPhase>(['anonymous', 'recovery', 'oauth', 'error']);

/**
 * Follows the phone's app to the background and back. A ready session sleeps instead of ending:
 * its requests wait, and when the same session is found again nothing on screen is built anew.
 */
export function followAppState(runtime: RuntimeState, lifecycle: Lifecycle, app: NativeApp) {
  const { client, requestGate } = runtime;
  return createAppStateTokenRefresh(client.auth, app, runtime.appStateStopped, {
    onInvalidate(change) {
      lifecycle.appEpoch += 1;
      lifecycle.active = false;
      if (change && canKeepSessionView(runtime)) {
        lifecycle.hibernation ??= {
          accountId: lifecycle.sessionAccountId,
          sessionId: lifecycle.sessionId,
          gateTicket: requestGate?.hibernate() ?? null,
        };
      } else if (!change || !showsForm.has(lifecycle.phase)) {
        lifecycle.invalidate();
      }
    },
    onResume() {
      lifecycle.active = true;
      if (lifecycle.hibernation) void wake(runtime, lifecycle, lifecycle.hibernation);
      else void lifecycle.check();
    },
    onError() {
      lifecycle.hibernation = null;
      requestGate?.open();
      lifecycle.publish('error', failed(sessionUnavailable));
    },
  });
}

async function wake(
  runtime: RuntimeState,
  lifecycle: Lifecycle,
  hibernation: Hibernation,
): Promise<void> {
  const epoch = lifecycle.appEpoch;
  const isCurrent = () =>
    !lifecycle.stopped &&
    lifecycle.active &&
    lifecycle.appEpoch === epoch &&
    lifecycle.hibernation === hibernation;

  const isSame = await isSameSession(runtime, hibernation);
  if (!isCurrent()) return;
  if (isSame && canKeepSessionView(runtime)) {
    lifecycle.hibernation = null;
    if (runtime.requestGate?.wake(hibernation.gateTicket)) {
      lifecycle.publish('ready');
      return;
    }
  }
  lifecycle.invalidate();
  void lifecycle.check();
}

async function isSameSession(
  runtime: RuntimeState,
  { accountId, sessionId }: Hibernation,
): Promise<boolean> {
  try {
    await untilIdle(runtime);
    const { data, error } = await runtime.client.auth.getSession();
    const session = error ? null : data.session;
    return (
      session?.user.id === accountId &&
      sessionIdOf(session?.access_token) === sessionId &&
      (session?.expires_at ?? 0) * 1000 > Date.now()
    );
  } catch {
    return false;
  }
}
