import { useLayoutEffect, useState } from 'react';
import { openStartPage, readStartPage, startPage } from './startPage.ts';
import type { SavedScreens } from './useColdPage.ts';

/**
 * Reads the saved copy, from which the live page borrows, where the session was not known ahead of the
 * application: in the phone's app, and after an hour's absence.
 */
export function useLaterStartPage(
  { presentationStore: store, projectId }: SavedScreens,
  accountId: string | null,
  isAnswered: boolean,
): void {
  const [openedAhead] = useState(startPage);
  // Ahead of `useColdPage`, which takes over what is read here.
  useLayoutEffect(() => {
    if (openedAhead || !accountId || !store || !projectId) return;
    if (!startPage()) {
      openStartPage(accountId, false);
      readStartPage(store, projectId);
    }
    // The live page is on its way: to draw the saved one as well would delay it.
    if (isAnswered) startPage()!.isAnswered = true;
  }, [openedAhead, accountId, store, projectId, isAnswered]);
}
