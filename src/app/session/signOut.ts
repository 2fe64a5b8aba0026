import { codeError } from '#core/data/errors.ts';
import { forgetKeptForms } from '#core/data/keptForms.ts';
import type { AuthFailure } from '#core/identity/auth.ts';
import {
  failed,
  type Lifecycle,
  type RuntimeState,
  shownAccountId,
  takeTurn,
} from './runtimeState.ts';

/** Ends whatever session this device holds. */
export async function endSession({ client }: RuntimeState): Promise<void> {
  const { error } = await client.auth.signOut({ scope: 'local' });
  if (error) throw codeError('AUTH_LOGOUT_UNCONFIRMED');
}

/**
 * Signs out on this device and undoes what an outside sign-in may have left. The return mark stands
 * meanwhile, so that a page closed in the middle finishes it before anything else.
 */
export async function cleanUpOAuth(runtime: RuntimeState): Promise<void> {
  const { oauthFlow, records, presentation, lifecycle } = runtime;
  if (lifecycle) lifecycle.continuity = null;
  // A full storage takes no mark, and must not keep the token for that.
  if (oauthFlow) await records.setReturnMark(runtime.leavingAccountId).catch(() => {});
  await endSession(runtime);
  if (oauthFlow) {
    await oauthFlow.cancel();
    await records.removeReturnMark();
  }
  runtime.cleanUpRequired = false;
  if (lifecycle) {
    lifecycle.oauthPending = false;
    lifecycle.oauthError = null;
  }
  // Private drafts go with this, so it must follow the confirmation and never precede it.
  if (runtime.leavingAccountId) presentation.retire('logout', runtime.leavingAccountId);
  runtime.leavingAccountId = null;
}

/**
 * The person's own sign-out; false when the backend did not confirm it. With a reason to come back, the
 * form for that stands where they were, also in a browser.
 */
export function signOutAccount(
  runtime: RuntimeState,
  lifecycle: Lifecycle,
  reason: AuthFailure | null = null,
): Promise<boolean> {
  if (runtime.signOut) return runtime.signOut;
  const { oauthFlow, presentation, records } = runtime;

  async function run(): Promise<boolean> {
    try {
      await cleanUpOAuth(runtime);
    } catch {
      runtime.signOut = null;
      if (oauthFlow) {
        runtime.cleanUpRequired = true;
        lifecycle.oauthPending = true;
      }
      const phase = oauthFlow ? 'oauth' : 'error';
      lifecycle.publish(lifecycle.recoveryAccountId ? 'recovery' : phase, signOutUnconfirmed);
      return false;
    }
    try {
      await records.removeRecoveryRecord();
    } catch {
      runtime.signOut = null;
      lifecycle.publish('error', signOutUnconfirmed);
      return false;
    }
    runtime.signOut = null;
    // The form for the next sign-in stays, with what was typed into it meanwhile.
    lifecycle.resume();
    return true;
  }

  lifecycle.continuity = null;
  runtime.leavingAccountId = shownAccountId(runtime) ?? runtime.leavingAccountId;
  presentation.retire('session_ended', runtime.leavingAccountId);
  const signOut = takeTurn(runtime, run);
  runtime.signOut = signOut;
  showNobody(lifecycle, reason);
  return signOut;
}

/** Ends a password recovery: the person signs in again with the new password. */
export async function signOutAfterRecovery(
  runtime: RuntimeState,
  lifecycle: Lifecycle,
): Promise<boolean> {
  runtime.presentation.retire('session_ended', shownAccountId(runtime));
  lifecycle.continuity = null;
  showNobody(lifecycle);
  try {
    await lifecycle.accountService.logout();
    await runtime.records.removeRecoveryRecord();
    return true;
  } catch {
    return false;
  }
}

function showNobody(lifecycle: Lifecycle, reason: AuthFailure | null = null): void {
  lifecycle.ended = reason;
  lifecycle.invalidate();
  forgetKeptForms();
  lifecycle.sessionAccountId = null;
  lifecycle.publish(reason ? 'error' : 'anonymous', reason);
}

export const signOutUnconfirmed = failed('Disconnessione non confermata. Riprova.');
