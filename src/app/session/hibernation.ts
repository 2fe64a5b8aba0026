import { isAuthOutage } from '#backend/session.ts';
import type { NativeApp } from '#core/native/appPlugin.ts';
import { createAppStateTokenRefresh } from './appState.ts';
import {
  failed,
  formPhases,
  type Hibernation,
  type Lifecycle,
  type RuntimeState,
  sessionUnavailable,
  untilIdle,
} from './runtimeState.ts';
import { sessionIdOf } from './tokenClaims.ts';
import { canKeepSessionView } from './viewTests.ts';

/** Until then the page takes no touch. */
const longestWait = 3000;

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
      } else if (!change || !formPhases.has(lifecycle.phase)) {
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

/**
 * Whether nothing speaks against the session that fell asleep. An expired token cannot be renewed
 * without a network: the page then stays, as it does in a browser, and its own requests fail.
 */
async function isSameSession(
  runtime: RuntimeState,
  { accountId, sessionId }: Hibernation,
): Promise<boolean> {
  await untilIdle(runtime);
  if (!navigator.onLine) return true;
  const late = new Promise<null>((end) => setTimeout(end, longestWait, null));
  const reading = runtime.client.auth
    .getSession()
    .catch((error: unknown) => ({ error, data: null }));
  const reply = await Promise.race([reading, late]);
  if (!reply) return true;
  if (reply.error) return isAuthOutage(reply.error);
  const session = reply.data?.session;
  return (
    session?.user.id === accountId &&
    sessionIdOf(session?.access_token) === sessionId &&
    (session?.expires_at ?? 0) * 1000 > Date.now()
  );
}
