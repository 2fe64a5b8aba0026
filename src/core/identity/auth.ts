import { createContext, use } from 'react';

export type SessionPhase =
  'checking' | 'ready' | 'resuming' | 'oauth' | 'recovery' | 'anonymous' | 'error';

export interface AccountRecord {
  id: string;
  role?: string | null;
  email?: string | null;
  account_erasure_pending?: boolean;
  account_erasure_job_id?: string | null;
  /** The erasure is an administrator's reset: it is not the person's to drive, and the sign-in stays. */
  account_reset_pending?: boolean;
  [field: string]: unknown;
}

/** Whose saved screens may be painted before the account is confirmed. Compared by identity. */
export interface PresentationIdentity {
  readonly accountId: string;
  readonly expiresAt: number;
  readonly epoch: number;
}

/** Lets a long operation ask whether the session it began under is still the same. */
export interface SessionContinuity {
  isCurrent(generation: number): boolean;
  isInteractive(generation: number): boolean;
}

export interface AuthFailure {
  type: 'unknown' | 'auth_required';
  message: string;
}

export interface SessionState {
  phase: SessionPhase;
  user: AccountRecord | null;
  error: AuthFailure | null;
  generation: number;
  presentationIdentity: PresentationIdentity | null;
  sessionContinuity: SessionContinuity | null;
  recoveryAccountId: string | null;
  /** The password that a recovery asks for is the first one of a new account. */
  choosesFirstPassword: boolean;
  oauthPending: boolean;
}

/**
 * Why saved screens of an account must go. Only `logout` (a sign-out that is confirmed), `erased`
 * and `erasure_pending` also end its private drafts: `session_ended` can be a refused token or a
 * sign-out that fails, after which the same person comes back for them.
 */
export type RetirementReason =
  'session_ended' | 'logout' | 'erased' | 'erasure_pending' | 'identity_changed' | 'denied';

export interface PresentationRetirement {
  accountId: string;
  reason: RetirementReason;
}

/** What a screen may keep showing while the session behind it is checked again. */
export interface SessionViewBinding {
  accountId: string;
  authGeneration: number;
}

/** What screens see of the gate that holds requests back while the phone's app sleeps. */
export interface RequestGateView {
  isBlocked(): boolean;
  isHibernating(): boolean;
  /** Called with the blocked flag whenever requests are refused or let through again. */
  subscribe(listener: (blocked: boolean) => void): () => void;
}

/** An owner's screen that asks to stay as it is while the session is checked again. */
export interface OwnerViewRegistration extends SessionViewBinding {
  contextType: string | null;
  contextId: string | null;
  role?: string | null;
  allowRouteParking?: boolean;
  canRetain(): boolean;
  revalidate(): unknown;
}

type OwnerRefreshReason =
  'foreground' | 'reconnected' | 'online' | 'transport_error' | 'transport_close';

/** The part of the session runtime that features call; the whole record is the session's own. */
export interface SessionViewRuntime {
  kind: 'supabase';
  /** Null in a browser: only the phone's app holds requests back. */
  requestGate: RequestGateView | null;
  canPresentCachedAccount(identity: PresentationIdentity | null): boolean;
  canKeepSessionView(binding?: SessionViewBinding): boolean;
  /** Registers the one retained owner view; the returned function gives it up. */
  retainOwnerView(registration: OwnerViewRegistration): () => void;
  canRetainOwnerRefresh(view: {
    accountId: string;
    contextId: string;
    forRouteParking?: boolean;
  }): boolean;
  /** True when the owner's data need no new read because the app merely came to the front. */
  deferOwnerForegroundRefresh(view: {
    accountId: string;
    contextId: string;
    reason?: OwnerRefreshReason;
  }): boolean;
  subscribePresentationRetirement(listener: (event: PresentationRetirement) => void): () => void;
}

export interface ContextService {
  bootstrap(request: Record<string, unknown>): Promise<unknown>;
  createInitialProfile(request: Record<string, unknown>): Promise<unknown>;
}

/** `R` is the whole session runtime where the application reads it; features see the view part. */
export interface AuthState<R extends SessionViewRuntime = SessionViewRuntime> {
  user: AccountRecord | null;
  isAuthenticated: boolean;
  isResumingSession: boolean;
  isLoadingAuth: boolean;
  isOAuthPending: boolean;
  isRecoveringPassword: boolean;
  recoveryAccountId: string | null;
  choosesFirstPassword: boolean;
  isLoadingPublicSettings: false;
  appPublicSettings: null;
  authError: AuthFailure | null;
  presentationIdentity: PresentationIdentity | null;
  backendKind: 'supabase';
  sessionRuntime: R;
  authGeneration: number;
  sessionContinuity: SessionContinuity | null;
  contextService: ContextService;
  /** Checks the session from the start: every screen is built anew. */
  checkAppState(): Promise<AccountRecord | null> | undefined;
  /** After a change to the account's own data; null when the session is not ready. */
  rereadAccount(): Promise<AccountRecord | null> | undefined;
  /** False when the sign-out could not be confirmed. */
  logout(): Promise<boolean | undefined> | undefined;
  /** For what only a fresh sign-in allows. It leads back to the page that asked. */
  signInAgain(): Promise<boolean | undefined> | undefined;
  navigateToLogin(): void;
  setAuthenticatedUser(): never;
}

export const AuthContext = createContext<AuthState | null>(null);

export function useAuth<R extends SessionViewRuntime = SessionViewRuntime>(): AuthState<R> {
  const state = use(AuthContext);
  if (!state) throw new Error('useAuth must be used within an AuthProvider');
  return state as AuthState<R>;
}
