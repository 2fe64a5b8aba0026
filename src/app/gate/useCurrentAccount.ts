import { useCallback, useInsertionEffect, useRef } from 'react';
import type { AuthState } from '#core/identity/auth.ts';

/**
 * A test that holds as long as the account of this render stays signed in, and fails for good once
 * the gate is gone. Written before any layout effect, so that new screens may ask it at once.
 */
export function useCurrentAccount(auth: AuthState): () => boolean {
  const latest = useRef<AuthState | null>(null);
  useInsertionEffect(() => {
    latest.current = auth;
    return () => {
      latest.current = null;
    };
  }, [auth]);
  const accountId = auth.user?.id;
  const generation = auth.authGeneration;
  return useCallback(() => {
    const now = latest.current;
    return (
      now?.isAuthenticated === true &&
      now.user?.id === accountId &&
      now.authGeneration === generation &&
      !now.isRecoveringPassword &&
      !now.isOAuthPending
    );
  }, [accountId, generation]);
}
