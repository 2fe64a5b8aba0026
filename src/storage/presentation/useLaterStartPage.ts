import { useLayoutEffect, useState } from 'react';
import type { AuthState } from '#core/identity/auth.ts';
import { openStartPage, readStartPage, startPage } from './startPage.ts';
import type { SavedScreens } from './useColdPage.ts';

/**
 * Reads the saved copy, from which the live page borrows, where the session was not known ahead of the
 * application: in the phone's app, and after an hour's absence.
 */
export function useLaterStartPage(
  { presentationStore: store, projectId }: SavedScreens,
  accountId: string | null,
  { isAuthenticated: isAnswered, isLoadingAuth, authError }: AuthState,
): void {
  const [openedAhead] = useState(startPage);
  // Whoever signs in left nothing here. To learn that from the store, Home would wait behind all that
  // a sign-in writes there.
  const [isSignIn, setSignIn] = useState(false);
  if (!isSignIn && !isAnswered && !isLoadingAuth && !authError) setSignIn(true);
  // Ahead of `useColdPage`, which takes over what is read here.
  useLayoutEffect(() => {
    if (openedAhead || isSignIn || !accountId || !store || !projectId) return;
    if (!startPage()) {
      openStartPage(accountId, false);
      readStartPage(store, projectId);
    }
    // The live page is on its way: to draw the saved one as well would delay it.
    if (isAnswered) startPage()!.isAnswered = true;
  }, [openedAhead, isSignIn, accountId, store, projectId, isAnswered]);
}
