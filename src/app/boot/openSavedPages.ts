import { buildEnvironment } from '#core/release/buildEnvironment.ts';
import { isNativePlatform } from '#core/native/platform.ts';
import { isOwnerProfileQuery } from '#core/routing/paths.ts';
import type { PresentationStore } from '#storage/cache/cache.records.ts';
import { loadPresentationCache } from '#storage/cache/presentationCache.ts';
import { primaryRouteRequest } from '#storage/presentation/cachedRoute.ts';
import { openStartPage, readStartPage } from '#storage/presentation/startPage.ts';
import { type FirstPage, startFirstReads } from './firstReads.ts';
import { readStoredSession } from './storedSession.ts';

const { SUPABASE_PROJECT_REF: projectId = '' } = buildEnvironment;

/** The phone's app can read its session only after a while: `useLaterStartPage` opens the copy then. */
export const findSession = () => (isNativePlatform() ? null : readStoredSession(projectId));

function otherFirstPage({ pathname, search }: Location): FirstPage | null {
  if (pathname === '/Notifiche') return 'notices';
  return pathname === '/ProfiloLavoratore' && isOwnerProfileQuery(search) ? 'ownProfile' : null;
}

/**
 * Begins what the application will wait for, while its code is still loading: the first requests, the
 * device's store, and in it the saved page of this address. Null where there is none, or nobody is
 * signed in.
 */
export function openSavedPages(session = findSession()): Promise<PresentationStore> | null {
  if (!session) return null;
  const request = primaryRouteRequest(location.pathname);
  const isHome = request?.domain === 'home';
  const answered = startFirstReads(session, isHome ? 'home' : otherFirstPage(location)).then(
    () => true,
    () => false,
  );
  if (!request) return null;

  const page = openStartPage(session.accountId, isHome);
  void answered.then((isAnswered) => (page.isAnswered = isAnswered));
  return loadPresentationCache({ projectId }).then((store) => {
    readStartPage(store, projectId);
    return store;
  });
}
