import { readContexts } from '#app/contexts/contexts.records.ts';
import { isDeveloperRole } from '#app/gate/gateScreen.ts';
import type { AccountRecord } from '#core/identity/auth.ts';
import { isRecord } from '#core/data/guards.ts';
import { dayMs } from '#core/data/time.ts';
import { feedPage } from '#features/posts/adapter/post.records.ts';
import { firstScreen } from '#features/posts/feed/postHeight.records.ts';
import { actingName, welcome } from '#features/posts/home/home.records.ts';
import { cachedRouteRequest } from '#storage/presentation/cachedRoute.ts';
import type { ColdPage } from '#storage/presentation/coldPage.ts';
import { isSameContext, type SavedPage } from '#storage/presentation/presentation.records.ts';
import SavedHome from '#storage/presentation/views/SavedHome.tsx';
import { buildHomeFrame } from '#storage/snapshots/homeFrame.ts';
import { buildHomeSnapshot } from '#storage/snapshots/homeSnapshot.ts';
import type { FirstReads } from './firstReads.ts';

/**
 * Home as the backend sends it, to be drawn like a saved one where the device remembers none. Null
 * for whoever the application would not let in, which it decides itself once it has started.
 */
export async function readSentHome(reads: FirstReads): Promise<ColdPage | null> {
  const { accountId } = reads;
  const [account, reply] = await Promise.all([reads.account, reads.contexts]);
  if (!isRecord(account) || account.id !== accountId || account.account_erasure_pending)
    return null;
  if (!isDeveloperRole(account as AccountRecord)) return null;
  const contexts = readContexts(reply, accountId);
  const { activeContext } = contexts;
  const { context_type: contextType, context_id: contextId, isReady } = activeContext;
  if (!isReady || !contextType || !contextId) return null;
  const posts = await reads.readFeed(activeContext);
  if (!feedPage(posts)) return null;

  const name = actingName(contexts);
  const frame = buildHomeFrame({
    queryClient: { getQueryState: () => undefined },
    ephemeralEnabled: false,
    accountId,
    scope: activeContext,
    composer: { name },
    modeLabel: welcome(contexts).modeLabel,
  });
  const shown = firstScreen(posts.items, window);
  const home = frame && buildHomeSnapshot(shown, activeContext, { frame });
  // Up to the first post that a saved page leaves out: the live one has it in its place.
  const items = home?.items.filter(({ id }, index) => id === shown[index]!.id) ?? [];
  if (!home || !items.length) return null;

  const context = { contextType, contextId };
  const page: SavedPage = {
    page: { ...home, items },
    images: new Map(),
    expiresAt: Date.now() + dayMs,
    ownImagesReady: false,
    dispose: () => {},
    scope: { provider: 'supabase', projectId: '', accountId, formatVersion: 1, ...context },
    request: cachedRouteRequest('/Home', '', context)!,
    View: SavedHome,
  };
  let isOpen = true;
  return {
    displayName: name,
    start: async () => {},
    subscribe: () => () => {},
    read: () => (isOpen ? page : null),
    serves: (other) =>
      isOpen &&
      other.accountId === accountId &&
      cachedRouteRequest(other.path, other.search, context)?.domain === 'home' &&
      (!other.context || isSameContext(context, other.context)),
    dispose() {
      isOpen = false;
    },
  };
}
