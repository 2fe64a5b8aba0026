/*
 * Ties the services to one account in one context, and manages what the device stores for that
 * pair. `createScopedBinding` comes first: it opens the lease and the image cache, and the other
 * two functions work on its result. `preparePages` reads saved pages ahead through that lease and
 * hangs them on the claim, while `rememberContext` writes the startup index through a lease of its
 * own. Both return a function that ends their work, and do nothing for a binding without a device.
 */
import type { Services } from '#backend/services.records.ts';
import type { SessionContinuity } from '#core/identity/auth.ts';
import type { ActiveContext } from '#core/identity/scope.ts';
import type { LocalImageCache, PresentationLease } from '#core/identity/screenRuntime.ts';
import { dayMs } from '#core/data/time.ts';
import type { PresentationScope, StartupIndex } from '../cache/cache.records.ts';
import { createLocalImageCache } from '../images/localImageCache.ts';
import { isOwnImage } from '../images/localImage.records.ts';
import { notifyPresentationClaim, type PresentationClaim } from './claims.ts';
import { pageImages } from './pageImages.ts';
import { type LoadCachedView, type PageContext, pageKey } from './presentation.records.ts';
import { preparePage } from './preparePage.ts';
import { savedStartOf } from './startPage.ts';

export interface BindingOptions {
  services: Services;
  accountId: string;
  authGeneration: number;
  continuity: SessionContinuity | null;
  scope: ActiveContext;
}

/** What the device keeps for one account in one context. */
export interface ScopedBinding {
  /** The same services, of which those that show pictures know the device's copies. */
  services: Services;
  claim: PresentationClaim;
  device: {
    cache: PresentationLease;
    images: LocalImageCache;
    scope: PresentationScope & PageContext;
    dispose(): void;
  } | null;
}

const pictureServices = [
  'postWorkflow',
  'reelService',
  'workerProfileService',
  'workerPublicPostsService',
  'workerEditorService',
  'companyMediaService',
] as const satisfies readonly (keyof Services)[];

/**
 * Shared by the device's scope and the startup index, so that the two differ only in their
 * context.
 */
const account = (accountId: string, projectId: string) =>
  ({ provider: 'supabase', projectId, accountId, formatVersion: 1 }) as const;

export function createScopedBinding(options: BindingOptions): ScopedBinding {
  const { services, accountId, authGeneration, continuity, scope: acting } = options;
  const { presentationStore: store, projectId } = services;
  const { context_type: contextType, context_id: contextId } = acting;
  // `live` starts false, and `preparePages` reads it from this object at each call, so the claim
  // must be changed in place and not replaced by a copy.
  const claim: PresentationClaim = {
    accountId,
    contextType,
    contextId,
    live: false,
    preparedPages: new Map(),
  };
  // An empty id counts as a missing one. The caller still gets a claim, and the services just as
  // they came.
  if (!store || !projectId || !acting.isReady || !contextType || !contextId) {
    return { services, claim, device: null };
  }

  const scope = { ...account(accountId, projectId), contextType, contextId };
  let isOpen = true;
  // Without a `continuity` the comparison is undefined !== false, which is true: only an explicit
  // false, or `dispose`, ends the binding.
  const isCurrent = () => isOpen && continuity?.isCurrent(authGeneration) !== false;
  const cache = store.bind(scope, { isCurrent });
  const images = createLocalImageCache(cache, {
    binding: scope,
    isCurrent,
    allowOwnCache: isCurrent,
    // Looked up at each call, since the start page's copy may be read only after this binding was
    // made.
    findShown: (resource) => savedStartOf(accountId, acting)?.peekImage(resource) ?? null,
  });
  // Services that are absent stay absent. The spread copies own properties only, so methods on a
  // class prototype would not come along.
  const withPictures = pictureServices.flatMap((name) =>
    services[name] ? [[name, Object.freeze({ ...services[name], localImages: images })]] : [],
  );
  // The flag falls first, so that whatever asks `isCurrent` during the closing already gets false.
  // The images go before the cache they were built on.
  function dispose(): void {
    isOpen = false;
    images.dispose();
    cache.close();
  }
  return {
    services: { ...services, ...Object.fromEntries(withPictures) },
    claim,
    device: { cache, images, scope, dispose },
  };
}

/** Holds the saved pages ready that the person is likely to open next. */
export function preparePages(
  { services, claim, device }: ScopedBinding,
  loadView: LoadCachedView,
): () => void {
  if (!device) return () => {};
  const { cache: lease, images, scope } = device;
  const isCurrent = () => claim.live;
  const onChange = () => claim.live && notifyPresentationClaim(services);
  // Gives a [key, page] pair, ready for the Map below. Only the owner's profile is handed the
  // image cache.
  const prepare = (domain: string, key: string, ownImages: LocalImageCache | null = null) => {
    const request = { domain, key };
    const page = preparePage({ lease, request, scope, loadView, isCurrent, onChange, ownImages });
    return [pageKey(request), page] as const;
  };
  const owner = prepare('profile-owner', scope.contextType, images);
  // A worker gets three pages, any other context two.
  const pages = new Map([
    prepare('messages', 'main'),
    owner,
    ...(scope.contextType === 'worker' ? [prepare('profile-preview-owner', 'worker')] : []),
  ]);
  claim.preparedPages = pages;

  /** The live page asks for the same pictures, and then has them at once. */
  async function warmOwnImages(): Promise<void> {
    await owner[1].ready;
    const profile = owner[1].read();
    // Nothing to fetch when there is no saved profile, or when its own pictures are already there.
    if (!profile || profile.ownImagesReady) return;
    const own = pageImages(profile.page).filter(({ resource }) => isOwnImage(resource, scope));
    // `allSettled` lets one picture fail without giving up the others.
    await Promise.allSettled(own.map(({ resource }) => images.getOwnPresentation({ resource })));
  }
  void warmOwnImages();

  return () => {
    // If the claim holds another run's map by now, that one stays; the pages made here are
    // disposed of either way.
    if (claim.preparedPages === pages) claim.preparedPages = new Map();
    for (const page of pages.values()) page.dispose();
  };
}

/** The next start paints the screen of whoever acted last, before it knows anything else. */
export function rememberContext(
  { services, device }: ScopedBinding,
  displayName: string,
): () => void {
  if (!device) return () => {};
  const { accountId, projectId, contextType, contextId } = device.scope;
  let isCurrent = true;
  // Filed under the account and not the context, so every context of an account writes the same
  // entry: after worker g1 and then another context, the index names the latter. The store is
  // there, since a device exists only where `createScopedBinding` found one.
  const lease = services.presentationStore!.bind(
    { ...account(accountId, projectId), contextType: 'account', contextId: accountId },
    { isCurrent: () => isCurrent },
  );
  // Only the first 200 characters of the name are kept: one of 250 loses its last 50.
  const value: StartupIndex = {
    version: 1,
    lastContext: { type: contextType, id: contextId },
    displayName: displayName.slice(0, 200),
  };
  void lease.write({ domain: 'startup', key: 'index', value, ttlMs: 7 * dayMs });
  return () => {
    isCurrent = false;
    lease.close();
  };
}
