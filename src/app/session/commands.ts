/*
 * Offers the commands that change or question the session, running them through the runners that
 * admit one at a time. A command seldom reports a new session itself: it leaves one in the client,
 * and the runner's closing resume has the lifecycle look at it. What such a session means is told
 * by the recovery record, so the commands write or remove that record in a fixed order around
 * their requests. After a wait, several check again that the lifecycle they began with still
 * stands.
 */
import { isAuthOutage } from '#backend/session.ts';
import { codeError, errorCode } from '#core/data/errors.ts';
import {
  assertSignedOut,
  isAbandoned,
  refuse,
  runAuthCommand,
  runWithoutOwner,
} from './commandRunner.ts';
import { cancelGoogle, signInWithGoogle } from './googleCommands.ts';
import { createPasswordAuth, refusalCode } from './passwordAuth.ts';
import type { Lifecycle, RuntimeState } from './runtimeState.ts';
import type { CodeKind, LinkCommand } from './session.records.ts';
import { signOutAfterRecovery, cleanUpOAuth } from './signOut.ts';

/** What the sign-in screens, the erasure and the old receipts ask of the session. */
export function createSessionCommands(runtime: RuntimeState) {
  const { client, oauthFlow, presentation, records } = runtime;
  // Made once for all commands, because a password noted during signIn or register has to be found
  // again by settlePassword in a later verifyEmail.
  const passwordAuth = createPasswordAuth(client.auth);

  // Works with a null lifecycle too, for a sign-in before any screen follows the session. It
  // returns only true; the session stays with the client.
  async function signIn(lifecycle: Lifecycle | null, email: string, password: string) {
    assertSignedOut(lifecycle);
    // The address is trimmed, the password is not, since spaces can belong to it.
    const address = typeof email === 'string' ? email.trim() : '';
    if (!address || typeof password !== 'string' || !password) {
      throw codeError('AUTH_CREDENTIALS_REQUIRED');
    }
    if (lifecycle) lifecycle.continuity = null;
    // A thrown failure becomes null, so that it and an answered outage end in the same transport
    // code and are not mistaken for a wrong password.
    const reply = await client.auth
      .signInWithPassword({ email: address, password })
      .catch(() => null);
    // The client also answers, instead of throwing, when it did not reach the backend.
    if (!reply || isAuthOutage(reply.error)) throw codeError('AUTH_PASSWORD_TRANSPORT');
    // Said only of the right password, with which the page goes on once the code has come.
    if (reply.error?.code === 'email_not_confirmed') {
      passwordAuth.noteChosen(address, password);
      throw codeError('AUTH_EMAIL_UNCONFIRMED');
    }
    // A reply without an error but also without a session is no success either; it counts as an
    // invalid password unless refusalCode knows better.
    if (reply.error || !reply.data.session) {
      throw codeError(refusalCode(reply.error) ?? 'AUTH_PASSWORD_INVALID');
    }
    return true as const;
  }

  /** A receipt counts only for the ready session that asked for it. */
  const readReceipt = (
    read: (lifecycle: Lifecycle) => (command: LinkCommand) => Promise<unknown>,
  ) => {
    return (command: LinkCommand) =>
      runAuthCommand(
        runtime,
        async (lifecycle) => {
          // The generation is kept from before the request. If the session changes meanwhile, say
          // from generation 3 to 4, the second check refuses the receipt even though the phase may
          // be ready again.
          const { generation } = lifecycle;
          const isReady = () =>
            lifecycle.phase === 'ready' &&
            lifecycle.generation === generation &&
            !isAbandoned(runtime, lifecycle);
          if (!isReady()) refuse();
          const receipt = await read(lifecycle)(command);
          if (!isReady()) refuse();
          return receipt;
        },
        { receiptErrors: true },
      );
  };

  // Rejects without passing through a runner, so the answer is the same while another command runs
  // or nobody is signed in.
  const retired = async () => {
    const error = new Error('Il collegamento precedente è stato ritirato.');
    throw Object.assign(error, { status: 410, code: 'LEGACY_OPERATIONS_RETIRED' });
  };

  return {
    // With an outside sign-in configured, a lifecycle is required; without one, the command may
    // also run before it exists.
    signInWithPassword(email: string, password: string) {
      return oauthFlow
        ? runAuthCommand(runtime, (lifecycle) => signIn(lifecycle, email, password))
        : runWithoutOwner(runtime, (lifecycle) => signIn(lifecycle, email, password));
    },
    signInWithGoogle: () => signInWithGoogle(runtime),
    cancelGoogle: () => cancelGoogle(runtime),

    register: (email: string, password: string) =>
      runAuthCommand(runtime, async (lifecycle) => {
        assertSignedOut(lifecycle);
        lifecycle.continuity = null;
        // Set for the length of the request only; the finally clears it after a failure too, or
        // the lifecycle would keep counting a registration as under way.
        lifecycle.signupPending = true;
        try {
          return await passwordAuth.register(email, password);
        } finally {
          lifecycle.signupPending = false;
        }
      }),
    resendConfirmation: (email: string) =>
      runAuthCommand(runtime, async (lifecycle) => {
        assertSignedOut(lifecycle);
        return passwordAuth.resendConfirmation(email);
      }),
    requestRecovery: (email: string) =>
      runAuthCommand(runtime, async (lifecycle) => {
        assertSignedOut(lifecycle);
        return passwordAuth.requestRecovery(email);
      }),

    // The record passes through three states: the kind with no account, then with the verified
    // account, then removed if the password is settled. A reload between two steps therefore finds
    // a record that still keeps the session from counting as a sign-in.
    verifyEmail: (email: string, code: string, type: CodeKind) =>
      runAuthCommand(runtime, async (lifecycle) => {
        assertSignedOut(lifecycle);
        lifecycle.continuity = null;
        // Before the code makes a session, or that session would count as a sign-in.
        await records.writeRecoveryRecord(type, null);
        // The write takes time, and a lifecycle stopped meanwhile must not use up the code.
        if (lifecycle.stopped) refuse();
        const verified = await passwordAuth
          .verify(email, code, type)
          .catch(async (error: unknown) => {
            // A refused code made no session, so its record goes. If a recovery account has
            // appeared during the request, the record belongs to that session and stays.
            const unused = !lifecycle.recoveryAccountId && !lifecycle.stopped;
            if (unused) await records.removeRecoveryRecord();
            throw error;
          });
        if (lifecycle.stopped) refuse();
        await records.writeRecoveryRecord(type, verified.accountId);
        // Whoever has reloaded the page since they registered is asked for a password.
        const isSettled =
          type === 'signup' && (await passwordAuth.settlePassword(email).catch(() => false));
        // A failure to settle counts as not settled: the record remains, and the person still has
        // to choose a password.
        if (isSettled) await records.removeRecoveryRecord();
        return true as const;
      }),
    updateRecoveredPassword: (password: string, accountId: string, generation: number) =>
      runAuthCommand(runtime, async (lifecycle) => {
        // Handed on to updatePassword as well, so that the account and generation can be checked
        // again during its own waits.
        const isCurrent = () =>
          !lifecycle.stopped &&
          lifecycle.recoveryAccountId === accountId &&
          lifecycle.generation === generation;
        if (!accountId || !isCurrent()) throw codeError('AUTH_RECOVERY_REQUIRED');
        // Read before the update, because the lifecycle can change while that is awaited.
        const isFirst = lifecycle.choosesFirstPassword;
        await passwordAuth
          .updatePassword(password, accountId, isCurrent)
          .catch((error: unknown) => {
            // It was theirs before the page was reloaded.
            if (!isFirst || errorCode(error) !== 'AUTH_PASSWORD_UNCHANGED') throw error;
          });
        // A first password completes a registration, so the session is kept and becomes a sign-in
        // once the record is gone. After a recovery the session is ended instead.
        if (isFirst) {
          await records.removeRecoveryRecord();
          return true as const;
        }
        if (!(await signOutAfterRecovery(runtime, lifecycle))) {
          throw codeError('AUTH_LOGOUT_UNCONFIRMED');
        }
        return true as const;
      }),

    forgetErasedAccount: (accountId: string) =>
      runWithoutOwner(runtime, async (lifecycle) => {
        if (lifecycle) Object.assign(lifecycle, { continuity: null, ended: null });
        const { data, error } = await client.auth.getSession();
        // Without a session the given account stands in for it and the check passes, so a repeated
        // call can finish after the session has already gone. Another account's session is refused
        // before anything is removed.
        const signedInId = data.session?.user.id ?? accountId;
        if (error || signedInId !== accountId) throw codeError('ACCOUNT_CHANGED');
        presentation.retire('erased', accountId);
        // A page closed in the middle of this finishes it, and asks nobody about an outside sign-in.
        runtime.leavingAccountId = accountId;
        await cleanUpOAuth(runtime);
        // Comes last: if the clean-up throws, the recovery record is still there.
        await records.removeRecoveryRecord();
      }),

    linkLegacyAccount: retired,
    rollbackLegacyAccountLink: retired,
    getLegacyAccountLink: readReceipt(({ accountService }) => accountService.getLegacyAccountLink),
    cancelLegacyAccountLink: readReceipt(
      ({ accountService }) => accountService.cancelLegacyAccountLink,
    ),
    ownershipReceipts: {
      getProfileOwnershipReceipt: readReceipt(
        ({ contextService }) => contextService.getProfileOwnershipReceipt,
      ),
      cancelProfileOwnership: readReceipt(
        ({ contextService }) => contextService.cancelProfileOwnership,
      ),
    },
  };
}
