import type { AuthEventName, AuthSession } from '#backend/client.records.ts';
import { takeRefusedSession } from '#backend/session.ts';
import { compareClocks } from '#core/data/backendClock.ts';
import { tokenClaims } from '#core/identity/tokenClaims.ts';
import {
  type Lifecycle,
  recoveryRefused,
  type RuntimeState,
  sessionRefused,
  shownAccountId,
} from './runtimeState.ts';
import { sessionIdOf } from './tokenClaims.ts';

const confirmations = new Set<AuthEventName>(['TOKEN_REFRESHED', 'SIGNED_IN', 'INITIAL_SESSION']);

/**
 * Answers what the backend client reports, also from other tabs. A tab that merely comes to the
 * front reports a sign-in too: the same session then only renews what it vouches for. Nothing here
 * may wait for the client, which waits for us.
 */
export function handleAuthEvent(
  runtime: RuntimeState,
  lifecycle: Lifecycle,
  event: AuthEventName,
  session: AuthSession | null,
): void {
  const { presentation } = runtime;
  if (event === 'SIGNED_OUT') {
    // With a valid token somebody signed out, though a renewal may have been refused for that: a session
    // that the backend will not renew lasts until its token runs out.
    const isValid = (presentation.current()?.expiresAt ?? 0) > Date.now();
    // Also raised when the backend refuses to renew a session: private drafts must survive that.
    presentation.retire('session_ended', shownAccountId(runtime));
    lifecycle.recoveryAccountId = null;
    lifecycle.choosesFirstPassword = false;
    lifecycle.account = null;
    lifecycle.sessionAccountId = null;
    lifecycle.sessionId = null;
    lifecycle.continuity = null;
    // Whoever signed out here, or was told why their session ended, already has the form for the next
    // sign-in, and may be typing. A command of such a form may end what was left of the last session.
    const { phase } = lifecycle;
    const isOwn = runtime.commandRunning || runtime.signOut !== null;
    if (phase === 'anonymous' || (phase === 'error' && (isOwn || lifecycle.ended))) return;
    // Refused calls do not count: they may have met a sign-out before this tab heard of it.
    const isRefused = takeRefusedSession(runtime.client.auth) && !isValid;
    if (runtime.commandRunning) lifecycle.ended = phase === 'recovery' ? recoveryRefused : null;
    else lifecycle.ended = isRefused ? sessionRefused : null;
    if (runtime.commandRunning && runtime.oauthFlow) {
      lifecycle.schedule();
    } else {
      lifecycle.invalidate();
      lifecycle.publish(lifecycle.ended ? 'error' : 'anonymous', lifecycle.ended);
    }
    return;
  }

  // A renewal that was refused before this session came, or was renewed, says nothing about its end.
  if (session) takeRefusedSession(runtime.client.auth);
  if (session) compareByToken(session);
  const accountId = session?.user.id ?? null;
  const sessionId = sessionIdOf(session?.access_token);
  const { continuity } = lifecycle;
  if (continuity?.accountId !== accountId || continuity.sessionId !== sessionId) {
    lifecycle.continuity = null;
  }
  const identity = presentation.current();
  const isOtherSession = lifecycle.sessionId !== null && lifecycle.sessionId !== sessionId;
  if (isOtherSession || (identity && identity.accountId !== accountId)) {
    presentation.retire('identity_changed', shownAccountId(runtime));
  }

  // Somebody came in, be it in another tab: what failed here before needs no giving up any more, and
  // a repeated sign-out would end their session. The session that could not be ended is nobody new.
  const isKnown =
    accountId === lifecycle.recoveryAccountId ||
    (sessionId !== null && sessionId === lifecycle.sessionId);
  if (accountId && !isKnown && !runtime.commandRunning && !runtime.signOut) {
    lifecycle.oauthError = null;
    runtime.cleanUpRequired = false;
    runtime.leavingAccountId = null;
  }

  if (event === 'PASSWORD_RECOVERY') {
    lifecycle.recoveryAccountId = accountId;
    lifecycle.choosesFirstPassword = false;
    lifecycle.sessionAccountId = accountId;
    lifecycle.invalidate();
    lifecycle.publish(accountId ? 'recovery' : 'error');
    return;
  }

  // The first word of a session whose token could not be renewed before: its form is no other's.
  if (event === 'TOKEN_REFRESHED' && lifecycle.phase === 'error') {
    lifecycle.sessionAccountId ??= accountId;
  }
  const isSameAccount = accountId === lifecycle.sessionAccountId;
  if (lifecycle.recoveryAccountId && isSameAccount) {
    // Another tab may have chosen it.
    if (lifecycle.choosesFirstPassword) lifecycle.resume();
    return;
  }
  const confirms = confirmations.has(event) && isSameAccount && !isOtherSession;
  if (confirms && lifecycle.phase === 'error' && !runtime.commandRunning) {
    // Reported whenever the tab comes to the front. Whoever was in their mail goes on with the form, and
    // is not kept out by a check from before they left, which may have lost its network.
    lifecycle.appEpoch += 1;
    lifecycle.resume();
    return;
  }
  if (!accountId || !confirms || lifecycle.phase !== 'ready') {
    lifecycle.schedule();
    return;
  }
  const expiresAt = (session?.expires_at ?? 0) * 1000;
  if (presentation.current() && expiresAt > Date.now()) {
    presentation.renew(accountId, expiresAt);
    lifecycle.publish('ready');
  }
}

/** The session says when its token ends by this device's clock, the token by the backend's. */
function compareByToken({ access_token, expires_at }: AuthSession): void {
  const { exp: end, iat: start } = tokenClaims(access_token) ?? {};
  if (typeof end !== 'number') return;
  const own = expires_at ?? end;
  // With more time left than it ever had it came before the clock was set back: that counts as put right.
  const wasSetBack = own - Date.now() / 1000 > end - Number(start) + 60;
  compareClocks((wasSetBack ? end : own) * 1000, end * 1000);
}
