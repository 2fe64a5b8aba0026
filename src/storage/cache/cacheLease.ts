/*
 * Turns an open lease into the frozen object through which a screen reads, writes and removes its
 * encrypted copies. Reads and writes go through attempt, which checks permission, waits for the
 * account's turn and turns a failure into null. Because the owner may leave or the account be
 * purged during an await, isLive is asked again before results are given out or stored. Removal
 * takes its own path, since it must finish even when the lease has ended.
 */
import type { PresentationLease, StoredMedia } from '#core/identity/screenRuntime.ts';
import { digestOf } from '../crypto.ts';
import {
  isPresentationText,
  type PresentationCacheLimits,
  type PresentationScope,
  type PresentationStorageAdapter,
  presentationCacheDomains,
} from './cache.records.ts';
import { findEvicted } from './eviction.ts';
import { announce, endLeases, inTurn, openLeases, type OpenLease } from './leases.ts';
import {
  longestTtl,
  mediaContent,
  openRecord,
  type PlainContent,
  sealRecord,
  snapshotContent,
} from './sealedRecord.ts';

interface LeaseTools {
  adapter: PresentationStorageAdapter;
  limits: PresentationCacheLimits;
  isCurrent(): boolean;
  /** Deletes all that the account has here; false, as it stands for a removal that failed. */
  giveUp(): Promise<false>;
}

/**
 * Keys may have 2048 characters but hold no web address. An account scope reaches only 'startup'
 * with key 'index', and other scopes never reach 'startup'.
 */
function isAllowed({ contextType }: PresentationScope, domain: string, key: string): boolean {
  if (!isPresentationText(key, 2048) || /https?:\/\//i.test(key)) return false;
  if (contextType === 'account') return domain === 'startup' && key === 'index';
  if (domain === 'startup') return false;
  return domain === 'media' || (presentationCacheDomains as readonly string[]).includes(domain);
}

/** The operations of an open lease. A lease that ended, or whose owner moved on, does nothing. */
export function createCacheLease(
  lease: OpenLease,
  { adapter, limits, isCurrent, giveUp }: LeaseTools,
): PresentationLease {
  const { account, scope } = lease;
  const isLive = () => openLeases.has(lease) && !account.isQuarantined && isCurrent();
  const mayUse = (domain: string, key: string) => isAllowed(scope, domain, key) && isLive();
  // The digest covers the scope, so the same key in two contexts of one account names two records.
  const locate = (domain: string, key: string) =>
    Promise.all([account.partition, digestOf([scope, domain, key])]);

  /** Null when it may not be done, fails, or is no longer wanted when its turn comes. */
  async function attempt<T>(
    kind: 'read' | 'change',
    domain: string,
    key: string,
    work: (partition: string, name: string) => Promise<T>,
  ): Promise<T | null> {
    try {
      if (!mayUse(domain, key)) return null;
      return await inTurn(account, kind, async () => {
        const [partition, name] = await locate(domain, key);
        if (!isLive()) return null;
        // Noted even when nothing is found, so this lease hears of a later write to that place.
        lease.used.add(name);
        return work(partition, name);
      });
    } catch {
      return null;
    }
  }

  const read = (domain: string, key: string) =>
    attempt('read', domain, key, async (partition, name) => {
      const [record, owner] = await Promise.all([
        adapter.read(partition, name),
        adapter.key(partition, false),
      ]);
      if (!record || !isLive()) return null;
      const opened = openRecord(record, { partition, domain }, owner, limits);
      const found = await opened.catch(() => null);
      if (!isLive()) return null;
      // What cannot be opened is deleted, by its id, so that a record another tab has put there
      // meanwhile stays.
      if (!found) await adapter.remove(partition, name, record.id);
      return found;
    });

  async function write(domain: string, key: string, ttlMs: number, plain: () => PlainContent) {
    const isStored = await attempt('change', domain, key, async (partition, name) => {
      // Written as a positive range, so NaN is refused along with zero and negative times.
      if (!(ttlMs > 0 && ttlMs <= longestTtl(domain, limits))) return false;
      const content = plain();
      const owner = await adapter.key(partition, true);
      if (!owner || !isLive()) return false;
      const record = await sealRecord({ key: name, partition, domain, ttlMs }, owner, content);
      // A missing list means the record cannot fit; then nothing is removed and the write answers
      // false.
      const evicted = findEvicted(await adapter.list(partition), record, limits);
      for (const entry of evicted ?? []) {
        if (!isLive()) return false;
        await adapter.remove(partition, entry.key, entry.id);
      }
      if (!evicted || !isLive() || !(await adapter.write(record))) return false;
      // The owner may have left while the record was being stored, so the write takes back its own
      // record.
      if (!isLive()) {
        await adapter.remove(partition, name, record.id);
        return false;
      }
      announce({ type: 'written', domain, key }, ({ used }) => used.has(name));
      return true;
    });
    return isStored === true;
  }

  return Object.freeze<PresentationLease>({
    read: ({ domain, key }) => read(domain, key),
    getMedia: ({ key }) => read('media', key) as Promise<StoredMedia | null>,
    write: ({ domain, key, value, ttlMs = limits.defaultTtlMs }) =>
      write(domain, key, ttlMs, () => snapshotContent(domain, value, limits)),
    async putMedia({ key, bytes, mimeType, ttlMs = limits.defaultTtlMs }) {
      // The content is built only when the turn comes, and the caller may change its bytes before
      // then.
      const copy = bytes.slice();
      return write('media', key, ttlMs, () => mediaContent(copy, mimeType, limits));
    },
    async remove({ domain, key }) {
      if (!mayUse(domain, key)) return false;
      const text = JSON.stringify(scope);
      // Told before the deletion is queued, to leases of the same scope whether or not they used
      // the copy. The texts are equal only if the members stand in the same order.
      announce({ type: 'removed', domain, key }, (other) => JSON.stringify(other.scope) === text);
      // Whoever asked may be gone when its turn comes: what had to go still has to.
      return inTurn(account, 'change', async () => {
        const [partition, name] = await locate(domain, key);
        return adapter.remove(partition, name).then(
          () => true,
          () => giveUp(),
        );
      });
    },
    subscribe(listener) {
      // An ended lease accepts no listener, but the caller still gets a function to call.
      if (!openLeases.has(lease)) return () => {};
      lease.listeners.add(listener);
      return () => lease.listeners.delete(listener);
    },
    close: () => endLeases('retired', (other) => other === lease),
  });
}
