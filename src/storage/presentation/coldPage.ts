import { createListeners } from '#core/data/listeners.ts';
import { profileOfTab } from '#core/identity/shownProfile.ts';
import type { PresentationLease } from '#core/identity/screenRuntime.ts';
import type { PresentationScope, PresentationStore, StartupIndex } from '../cache/cache.records.ts';
import { cachedRouteRequest, primaryRouteRequest } from './cachedRoute.ts';
import {
  isSameContext,
  type PageContext,
  pageKey,
  type PreparedPage,
  type SavedPage,
} from './presentation.records.ts';
import { preparePage, type PrepareOptions } from './preparePage.ts';

/** Whose screen is wanted, and which. */
export interface ColdPageTarget {
  accountId: string;
  path: string;
  search: string;
  /** Null before anybody acts: then it is whom this tab showed, else whoever the account was last. */
  context: PageContext | null;
}

export interface ColdPage extends Pick<PreparedPage, 'read' | 'dispose'> {
  /** Settles, never rejects, when the page is there or will not come. */
  start(): Promise<void>;
  /** Called when the page is there, and when it goes. */
  subscribe(listener: () => void): () => void;
  /** Whether this is the page for another question as well. */
  serves(target: ColdPageTarget): boolean;
  readonly displayName: string;
}

/** `/` leads to Home: on the way there the page stays the same. */
const routeOf = ({ accountId, path, search }: ColdPageTarget) => {
  const request = primaryRouteRequest(path);
  return JSON.stringify([accountId, request && pageKey(request), search]);
};

/** The saved screen of an address, read before the application knows who acts. */
export function createColdPage(
  store: PresentationStore,
  projectId: string,
  target: ColdPageTarget,
  reading: Pick<PrepareOptions, 'loadView' | 'decode' | 'findRead'>,
): ColdPage {
  const { accountId, path, search } = target;
  const leases: PresentationLease[] = [];
  const { subscribe, tell } = createListeners<void>('saved page');
  let isOpen = true;
  let { context } = target;
  let displayName = '';
  let prepared: PreparedPage | null = null;
  let started: Promise<void> | null = null;

  function bind(scope: PresentationScope): PresentationLease {
    const lease = store.bind(scope, { isCurrent: () => isOpen });
    leases.push(lease);
    return lease;
  }

  async function load(): Promise<void> {
    const account = { provider: 'supabase', projectId, accountId, formatVersion: 1 } as const;
    const shown = profileOfTab(accountId);
    if (!context && shown) {
      context = { contextType: shown.type, contextId: shown.id };
      displayName = shown.name;
    }
    if (!context) {
      const lease = bind({ ...account, contextType: 'account', contextId: accountId });
      const stored = await lease.read({ domain: 'startup', key: 'index' });
      if (!isOpen || !stored || !('value' in stored)) return;
      const { lastContext, displayName: name } = stored.value as StartupIndex;
      context = { contextType: lastContext.type, contextId: lastContext.id };
      displayName = name;
    }
    const request = cachedRouteRequest(path, search, context);
    if (!request) return;
    const scope = { ...account, ...context };
    prepared = preparePage({
      lease: bind(scope),
      request,
      scope,
      ...reading,
      isCurrent: () => isOpen,
      onChange: tell,
    });
    await prepared.ready;
  }

  return {
    start: () => (started ??= load().catch(() => {})),
    subscribe,
    read: (): SavedPage | null => prepared?.read() ?? null,
    serves: (other) =>
      isOpen &&
      routeOf(other) === routeOf(target) &&
      (!context || !other.context || isSameContext(context, other.context)),
    get displayName() {
      return displayName;
    },
    dispose() {
      isOpen = false;
      prepared?.dispose();
      for (const lease of leases) lease.close();
    },
  };
}
