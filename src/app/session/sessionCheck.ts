import { awaitBackend } from '#backend/backendWatch.ts';
import type { AuthSession } from '#backend/client.records.ts';
import { takeRefusedSession } from '#backend/session.ts';
import type { AccountRecord, SessionContinuity } from '#core/identity/auth.ts';
import { codeError, errorCode, errorStatus } from '#core/data/errors.ts';
import { keepFormsOf } from '#core/data/keptForms.ts';
import { isPassing } from '#core/data/refusals.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import { buildEnvironment } from '#core/release/buildEnvironment.ts';
import {
  failed,
  isBusy,
  type Lifecycle,
  type RuntimeState,
  sessionRefused,
  sessionUnavailable,
  shownAccountId,
  untilIdle,
} from './runtimeState.ts';
import { signOutAccount, signOutUnconfirmed } from './signOut.ts';
import { sessionIdOf } from './tokenClaims.ts';

/** For a token to be renewed. The auth client would try for half a minute before it says anything. */
const longestWait = 5000;

const deniedCodes = new Set<string | undefined>([
  'ACCOUNT_CHANGED',
  'INVALID_ACCOUNT_RESPONSE',
  'RECOVERY_ACCOUNT_CHANGED',
]);

/**
 * Decides what the application may show: an unfinished outside sign-in, nobody, a password recovery
 * or the account. Whatever arrives after `isCurrent` ended is dropped without a word.
 */
