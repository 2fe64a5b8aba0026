import type { PresentationLease } from '#core/screenRuntime.ts';

export interface PresentationScope {
  provider: string;
  projectId: string;
  accountId: string;
  contextType: 'worker' | 'company' | 'account';
  contextId: string;
  formatVersion: 1;
}

/** Encrypted copies of what an account's screens last showed. */
export interface PresentationStore {
  /** False when this device keeps no copies. */
  readonly supported: boolean;
  bind(scope: PresentationScope, options: { isCurrent: () => boolean }): PresentationLease;
  purgeAccount(of: { provider: string; projectId: string; accountId: string }): Promise<void>;
  dispose(): void;
}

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
