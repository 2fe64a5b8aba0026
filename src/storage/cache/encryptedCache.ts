/*
 * Turns a storage adapter into a store that binds leases to scopes and deletes all copies of an
 * account on request. Accounts and open leases are shared by the stores of one page, so a purge
 * through one also ends leases bound through another, and a broadcast channel passes it on to
 * other tabs. A purge quarantines the account and ends its leases before anything is deleted, and
 * only a deletion that succeeded lifts the quarantine.
 */
import {
  invalidCacheInput,
  normalizePresentationScope,
  type PresentationCacheLimits,
  type PresentationStorageAdapter,
  type PresentationStore,
  presentationCacheLimits,
} from './cache.records.ts';
import { createCacheLease } from './cacheLease.ts';
import {
  accountOf,
  type CachedAccount,
  endLeases,
  endLeasesOfPartition,
  inTurn,
  type OpenLease,
  openLeases,
} from './leases.ts';

/** A limit may be lowered, never raised. */
function lowerLimits(lowered: Partial<PresentationCacheLimits>): PresentationCacheLimits {
  const limits = { ...presentationCacheLimits, ...lowered };
  for (const name of Object.keys(presentationCacheLimits) as (keyof typeof limits)[]) {
    // Zero, negatives, NaN and an explicit undefined all fail here, since no comparison with them
    // holds.
    const isLower = limits[name] > 0 && limits[name] <= presentationCacheLimits[name];
    if (!isLower) throw invalidCacheInput();
  }
  return limits;
}

export function createPresentationCache(options: {
  adapter: PresentationStorageAdapter;
  limits?: Partial<PresentationCacheLimits>;
}): PresentationStore {
  const { adapter } = options;
  const limits = lowerLimits(options.limits ?? {});
  // Serves as an identity only: leases carry it so that dispose can tell its own from those of
  // other caches.
  const cache = {};
  let isDisposed = false;
  const tabs = new BroadcastChannel('quillorant-presentation-cache-invalidations');
  tabs.onmessage = ({ data }: MessageEvent<{ kind?: unknown; partition?: unknown } | null>) => {
    if (data?.kind === 'purge') void endLeasesOfPartition(data.partition);
  };

  /** Ends the account's leases here at once, and a moment later in the other tabs. */
  async function retire(account: CachedAccount): Promise<void> {
    account.isQuarantined = true;
    endLeases('purged', (lease) => lease.account === account);
    const partition = await account.partition;
    // oxlint-disable-next-line unicorn/require-post-message-target-origin -- no window, but tabs
    tabs.postMessage({ kind: 'purge', partition });
  }

  /** An account whose copies cannot be deleted stays locked away. */
  async function erase(account: CachedAccount): Promise<void> {
    account.isQuarantined = true;
    await adapter.purge(await account.partition);
    // Skipped when the purge rejects; the flag then holds until a later erase succeeds.
    account.isQuarantined = false;
  }

  return Object.freeze<PresentationStore>({
    supported: true,
    bind(given, { isCurrent }) {
      const scope = normalizePresentationScope(given);
      const account = accountOf(scope);
      const lease: OpenLease = { account, scope, cache, listeners: new Set(), used: new Set() };
      // A lease bound after dispose is still returned, but no event sent through the shared set
      // reaches it.
      if (!isDisposed) openLeases.add(lease);
      return createCacheLease(lease, {
        adapter,
        limits,
        isCurrent,
        async giveUp() {
          await retire(account);
          await erase(account).catch(() => {});
          return false;
        },
      });
    },
    async purgeAccount({ provider, projectId, accountId }) {
      const account = accountOf(
        normalizePresentationScope({
          provider,
          projectId,
          accountId,
          contextType: 'account',
          contextId: accountId,
          formatVersion: 1,
        }),
      );
      // The first part of retire runs before the turn is requested, so leases end at once while
      // the deletion waits for reads and changes already queued. A failed deletion rejects towards
      // the caller, unlike in giveUp.
      await Promise.all([retire(account), inTurn(account, 'change', () => erase(account))]);
    },
    dispose() {
      isDisposed = true;
      adapter.close();
      endLeases('retired', (lease) => lease.cache === cache);
      tabs.close();
    },
  });
}