export async function checkSession(
  runtime: RuntimeState,
  lifecycle: Lifecycle,
  isCurrent: () => boolean,
): Promise<AccountRecord | null> {
  const { client, oauthFlow, records, presentation } = runtime;
  const still = async <T>(step: PromiseLike<T>): Promise<T> => {
    const result = await step;
    if (!isCurrent()) throw codeError('SESSION_CHECK_RETIRED');
    return result;
  };

  async function run(): Promise<AccountRecord | null> {
    await still(untilIdle(runtime));
    if (runtime.signOut) return null;
    if (runtime.cleanUpRequired) {
      lifecycle.oauthPending = true;
      throw codeError('AUTH_CLEANUP_REQUIRED');
    }
    // Read anew each time: another tab may have completed the sign-in or given it up.
    if (oauthFlow && !lifecycle.oauthError) {
      runtime.leavingAccountId = await still(records.readLeavingAccount());
      if (runtime.leavingAccountId) {
        // The page was closed before this sign-out was confirmed.
        void signOutAccount(runtime, lifecycle);
        return null;
      }
      lifecycle.oauthPending =
        (await still(oauthFlow.hasPending())) || (await still(records.hasReturnMark()));
    }
    if (lifecycle.oauthPending) {
      lifecycle.publish('oauth', lifecycle.oauthError);
      return null;
    }

    const found = await still(withWriteTimeout(async () => client.auth.getSession(), longestWait));
    if (found.error) throw codeError('SESSION_UNAVAILABLE', { status: 503 });
    const { session } = found.data;
    lifecycle.sessionAccountId = session?.user.id ?? null;
    if (!session) {
      if (!runtime.commandRunning) await still(records.removeRecoveryRecord());
      lifecycle.recoveryAccountId = null;
      lifecycle.choosesFirstPassword = false;
      lifecycle.publish(lifecycle.ended ? 'error' : 'anonymous', lifecycle.ended);
      return null;
    }
    if (lifecycle.signupPending) {
      lifecycle.publish('error', failed('Conferma email richiesta.'));
      return null;
    }
    const recovery = await still(records.readRecoveryRecord());
    if (recovery?.accountId && recovery.accountId !== session.user.id) {
      throw codeError('RECOVERY_ACCOUNT_CHANGED');
    }
    // The first password may have been chosen since, here or in another tab.
    if (recovery || lifecycle.choosesFirstPassword) {
      lifecycle.recoveryAccountId = recovery && session.user.id;
      lifecycle.choosesFirstPassword = recovery?.kind === 'signup';
    }
    if (lifecycle.recoveryAccountId) {
      lifecycle.publish('recovery');
      return null;
    }
    return readAccount(session);
  }

  async function readAccount(session: AuthSession): Promise<AccountRecord | null> {
    const accountId = session.user.id;
    const sessionId = sessionIdOf(session.access_token);
    const expiresAt = (session.expires_at ?? 0) * 1000;
    const isUsable = sessionId !== null && expiresAt > Date.now();
    // A refused session is found again after every command: the form that it led to stays, and with it
    // what a command has just answered.
    const hasForm = lifecycle.phase === 'error';
    if (isUsable && !hasForm) {
      presentation.renew(accountId, expiresAt);
      lifecycle.publish('checking');
    }
    const account = await still(lifecycle.accountService.getCurrentUser());
    if (account.id !== accountId) throw codeError('ACCOUNT_CHANGED');
    keepFormsOf(account.id);
    lifecycle.account = account;
    if (isUsable && hasForm) presentation.renew(accountId, expiresAt);
    if (account.account_erasure_pending === true) presentation.retire('erasure_pending', accountId);

    // The account may have changed hands while it was read, in this tab or in another.
    const { data, error } = await still(client.auth.getSession());
    const now = error ? null : data.session;
    const sessionIdNow = sessionIdOf(now?.access_token);
    const otherSession = sessionId && sessionIdNow && sessionId !== sessionIdNow;
    if (!error && (now?.user.id !== accountId || otherSession)) {
      lifecycle.continuity = null;
      presentation.retire('identity_changed', accountId);
      lifecycle.schedule();
      return null;
    }
    if (!sessionId || sessionIdNow !== sessionId) lifecycle.continuity = null;
    else if (
      lifecycle.continuity?.accountId !== accountId ||
      lifecycle.continuity.sessionId !== sessionId
    ) {
      const receipt = createContinuity(runtime, lifecycle);
      lifecycle.continuity = { accountId, sessionId, receipt };
    }
    lifecycle.sessionId = sessionId;
    lifecycle.ended = null;
    takeRefusedSession(client);
    lifecycle.publish('ready');
    runtime.requestGate?.open();
    return account;
  }

  try {
    return await run();
  } catch (error) {
    if (!isCurrent()) return null;
    const refused = [401, 403].includes(errorStatus(error) ?? 0);
    if (refused || deniedCodes.has(errorCode(error))) {
      presentation.retire('denied', shownAccountId(runtime));
    }
    if (errorCode(error) === 'SESSION_REQUIRED' && !lifecycle.ended) {
      // Another tab signed out while the account was read. Nothing was refused: the next check finds nobody.
      lifecycle.schedule();
      return null;
    }
    lifecycle.clearCache();
    if (refused) lifecycle.ended = sessionRefused;
    const reason = refused ? sessionRefused : failed(sessionUnavailable);
    if (!runtime.cleanUpRequired) lifecycle.publish('error', reason);
    else lifecycle.publish('oauth', runtime.leavingAccountId ? signOutUnconfirmed : reason);
    // Nothing is wrong with the session of whoever comes during an outage: they get in when it is over.
    const { SUPABASE_URL: backend } = buildEnvironment;
    if (backend && isPassing(error)) void awaitBackend(backend);
    return null;
  }
}

/** Stays the same through any number of checks of one account and one sign-in. */
function createContinuity(runtime: RuntimeState, lifecycle: Lifecycle): SessionContinuity {
  const receipt: SessionContinuity = Object.freeze({
    isCurrent: (generation: number) =>
      lifecycle.continuity?.receipt === receipt &&
      !lifecycle.stopped &&
      (lifecycle.active || lifecycle.hibernation !== null) &&
      lifecycle.phase === 'ready' &&
      lifecycle.generation === generation &&
      !isBusy(runtime),
    isInteractive: (generation: number) =>
      receipt.isCurrent(generation) &&
      lifecycle.active &&
      !lifecycle.hibernation &&
      !runtime.requestGate?.isHibernating(),
  });
  return receipt;
}
