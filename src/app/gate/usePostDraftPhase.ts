/*
 * Folds the auth state, the active context and the page's visibility into one phase, which goes to
 * each draft store present together with the account it holds for. Two effects share the list of
 * stores: one clears them on the window event of a context change, the other observes after
 * renders in which its inputs changed.
 */
import { useEffect, useLayoutEffect, useMemo } from 'react';
import type { AuthState } from '#core/identity/auth.ts';
import type { UserContextValue } from '#core/identity/userContext.ts';
import { onWindowEvent } from '#core/page/windowEvents.ts';
import type { PostDraftStore } from '#features/composer/drafts/draftPhase.records.ts';

interface DraftServices {
  postDraftSession?: PostDraftStore | null;
  postEditorDrafts?: PostDraftStore | null;
  postWorkflow?: unknown;
}

/** Tells the drafts of posts whose they are, and closes them when the person changes context. */
export function usePostDraftPhase(
  { postDraftSession, postEditorDrafts, postWorkflow }: DraftServices,
  auth: AuthState,
  { activeContext, loading, error }: UserContextValue,
  foreground: boolean,
): void {
  const stores = useMemo(
    () => [postDraftSession, postEditorDrafts].filter((store) => store != null),
    [postDraftSession, postEditorDrafts],
  );
  useEffect(
    () =>
      onWindowEvent('vesk:context-changed', () => {
        for (const store of stores) store.clear();
      }),
    [stores],
  );

  const { sessionContinuity: continuity, authGeneration: generation, sessionRuntime } = auth;
  const accountId = auth.user?.id ?? null;
  const isSettled = !auth.isLoadingAuth && !auth.isResumingSession;
  const isSignedIn =
    auth.isAuthenticated && !auth.isRecoveringPassword && !auth.isOAuthPending && accountId;
  const isOpen = isSignedIn && continuity !== null && !error;
  useLayoutEffect(() => {
    // Until the session is settled the stores keep what they were last told.
    if (!isSettled) return;
    const isSeen =
      foreground ||
      (accountId !== null &&
        sessionRuntime.canKeepSessionView({ accountId, authGeneration: generation }));
    const settledPhase = activeContext.isReady ? 'ready' : 'retired';
    // The order decides: an error or no sign-in retires even while contexts load. Signed in but
    // still loading gives 'checking', and only then does activeContext.isReady choose between
    // 'ready' and 'retired'.
    const phase = !isOpen ? 'retired' : loading || !isSeen ? 'checking' : settledPhase;
    const scope = phase === 'ready' ? activeContext : undefined;
    for (const store of stores) {
      store.observe({ phase, accountId, generation, continuity, scope, workflow: postWorkflow });
    }
  }, [
    isSettled,
    isOpen,
    loading,
    foreground,
    activeContext,
    accountId,
    generation,
    continuity,
    sessionRuntime,
    stores,
    postWorkflow,
  ]);
}
