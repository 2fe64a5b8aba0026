import { buildEnvironment } from '#core/buildEnvironment.ts';
import { isNativePlatform } from '#core/native/platform.ts';
import { presentationDatabase, type PresentationStore } from '#storage/cache/cache.records.ts';
import { loadPresentationCache } from '#storage/cache/presentationCache.ts';
import { primaryRouteRequest } from '#storage/presentation/cachedRoute.ts';
import type { ColdPage } from '#storage/presentation/coldPage.ts';
import { loadView } from '#storage/presentation/views/loadView.ts';
import { startFirstReads } from './firstReads.ts';
import { readStoredSession } from './storedSession.ts';

/** A device whose store takes longer is better off with the live page. */
const storePatienceMs = 2000;
/** Behind a slower network the time is better spent on starting the application. */
const networkPatienceMs = 400;

/**
 * Shows what the device remembers of this page, with no more code than that takes; where it has no
 * Home, the posts as the backend sends them. Settles when the page is painted or will not come, and
 * gives the store that it opened for the application to use.
 */
export async function paintSavedPage(): Promise<PresentationStore | undefined> {
  const { SUPABASE_PROJECT_REF: projectId = '' } = buildEnvironment;
  const { pathname: path, search } = location;
  const request = primaryRouteRequest(path);
  // The phone's app keeps its session where it can be read only after a while.
  const session = request && !isNativePlatform() ? readStoredSession(projectId) : null;
  if (!session) return undefined;
  const { accountId } = session;
  let isLate = false;
  /** Later it would cover the running application, or show who signed out in another tab. */
  const isWanted = () => !isLate && readStoredSession(projectId)?.accountId === accountId;

  async function openPage() {
    const [store, { createColdPage }] = await Promise.all([
      loadPresentationCache({ projectId }),
      import('#storage/presentation/coldPage.ts'),
    ]);
    const page = createColdPage(store, projectId, { accountId, path, search, context: null });
    await page.start();
    return { store, page };
  }

  async function askForHome(): Promise<ColdPage | null> {
    if (request!.domain !== 'home') return null;
    try {
      const reads = startFirstReads(session!);
      const { readSentHome } = await import('./sentHome.ts');
      return await readSentHome(reads);
    } catch {
      return null;
    }
  }

  async function paint(): Promise<PresentationStore | undefined> {
    const databases = await indexedDB.databases();
    const isKnown = databases.some(({ name }) => name === presentationDatabase);
    const asked = isKnown ? null : askForHome();
    if (isKnown) loadView(request!.domain).catch(() => {});
    const [{ paintEarlyPage }, saved] = await Promise.all([
      import('#storage/presentation/paintEarlyPage.tsx'),
      isKnown ? openPage() : null,
    ]);
    const hasPage = saved?.page.read() != null;
    if (saved && hasPage && isWanted()) await paintEarlyPage(accountId, saved.page);
    else saved?.page.dispose();

    // Also behind a saved page: the live one will need the same replies.
    const home = asked ?? askForHome();
    const sent = hasPage ? null : await within(networkPatienceMs, home);
    // Drawn in a task of its own: to read the posts took long enough.
    if (sent) await new Promise((next) => setTimeout(next));
    if (sent && isWanted()) await paintEarlyPage(accountId, sent);
    return saved?.store;
  }

  const store = await within(
    storePatienceMs,
    paint().catch(() => undefined),
  );
  isLate = true;
  return store;
}

/** Undefined when it takes longer. */
const within = <T>(ms: number, work: Promise<T>): Promise<T | undefined> =>
  Promise.race([work, new Promise<undefined>((end) => setTimeout(end, ms))]);
