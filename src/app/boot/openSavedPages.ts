import { buildEnvironment } from '#core/release/buildEnvironment.ts';
import { isNativePlatform } from '#core/native/platform.ts';
import type { PresentationStore } from '#storage/cache/cache.records.ts';
import { loadPresentationCache } from '#storage/cache/presentationCache.ts';
import { openStartPage, readStartPage } from '#storage/presentation/startPage.ts';
import { startFirstReads } from './firstReads.ts';
import type { StartAddress } from './startAddress.ts';
import { readStoredSession, type StoredSession } from './storedSession.ts';

const { SUPABASE_PROJECT_REF: projectId = '' } = buildEnvironment;

/** The phone's app can read its session only after a while: `useLaterStartPage` opens the copy then. */
export const findSession = () => (isNativePlatform() ? null : readStoredSession(projectId));

/**
 * Begins what the application will wait for, while its code is still loading: the first requests, the
 * device's store, and in it the saved page of this address. Null where there is none.
 */
export function openSavedPages(
  session: StoredSession,
  { firstRead, isSaved }: StartAddress,
): Promise<PresentationStore> | null {
  const answered = startFirstReads(session, firstRead).then(
    () => true,
    () => false,
  );
  if (!isSaved) return null;

  const page = openStartPage(session.accountId, firstRead === 'home');
  void answered.then((isAnswered) => (page.isAnswered = isAnswered));
  return loadPresentationCache({ projectId }).then((store) => {
    readStartPage(store, projectId);
    return store;
  });
}
