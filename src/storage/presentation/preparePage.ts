/*
 * Guards the life of one saved page, from the call that asks for it to its end. Loading starts
 * within that call, and `ready` settles once the page stands or is given up. A withdrawal on the
 * lease, the expiry timer and the caller all end it through the same dispose(), after which read()
 * answers null.
 */
import type { LocalImageCache, PresentationLease } from '#core/identity/screenRuntime.ts';
import type { PresentationScope } from '../cache/cache.records.ts';
import type {
  LoadCachedView,
  PageContext,
  PageRequest,
  PreparedPage,
  RestoredPage,
  SavedPage,
} from './presentation.records.ts';
import { restoreCachedPage } from './restoreCachedPage.ts';

export interface PrepareOptions {
  lease: PresentationLease;
  request: PageRequest;
  scope: PresentationScope & PageContext;
  loadView: LoadCachedView;
  isCurrent(): boolean;
  /** Called when the page is there, and when it goes. */
  onChange(): void;
  ownImages?: LocalImageCache | null;
  decode?(url: string): Promise<void>;
  /** The page, where it is in memory already. */
  findRead?(request: PageRequest, scope: SavedPage['scope']): Promise<RestoredPage | null>;
}

/** Brings a saved page into memory and lets it go when anything that it shows is withdrawn. */
export function preparePage(options: PrepareOptions): PreparedPage {
  const { lease, request, scope, loadView, isCurrent, onChange } = options;
  let isOpen = true;
  let page: SavedPage | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const isAlive = () => isOpen && isCurrent();

  function dispose(): void {
    if (!isOpen) return;
    // Falls first, so that read() answers null already while onChange runs, and a second call does
    // nothing.
    isOpen = false;
    clearTimeout(timer);
    unsubscribe();
    page?.dispose();
    if (page) onChange();
    page = null;
  }

  const unsubscribe = lease.subscribe(({ type, domain, key }) => {
    // The keys of pictures are not compared: the loss of any one ends the page.
    const isShown = domain === 'media' || (domain === request.domain && key === request.key);
    if (type === 'purged' || type === 'retired' || (type === 'removed' && isShown)) dispose();
  });

  async function load(): Promise<void> {
    const restored =
      (await options.findRead?.(request, scope).catch(() => null)) ??
      (await restoreCachedPage({ ...options, isCurrent: isAlive }));
    if (!restored) return;
    const View = await loadView(request.domain).catch(() => null);
    // A dispose() during the wait could not reach these pictures, because `page` was still null;
    // they are let go here.
    if (!View || !isAlive()) {
      restored.dispose();
      return;
    }
    page = { ...restored, scope, request, View };
    timer = setTimeout(dispose, restored.expiresAt - Date.now());
    onChange();
  }

  return { ready: load(), read: () => (isAlive() ? page : null), dispose };
}
