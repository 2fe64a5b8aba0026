import { buildEnvironment } from '#core/release/buildEnvironment.ts';
import { isNativePlatform } from '#core/native/platform.ts';
import type { PresentationStore } from '#storage/cache/cache.records.ts';
import { loadPresentationCache } from '#storage/cache/presentationCache.ts';
import { primaryRouteRequest } from '#storage/presentation/cachedRoute.ts';
import { openStartPage, readStartPage } from '#storage/presentation/startPage.ts';
import { startFirstReads } from './firstReads.ts';
import { readStoredSession } from './storedSession.ts';

/**
 * Begins what the application will wait for, while its code is still loading: the first requests, the
 * device's store, and in it the saved page of this address. Null where nobody is signed in.
 */
export function openSavedPages(): Promise<PresentationStore> | null {
  const { SUPABASE_PROJECT_REF: projectId = '' } = buildEnvironment;
  const request = primaryRouteRequest(location.pathname);
  // The phone's app can read its session only after a while: `useLaterStartPage` opens the copy then.
  const session = request && !isNativePlatform() ? readStoredSession(projectId) : null;
  if (!request || !session) return null;

  const page = openStartPage(session.accountId, request.domain === 'home');
  startFirstReads(session, page.isHome).then(
    () => (page.isAnswered = true),
    () => {},
  );
  return loadPresentationCache({ projectId }).then((store) => {
    readStartPage(store, projectId);
    return store;
  });
}
