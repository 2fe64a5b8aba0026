/*
 * Ties one stored copy to the page, filters and rights it was opened with, and ends for good once
 * one of several events breaks that tie. Operations first ask `isLive`, which compares the rights
 * again. `generation` lets work that was waiting notice a newer save or an end. Reads go through
 * `restoreSecondarySnapshot` and saves through `buildSecondarySnapshot`, both with the filters
 * fixed at the start.
 */
import { createListeners } from '#core/data/listeners.ts';
import type { ScopeBinding } from '#core/identity/scope.ts';
import type { PresentationLease } from '#core/identity/screenRuntime.ts';
import { dayMs } from '#core/data/time.ts';
import { digestOf } from '../crypto.ts';
import {
  canonicalSecondaryFilters,
  invalidSecondary,
  type SavedResults,
  secondaryAuthorityProof,
} from './secondary.records.ts';
import {
  buildSecondarySnapshot,
  restoreSecondarySnapshot,
  secondaryExpiry,
  type SecondarySnapshot,
} from './secondary.ts';

type SecondaryRetirement =
  | 'authority_changed'
  | 'invalid_source'
  | 'source_expired'
  | 'denied'
  | 'closed'
  | 'purged'
  | 'retired'
  | 'removed';

interface SecondaryLeaseOptions<F extends object> {
  /** Of the acting context. */
  lease: Pick<PresentationLease, 'read' | 'write' | 'remove' | 'subscribe'>;
  results: SavedResults<F>;
  /** Asked again before every operation: other rights end the lease. */
  proof: ScopeBinding;
  filters: NoInfer<F>;
  isCurrent(): boolean;
  /** Gives the checked form of a live answer, or throws. */
  validateCanonical(answer: unknown): unknown;
  now?(): number;
}

interface SavedAnswer {
  value: SecondarySnapshot;
  storedAt: number;
  expiresAt: number;
  presentationOnly: true;
}

/** The saved copy of one page under one set of filters, for as long as its rights stay. */
export async function createSecondaryPresentationLease<F extends object>(
  options: SecondaryLeaseOptions<F>,
) {
  const { lease, results, proof, filters, isCurrent, validateCanonical, now = Date.now } = options;
  const authority = secondaryAuthorityProof(proof);
  const canonical = canonicalSecondaryFilters(results, filters);
  // Kept as text because the caller may change `proof` in place; comparing the object with itself
  // would show nothing.
  const authorityText = JSON.stringify(authority);
  const request = Object.freeze({
    domain: `secondary-${results.page}`,
    key: `v1:${await digestOf([1, results.page, authority, canonical])}`,
  });
  const observers = createListeners<{ type: 'retired'; reason: SecondaryRetirement }>('saved copy');
  /** Moves with every save, and for good when the lease retires. */
  let generation = 0;
  let isOpen = true;

  // Closes before it tells, so an observer that calls back in finds the lease ended and is not
  // told twice. `stopListening` is set further down, so this may run only after `lease.subscribe`
  // has returned.
  function end(reason: SecondaryRetirement): void {
    if (!isOpen) return;
    isOpen = false;
    generation += 1;
    observers.tell({ type: 'retired', reason });
    observers.clear();
    stopListening();
  }

  function isAuthorised(): boolean {
    try {
      return isCurrent() && JSON.stringify(secondaryAuthorityProof(proof)) === authorityText;
    } catch {
      return false;
    }
  }
  function isLive(): boolean {
    if (isOpen && !isAuthorised()) end('authority_changed');
    return isOpen;
  }

  const stopListening = lease.subscribe(({ type, domain, key }) => {
    if (type === 'purged' || type === 'retired') end(type);
    else if (type === 'removed' && domain === request.domain && key === request.key) end(type);
  });
  // The digest above was awaited, and the rights may have changed meanwhile.
  if (!isLive()) throw invalidSecondary();

  /** A page whose answer no longer passes must not show its old copy either. */
  async function drop(reason: SecondaryRetirement): Promise<false> {
    // Ended before the removal is awaited, so no read can return the old copy during the wait.
    end(reason);
    await lease.remove(request);
    return false;
  }

  return Object.freeze({
    request,

    async read(): Promise<SavedAnswer | null> {
      if (!isLive()) return null;
      const mine = generation;
      const stored = await lease.read(request);
      // Asked again after the wait: a save begun meanwhile has moved `generation`, and the row
      // read may be the older one.
      if (!isLive() || generation !== mine || !stored || !('value' in stored)) return null;
      const { storedAt, expiresAt } = stored;
      // Tolerates a `storedAt` up to a minute ahead of this clock, but no lifetime beyond a day.
      const isSound =
        storedAt <= now() + 60_000 && expiresAt > now() && expiresAt - storedAt <= dayMs;
      const value = isSound
        ? restoreSecondarySnapshot(stored.value, results, canonical, proof)
        : null;
      const end = value ? Math.min(expiresAt, secondaryExpiry(value, now())) : 0;
      return value && end > now()
        ? { value, storedAt, expiresAt: end, presentationOnly: true }
        : null;
    },

    async save(answer: unknown): Promise<boolean> {
      if (!isLive()) return false;
      // Moved before the check begins, so the later of two saves wins: the first holds 1, the
      // second makes it 2, and the first then stops even if its check finishes last.
      generation += 1;
      const mine = generation;
      const isLatest = () => isLive() && generation === mine;
      let checked: unknown;
      try {
        checked = await validateCanonical(answer);
      } catch {
        return isLive() ? drop('invalid_source') : false;
      }
      if (!isLatest()) return false;
      const value = buildSecondarySnapshot(results, checked, canonical, proof);
      if (!value) return drop('invalid_source');
      const ttlMs = secondaryExpiry(value, now()) - now();
      if (ttlMs <= 0) return drop('source_expired');
      return (await lease.write({ ...request, value, ttlMs })) && isLatest();
    },

    /** The live page was refused. */
    retire: () => drop('denied'),

    subscribe(observer: Parameters<typeof observers.subscribe>[0]) {
      if (isLive()) return observers.subscribe(observer);
      observer({ type: 'retired', reason: 'authority_changed' });
      return () => {};
    },

    // Leaves the stored copy for the next opening, whereas `retire` removes it.
    close: () => end('closed'),
  });
}
