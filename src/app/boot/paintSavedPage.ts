import { buildEnvironment } from '#core/release/buildEnvironment.ts';
import { isNativePlatform } from '#core/native/platform.ts';
import { afterPaint } from '#core/page/motion.ts';
import type { PresentationStore } from '#storage/cache/cache.records.ts';
import { loadPresentationCache } from '#storage/cache/presentationCache.ts';
import { primaryRouteRequest } from '#storage/presentation/cachedRoute.ts';
import { type ColdPage, createColdPage } from '#storage/presentation/coldPage.ts';
import { loadCachedView } from './cachedViews.ts';
import { startFirstReads } from './firstReads.ts';
import { readStoredSession } from './storedSession.ts';
import { startTakeoverReads } from './takeoverReads.ts';

/** A device whose store takes longer is better off with the live page. */
const storePatienceMs = 2000;

/**
 * Shows what the device remembers of this page, with no more code than that takes. Settles when the
 * page is painted or will not come, and gives the store that it opened for the application to use.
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

  async function show(page: ColdPage): Promise<void> {
    const [{ paintEarlyPage }] = await Promise.all([
      import('#storage/presentation/paintEarlyPage.tsx'),
      page.start(),
    ]);
    const saved = page.read();
    if (!saved || !isWanted()) return page.dispose();
    if (request!.domain === 'home') startTakeoverReads(session!, saved);
    paintEarlyPage(accountId, page);
    await afterPaint();
  }

  async function paint(): Promise<PresentationStore> {
    startFirstReads(session!, request!.domain === 'home');
    const store = await loadPresentationCache({ projectId });
    const target = { accountId, path, search, context: null };
    const page = createColdPage(store, projectId, target, loadCachedView);
    await show(page).catch(page.dispose);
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
