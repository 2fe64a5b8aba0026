import type {
  PresentationIdentity,
  PresentationRetirement,
  RetirementReason,
} from '#core/identity/auth.ts';
import { createListeners } from '#core/data/listeners.ts';

/**
 * Says whose saved screens may be painted before the account is confirmed, and tells those who
 * keep them when they must go.
 */
export function createPresentation() {
  const { subscribe, tell } = createListeners<PresentationRetirement>('presentation retirement');
  let identity: PresentationIdentity | null = null;
  let epoch = 0;

  function drop() {
    identity = null;
    epoch += 1;
  }

  return Object.freeze({
    current: () => identity,
    renew(accountId: string, expiresAt: number) {
      epoch += 1;
      identity = Object.freeze({ accountId, expiresAt, epoch });
    },
    drop,
    retire(reason: RetirementReason, accountId: string | null) {
      drop();
      if (accountId) tell({ accountId, reason });
    },
    subscribe,
  });
}

export type Presentation = ReturnType<typeof createPresentation>;
