import { buildEnvironment } from '#core/buildEnvironment.ts';
import { isNativePlatform } from '#core/native/platform.ts';
import { presentationDatabase, type PresentationStore } from '#storage/cache/cache.records.ts';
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
  let isLate = false;

  async function openPage() {
    const [store, { createColdPage }] = await Promise.all([
      loadPresentationCache({ projectId }),
      import('#storage/presentation/coldPage.ts'),
    ]);
    const page = createColdPage(store, projectId, {
      accountId: accountId!,
      path,
      search,
      context: null,
    });
    await page.start();
    return { store, page };
  }
  async function paint(): Promise<PresentationStore | undefined> {
    const databases = await indexedDB.databases();
    if (!databases.some(({ name }) => name === presentationDatabase)) return undefined;
    loadView(request!.domain).catch(() => {});
    const [{ paintEarlyPage }, { store, page }] = await Promise.all([
      import('#storage/presentation/paintEarlyPage.tsx'),
      openPage(),
    ]);
    // It would cover the running application, or show somebody who signed out in another tab.
    if (isLate || readStoredAccount(projectId) !== accountId) page.dispose();
    else await paintEarlyPage(accountId!, page);
    return store;
  }
  async function giveUp(): Promise<undefined> {
    await new Promise((resolve) => setTimeout(resolve, patienceMs));
    isLate = true;
  }
  return Promise.race([paint(), giveUp()]).catch(() => undefined);
}
