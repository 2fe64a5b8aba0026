import type { SessionClient } from '#backend/client.records.ts';
import type { createAccountFacade, createContextIdentityFacade } from '#backend/facades/session.ts';
import type { RequestGate, WakeTicket } from '#backend/requestGate.ts';
import type {
  AccountRecord,
  AuthFailure,
  OwnerViewRegistration,
  SessionContinuity,
  SessionPhase,
} from '#core/identity/auth.ts';
import type { NativeApp } from '#core/native/appPlugin.ts';
import type { AccountAdapter } from './accountAdapter.ts';
import type { ContextIdentityAdapter } from './contextAdapter.ts';
import type { FlowRecords } from './flowRecords.ts';
import type { OAuthFlow } from './oauthFlow.ts';
import type { Presentation } from './presentation.ts';

/**
 * A sign-in form stands there, and no session is on its way back to the screen. Nothing may take the
 * form from somebody who fetches a code from their mail.
 */
export const formPhases = new Set<SessionPhase>(['anonymous', 'recovery', 'oauth', 'error']);

/** What the session knows for as long as the page lives, whoever shows it. */
export interface RuntimeState {
  readonly client: SessionClient;
  readonly oauthFlow: OAuthFlow | null;
  readonly requestGate: RequestGate | null;
  readonly nativeApp: NativeApp | null;
  readonly records: FlowRecords;
  readonly presentation: Presentation;
  lifecycle: Lifecycle | null;
  /** Settles when the command or sign-out that runs now is over; session checks wait for it. */
  turn: Promise<void>;
  commandRunning: boolean;
  signOut: Promise<boolean> | null;
  /** An unconfirmed sign-out may have left a session behind: only its repetition is allowed. */
  cleanUpRequired: boolean;
  /** Who asked to sign out and has no confirmation yet. */
  leavingAccountId: string | null;
  /** The address with which a provider sent this page back, until somebody takes it. */
  webCallback: string | null;
  retainedView: OwnerViewRegistration | null;
  /** The next lifecycle may touch the token refresh only after the last one let go of it. */
  appStateStopped: Promise<unknown>;
}

/** One mounted auth provider, from its start to its stop. */
export interface Lifecycle {
  /** Moves whenever what is on screen may no longer hold; the signed-in shell is keyed by it. */
  generation: number;
  phase: SessionPhase;
  stopped: boolean;
  /** The account read last; shown while the phase is `ready`. */
  account: AccountRecord | null;
  /** The sign-in that was last found ready. */
  sessionId: string | null;
  /** Whose session was found last, before its account was read. */
  sessionAccountId: string | null;
  recoveryAccountId: string | null;
  /** The password to be chosen is the first one of a new account, whose owner stays signed in. */
  choosesFirstPassword: boolean;
  signupPending: boolean;
  oauthPending: boolean;
  oauthError: AuthFailure | null;
  /**
   * Why a session ended that nobody here signed out of. Until somebody comes in, its form stays, also
   * in a browser that shows others a page without one.
   */
  ended: AuthFailure | null;
  continuity: { accountId: string; sessionId: string; receipt: SessionContinuity } | null;
  /** The phone's app in front; always true in a browser. */
  active: boolean;
  appEpoch: number;
  hibernation: Hibernation | null;
  readonly accountService: ReturnType<typeof createAccountFacade<AccountAdapter>>;
  readonly contextService: ReturnType<typeof createContextIdentityFacade<ContextIdentityAdapter>>;

  publish(phase: SessionPhase, error?: AuthFailure | null): void;
  /** Retires everything that the session vouched for. */
  invalidate(): void;
  clearCache(): void;
  /** Invalidates and checks again as soon as the running code has ended. */
  schedule(): void;
  check(): Promise<AccountRecord | null>;
  /** Checks again without retiring anything, unless the app sleeps. */
  resume(): void;
}

/** A ready session that waits for the phone's app to come back to the front. */
export interface Hibernation {
  readonly accountId: string | null;
  readonly sessionId: string | null;
  readonly gateTicket: WakeTicket | null;
}

/** Runs after the command or sign-out before it; nothing else of that kind runs meanwhile. */
export function takeTurn<T>(runtime: RuntimeState, run: () => Promise<T>): Promise<T> {
  const result = runtime.turn.then(run);
  runtime.turn = result.then(
    () => undefined,
    () => undefined,
  );
  return result;
}

/** Waits until no command and no sign-out runs, also when another began during the wait. */
export async function untilIdle(runtime: RuntimeState): Promise<void> {
  for (let turn = null; turn !== runtime.turn; ) {
    turn = runtime.turn;
    await turn;
  }
}

export function isBusy(runtime: RuntimeState): boolean {
  return runtime.commandRunning || runtime.signOut !== null || runtime.cleanUpRequired;
}

/** Whose screens may be on the device's display now, confirmed or not yet. */
export function shownAccountId({ presentation, lifecycle }: RuntimeState): string | null {
  return presentation.current()?.accountId ?? lifecycle?.account?.id ?? null;
}

export const failed = (message: string): AuthFailure => ({ type: 'unknown', message });
export const sessionUnavailable = 'Sessione non disponibile. Accedi nuovamente o riprova.';
export const sessionRefused: AuthFailure = { type: 'auth_required', message: sessionUnavailable };
/** Asked of somebody who wants what only a fresh sign-in allows. */
export const freshSignInAsked: AuthFailure = {
  type: 'auth_required',
  message: 'Accedi di nuovo per riprendere da dove eri.',
};
/** The password may have been chosen in vain: what proved whose it is no longer counts. */
export const recoveryRefused: AuthFailure = {
  type: 'auth_required',
  message: 'La nuova password non è stata salvata. Richiedi un nuovo codice e riprova.',
};
