import { useLayoutEffect } from 'react';
import type { AuthState } from '#core/identity/auth.ts';
import { isBackendOutage } from '#core/data/errors.ts';
import type { UserContextValue } from '#core/identity/userContext.ts';
import type { PresentationStore } from '#storage/cache/cache.records.ts';
import { blockPresentationClaim } from '#storage/presentation/claims.ts';

/** Whether saved copies of the account's screens must neither be shown nor kept. */
export function shouldBlockPresentation(
  auth: Pick<
    AuthState,
    'isRecoveringPassword' | 'isOAuthPending' | 'isLoadingAuth' | 'isAuthenticated' | 'user'
  >,
  contexts: Pick<UserContextValue, 'loading' | 'error' | 'activeContext'>,
  isRestricted: boolean,
): boolean {
  const isErased = auth.user?.account_erasure_pending === true;
  if (auth.isRecoveringPassword || auth.isOAuthPending || isErased) return true;
  if (auth.isLoadingAuth || !auth.isAuthenticated) return false;
  if (isRestricted) return true;
  if (contexts.loading) return false;
  // While the backend is away, the saved copies are all that the person has.
  return contexts.error ? !isBackendOutage(contexts.error) : !contexts.activeContext.isReady;
}

/** Runs before the screen is painted, so that no frame shows what must not be seen. */
export function usePresentationBlock(
  services: { presentationStore?: PresentationStore | null; projectId?: string },
  auth: AuthState,
  isBlocked: boolean,
): void {
  const accountId = auth.user?.id ?? auth.presentationIdentity?.accountId ?? null;
  useLayoutEffect(() => {
    if (!isBlocked) return;
    blockPresentationClaim(services, accountId);
    const { presentationStore, projectId } = services;
    if (!accountId || !presentationStore || !projectId) return;
    // A failed purge leaves the copies locked away; the claim above already hides them.
    presentationStore.purgeAccount({ provider: 'supabase', projectId, accountId }).catch(() => {});
  }, [isBlocked, services, accountId]);
}
