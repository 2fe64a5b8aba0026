/*
 * Builds a complete signed-in `AuthState` for tests and, as a change to pass to it, the signed-out
 * variant. The change is spread last and only one level deep, so a test that replaces
 * `sessionRuntime` has to give the whole record.
 */
import type { AuthState, ContextService } from './auth.ts';

/** A signed-in person, as the session hands it to the application; replace what a test is about. */
export function authState(change: Partial<AuthState> = {}): AuthState {
  // Rejects instead of answering, so that a test which reaches these calls without its own stub
  // fails with an error.
  const contextService: ContextService = {
    bootstrap: () => Promise.reject(new Error('not expected')),
    createInitialProfile: () => Promise.reject(new Error('not expected')),
  };
  return {
    user: { id: 'giulia', role: 'user' },
    isAuthenticated: true,
    isResumingSession: false,
    isLoadingAuth: false,
    isOAuthPending: false,
    isRecoveringPassword: false,
    recoveryAccountId: null,
    choosesFirstPassword: false,
    isLoadingPublicSettings: false,
    appPublicSettings: null,
    authError: null,
    presentationIdentity: null,
    backendKind: 'supabase',
    sessionRuntime: {
      kind: 'supabase',
      requestGate: null,
      canPresentCachedAccount: () => false,
      canKeepSessionView: () => false,
      // Returns a release function that does nothing, because callers may call what they get back
      // when they clean up.
      retainOwnerView: () => () => {},
      canRetainOwnerRefresh: () => false,
      deferOwnerForegroundRefresh: () => false,
      subscribePresentationRetirement: () => () => {},
    },
    authGeneration: 1,
    sessionContinuity: { isCurrent: () => true, isInteractive: () => true },
    contextService,
    checkAppState: () => undefined,
    rereadAccount: () => undefined,
    logout: () => undefined,
    signInAgain: () => undefined,
    navigateToLogin: () => {},
    setAuthenticatedUser: () => {
      throw new Error('not expected');
    },
    ...change,
  };
}

export const signedOut: Partial<AuthState> = {
  user: null,
  isAuthenticated: false,
  sessionContinuity: null,
};
