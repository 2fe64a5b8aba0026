/*
 * Sets up a browser for tests in which one account has already been and left saved screens behind.
 * The database, the object URLs and `Image` are replaced, while the encrypted cache and the
 * snapshot builders are those of the program. openVisitedBrowser() has to run before anything is
 * read, since it installs the replacements and then writes Home, its pictures and the start-up
 * index. The leases it returns let a test write more or withdraw something.
 */
import { vi } from 'vitest';
import type { Services } from '#backend/services.records.ts';
import { buildHomeFrame } from '../snapshots/homeFrame.ts';
import { buildHomeSnapshot } from '../snapshots/homeSnapshot.ts';
import type { ScreenSnapshot } from '../snapshots/screens.records.ts';
import { createPresentationCache } from '../cache/encryptedCache.ts';
import { createWebPresentationAdapters } from '../cache/webStorage.ts';
import { png } from '../images/images.fixtures.ts';
import { localImageKey } from '../images/localImageCache.ts';
import { postOf, worker } from '../snapshots/snapshots.fixtures.ts';
import { openBrowserDatabase } from '../storage.fixtures.ts';
import { pageImages } from './pageImages.ts';
import type { PageRequest } from './presentation.records.ts';

export const account = {
  provider: 'supabase',
  projectId: 'ref',
  accountId: 'giulia',
  formatVersion: 1,
} as const;
/**
 * The context that the start-up index below names as the last one, so a start without a known
 * context leads to this scope.
 */
export const workerScope = { ...account, contextType: 'worker', contextId: 'g1' } as const;
export const home = { domain: 'home', key: 'community' };

/**
 * One post and a frame built from a query client that holds no state at all.
 */
export const homeCopy = () =>
  buildHomeSnapshot([postOf(1)], worker, {
    frame: buildHomeFrame({
      queryClient: { getQueryState: () => undefined },
      ephemeralEnabled: false,
      accountId: 'giulia',
      scope: worker,
      composer: { name: 'Giulia Ferrero' },
    }),
  })!;

/** A browser in which Giulia saw her Home as a worker; `urls` are the pictures held for her now. */
export async function openVisitedBrowser() {
  openBrowserDatabase();
  const urls = new Set<string>();
  let made = 0;
  // Numbers go up and are not used again, so a test can tell the first picture as `blob:1`.
  // Revoking takes the address out of `urls`: size 0 means that every picture was released.
  URL.createObjectURL = () => {
    made += 1;
    urls.add(`blob:${made}`);
    return `blob:${made}`;
  };
  URL.revokeObjectURL = (url) => void urls.delete(url);
  // The real preloadImage waits for a load event, so this one sends it after `src` is set,
  // whatever the address; without it the restore would hang.
  vi.stubGlobal(
    'Image',
    class extends EventTarget {
      set src(_url: string) {
        queueMicrotask(() => this.dispatchEvent(new Event('load')));
      }
      async decode() {}
    },
  );
  const presentationStore = createPresentationCache({
    adapter: await createWebPresentationAdapters(),
  });
  const lease = presentationStore.bind(workerScope, { isCurrent: () => true });
  // Bound to the account and not to a worker or company, because it is read before anybody knows
  // who acts.
  const index = presentationStore.bind(
    { ...account, contextType: 'account', contextId: 'giulia' },
    { isCurrent: () => true },
  );
  /** What a live page does: it saves itself, and its pictures were kept when they were loaded. */
  async function see(request: PageRequest, value: ScreenSnapshot) {
    await lease.write({ ...request, value });
    for (const { resource } of pageImages(value)) {
      // The key has to come from localImageKey, by which the restore looks pictures up again.
      await lease.putMedia({ key: localImageKey(resource), bytes: png, mimeType: 'image/png' });
    }
  }
  const copy = homeCopy();
  await see(home, copy);
  const lastContext = { type: 'worker', id: 'g1' };
  const value = { version: 1, lastContext, displayName: 'Giulia' };
  await index.write({ domain: 'startup', key: 'index', value });
  const services = { presentationStore, projectId: 'ref' } as unknown as Services;
  return { presentationStore, services, lease, index, urls, copy, see };
}
