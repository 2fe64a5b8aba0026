/*
 * Picks files on a native platform and browser storage elsewhere, and wraps either in the same
 * encrypted cache. An unacceptable project id or a failure while setting up gives a store that
 * keeps nothing, so callers need no error path and can tell the difference by its supported flag.
 */
import { isNativePlatform } from '#core/native/platform.ts';
import type { PresentationLease } from '#core/identity/screenRuntime.ts';
import { isPresentationText, type PresentationStore } from './cache.records.ts';
import { createPresentationCache } from './encryptedCache.ts';
import { createWebPresentationAdapters } from './webStorage.ts';

/**
 * Holds no state, so one frozen object can serve every bind.
 */
const emptyLease: PresentationLease = Object.freeze({
  read: async () => null,
  write: async () => false,
  getMedia: async () => null,
  putMedia: async () => false,
  remove: async () => false,
  subscribe: () => () => {},
  close() {},
});

/** For a device that keeps no copies: screens work as well, they only start empty. */
function createNoopPresentationCache(): PresentationStore {
  return Object.freeze<PresentationStore>({
    supported: false,
    bind: () => emptyLease,
    async purgeAccount() {},
    dispose() {},
  });
}

/** Never rejects. */
export async function loadPresentationCache(options: {
  projectId: string;
}): Promise<PresentationStore> {
  try {
    if (!isPresentationText(options.projectId)) return createNoopPresentationCache();
    // Both branches are awaited inside the try, so a module that fails to load also ends in the
    // empty store.
    const adapter = isNativePlatform()
      ? (await import('./nativeStorage.ts')).createNativePresentationAdapters()
      : await createWebPresentationAdapters();
    return createPresentationCache({ adapter });
  } catch {
    return createNoopPresentationCache();
  }
}
