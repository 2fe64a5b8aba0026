import type { PresentationIdentity, PresentationRetirement, RetirementReason } from '#core/auth.ts';

/**
 * Says whose saved screens may be painted before the account is confirmed, and tells those who
 * keep them when they must go.
 */
export function createPresentation() {
  const listeners = new Set<(event: PresentationRetirement) => void>();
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
      if (!accountId) return;
      for (const listener of [...listeners]) {
        try {
          listener({ accountId, reason });
        } catch {
          // Whoever fails to clear its copies must not keep the others from clearing theirs.
        }
      }
    },
    subscribe(listener: (event: PresentationRetirement) => void) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
  });
}

export type Presentation = ReturnType<typeof createPresentation>;
