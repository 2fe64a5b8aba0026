/*
 * Stands in for a device's lease in tests, keeping pictures in a map that the test can inspect
 * through `stored`. A test can also send events to the subscribers itself with `tell`.
 */
import type {
  PresentationEvent,
  PresentationLease,
  StoredMedia,
} from '#core/identity/screenRuntime.ts';

export const png = new Uint8Array([0x89, 0x50, 0x4e, 0x47, 13, 10, 26, 10, 1, 2, 3, 4]);

/** A device's store in memory, which counts how often it is read. */
export function openLease() {
  const stored = new Map<string, StoredMedia>();
  const listeners = new Set<(event: PresentationEvent) => void>();
  const tell = (event: PresentationEvent) => listeners.forEach((listener) => listener(event));
  // The lease is filled in afterwards because its methods count on `store`, which must exist
  // first.
  const store = { stored, reads: 0, tell, lease: {} as PresentationLease };
  store.lease = {
    read: async () => null,
    write: async () => false,
    async getMedia({ key }) {
      store.reads += 1;
      // Expiry is not checked here: an entry past `expiresAt` is still returned.
      return stored.get(key) ?? null;
    },
    async putMedia({ key, bytes, mimeType, ttlMs = 0 }) {
      const storedAt = Date.now();
      const expiresAt = storedAt + ttlMs;
      stored.set(key, { bytes, mimeType, storedAt, expiresAt, presentationOnly: true });
      return true;
    },
    async remove({ domain, key }) {
      tell({ type: 'removed', domain, key });
      return stored.delete(key);
    },
    subscribe(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    close() {},
  };
  return store;
}
