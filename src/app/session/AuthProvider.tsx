import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import { AuthContext, type AuthState, type SessionState } from '#core/identity/auth.ts';
import { objectKey } from '#core/data/keyedRuns.ts';
import { clearQueryCache } from '#core/data/queryClient.ts';
import type { SessionHandle, SessionRuntime } from './session.records.ts';

const beforeFirstCheck: SessionState = {
  phase: 'checking',
  user: null,
  error: null,
  generation: 0,
  presentationIdentity: null,
  sessionContinuity: null,
  recoveryAccountId: null,
  choosesFirstPassword: false,
  oauthPending: false,
};

/** Another runtime object is another session: everything below is built anew for it. */
export function AuthProviderSwitch({
  children,
  sessionRuntime = null,
}: {
  children: ReactNode;
  sessionRuntime?: SessionRuntime | null;
}) {
  const usable =
    sessionRuntime?.kind === 'supabase' &&
    typeof sessionRuntime.start === 'function' &&
    sessionRuntime.contextService;
  if (!usable) throw new Error('INVALID_AUTH_RUNTIME');
  return (
    <AuthProvider key={objectKey(sessionRuntime)} runtime={sessionRuntime}>
      {children}
    </AuthProvider>
  );
}

/** Starts the session when it mounts, stops it when it goes, and shows its state to every screen. */
function AuthProvider({ children, runtime }: { children: ReactNode; runtime: SessionRuntime }) {
  const [state, setState] = useState(beforeFirstCheck);
  const held = useRef<SessionHandle | null>(null);

  useEffect(() => {
    const handle = runtime.start({ publish: setState, clearCache: clearQueryCache });
    held.current = handle;
    return () => {
      handle.stop();
      if (held.current === handle) held.current = null;
    };
  }, [runtime]);

  const checkAppState = useCallback(() => held.current?.refresh(), []);
  const rereadAccount = useCallback(() => held.current?.rereadAccount(), []);
  const logout = useCallback(() => held.current?.logout(), []);
  const signInAgain = useCallback(() => held.current?.signInAgain(), []);

  const value: AuthState<SessionRuntime> = {
    user: state.user,
    isAuthenticated: state.phase === 'ready' || state.phase === 'resuming',
    isResumingSession: state.phase === 'resuming',
    isLoadingAuth: state.phase === 'checking',
    isOAuthPending: state.oauthPending || state.phase === 'oauth',
    isRecoveringPassword: state.phase === 'recovery',
    recoveryAccountId: state.recoveryAccountId,
    choosesFirstPassword: state.choosesFirstPassword,
    isLoadingPublicSettings: false,
    appPublicSettings: null,
    authError: state.error,
    presentationIdentity: state.presentationIdentity,
    backendKind: 'supabase',
    sessionRuntime: runtime,
    authGeneration: state.generation,
    sessionContinuity: state.sessionContinuity,
    contextService: runtime.contextService,
    checkAppState,
    rereadAccount,
    logout,
    signInAgain,
    navigateToLogin: runtime.navigateToLogin,
    setAuthenticatedUser() {
      throw new Error('CANONICAL_ACCOUNT_REQUIRED');
    },
  };
  return <AuthContext value={value}>{children}</AuthContext>;
}
