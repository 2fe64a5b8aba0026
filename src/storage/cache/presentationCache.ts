import type { PresentationLease } from '#core/screenRuntime.ts';
import type { PresentationStore } from './cache.records.ts';

const emptyLease: PresentationLease = Object.freeze({
  read: async () => null,
  write: async () => false,
  getMedia: async () => null,
  putMedia: async () => false,
  remove: async () => false,
  subscribe: () => () => {},
  close() {},
});

/** Never rejects: screens work without their saved copies. No copies are kept yet. */
export async function loadPresentationCache(_options: {
  projectId: string;
}): Promise<PresentationStore> {
  return Object.freeze({
    supported: false,
    bind: () => emptyLease,
    async purgeAccount() {},
    dispose() {},
  });
}
