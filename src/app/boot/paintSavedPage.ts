import { buildEnvironment } from '#core/release/buildEnvironment.ts';
import { isNativePlatform } from '#core/native/platform.ts';
import { presentationDatabase, type PresentationStore } from '#storage/cache/cache.records.ts';
import { loadPresentationCache } from '#storage/cache/presentationCache.ts';
import { primaryRouteRequest } from '#storage/presentation/cachedRoute.ts';
import { type ColdPage, createColdPage } from '#storage/presentation/coldPage.ts';
import { loadDraw, paintEarlyPage } from '#storage/presentation/paintEarlyPage.ts';
import { fetchApplication } from './fetchApplication.ts';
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
  if (!request || !session) return undefined;
  const { accountId } = session;
  let isLate = false;
  /** Later it would cover the running application, or show who signed out in another tab. */
  const isWanted = () => !isLate && readStoredSession(projectId)?.accountId === accountId;

  async function openPage() {
    const store = await loadPresentationCache({ projectId });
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

  async function show(page: ColdPage | null | undefined): Promise<boolean> {
    const draw = page?.read() && (await loadDraw(request!.domain));
    if (!draw || !isWanted()) {
      page?.dispose();
      return false;
    }
    await paintEarlyPage(accountId, page!, draw);
    return true;
  }

  async function paint(): Promise<PresentationStore> {
    // Asked first: opening the store makes it, which takes a while that a first visit need not wait.
    const databases = indexedDB.databases();
    const opened = openPage();
    const isKnown = (await databases).some(({ name }) => name === presentationDatabase);
    const isShown = isKnown && (await show((await opened).page));
    // Also behind a saved page: the live one will need the same replies.
    const sent = askForHome();
    if (!isShown) {
      fetchApplication();
      await show(await within(networkPatienceMs, sent));
    }
    const { store, page } = await opened;
    if (!isKnown) page.dispose();
    return store;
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
