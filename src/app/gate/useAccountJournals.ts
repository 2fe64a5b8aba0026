/*
 * Clears or rebinds what is stored for one account as the session and the contexts change. Each
 * effect waits for the state it needs, because a session under check also lacks an account and
 * must not be mistaken for a sign-out. Two refs remember the previous sharer and the session
 * generation last seen settled, so that a change can be told from a first render.
 */
import { useEffect, useRef } from 'react';
import { onboardingDraftKey } from '#app/onboarding/draftKey.ts';
import { getLocalStore, removeVersionedDraft } from '#core/data/versionedDraft.ts';
import type { AuthState } from '#core/identity/auth.ts';
import type { UserContextValue } from '#core/identity/userContext.ts';
import { isSameContext } from '#core/routing/paths.ts';
import type { createSpotifyReturnJournal } from '#features/music/return/returnJournal.controller.ts';

interface JournalServices {
  companyLifecycleService?: { bindAccount(accountId: string | null): void } | null;
  postShareAttempts?: { clearAccount(accountId: string): void } | null;
  spotifyJournal?: Pick<ReturnType<typeof createSpotifyReturnJournal>, 'read' | 'clear'> | null;
}

/** Commands and returns that are noted down for one person must not be found by the next. */
export function useAccountJournals(
  { companyLifecycleService, postShareAttempts, spotifyJournal }: JournalServices,
  auth: AuthState,
  contexts: UserContextValue,
): void {
  const { isLoadingAuth, isAuthenticated, isResumingSession, authGeneration } = auth;
  const accountId = isAuthenticated ? (auth.user?.id ?? null) : null;

  useEffect(() => {
    if (!isLoadingAuth) companyLifecycleService?.bindAccount(accountId);
  }, [companyLifecycleService, isLoadingAuth, accountId]);

  // Whose share attempts may still be stored; null at first and after signing out.
  const sharer = useRef<string | null>(null);
  useEffect(() => {
    if (isLoadingAuth || isResumingSession) return;
    if (sharer.current && sharer.current !== accountId) {
      postShareAttempts?.clearAccount(sharer.current);
    }
    // Written after the comparison, or the previous account would be lost before its attempts are
    // cleared.
    sharer.current = accountId;
  }, [postShareAttempts, isLoadingAuth, isResumingSession, accountId]);

  const musicGeneration = useRef<number | null>(null);
  const hasLeft =
    auth.isRecoveringPassword || auth.isOAuthPending || (!isLoadingAuth && !isAuthenticated);
  const isSettled = !isLoadingAuth && !contexts.loading;
  const { isReady, context_type, context_id } = contexts.activeContext;
  // A usable profile ends the first steps, so their saved draft goes.
  useEffect(() => {
    if (!accountId || !isReady) return;
    removeVersionedDraft(getLocalStore(), onboardingDraftKey(accountId));
  }, [accountId, isReady]);

  useEffect(() => {
    if (!spotifyJournal) return;
    // null means that no generation has settled yet, so a first render is not a change. Moving
    // from 1 to 2 is, even for the same account.
    const isOther = ![null, authGeneration].includes(musicGeneration.current);
    if (isOther || hasLeft) spotifyJournal.clear();
    // Leaving has already cleared above; comparing the entry with the context has to wait, or a
    // return would be dropped while the contexts load.
    if (!isSettled) return;
    musicGeneration.current = authGeneration;
    const entry = spotifyJournal.read();
    const belongs =
      isReady &&
      entry?.account_id === accountId &&
      isSameContext(entry, { context_type, context_id });
    if (entry && !belongs) spotifyJournal.clear();
  }, [
    spotifyJournal,
    authGeneration,
    hasLeft,
    isSettled,
    accountId,
    isReady,
    context_type,
    context_id,
  ]);
}
