import { buildEnvironment } from '#core/buildEnvironment.ts';
import { isNativePlatform } from '#core/native/platform.ts';
import type { PresentationStore } from '#storage/cache/cache.records.ts';
import { loadPresentationCache } from '#storage/cache/presentationCache.ts';
import { primaryRouteRequest } from '#storage/presentation/cachedRoute.ts';
import { loadView } from '#storage/presentation/views/loadView.ts';
import { readStoredAccount } from './storedAccount.ts';

/** A device whose store takes longer is better off with the live page. */
const patienceMs = 2000;

/**
 * Shows what the device remembers of this page, with no more code than that takes. Settles when it
 * is painted or will not come, and gives the store that it opened for the application to use.
 */
export async function paintSavedPage(): Promise<PresentationStore | undefined> {
  const { SUPABASE_PROJECT_REF: projectId = '' } = buildEnvironment;
  const { pathname: path, search } = location;
  const request = primaryRouteRequest(path);
  // The phone's app keeps its session where it can be read only after a while.
  const accountId = request && !isNativePlatform() ? readStoredAccount(projectId) : null;
  if (!accountId) return undefined;
  try {
    const painter = import('#storage/presentation/paintEarlyPage.tsx');
    loadView(request!.domain).catch(() => {});
    const [store, { createColdPage }] = await Promise.all([
      loadPresentationCache({ projectId }),
      import('#storage/presentation/coldPage.ts'),
    ]);
    const page = createColdPage(store, projectId, { accountId, path, search, context: null });
    void page.start();
    const giveUp = setTimeout(page.dispose, patienceMs);
    await Promise.race([
      painter.then(({ paintEarlyPage }) => paintEarlyPage(accountId, page)),
      new Promise((resolve) => setTimeout(resolve, patienceMs)),
    ]);
    clearTimeout(giveUp);
    return store;
  } catch {
    return undefined;
  }
}
