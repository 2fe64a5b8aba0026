import { type Flights, runSingleFlight } from '#core/keyedRuns.ts';
import type { PresentationEvent } from '#core/screenRuntime.ts';
import { hiddenName } from '../crypto.ts';
import type { PresentationAccount, PresentationScope } from './cache.records.ts';

/*
 * What every cache of the page shares: a purge through one of them ends the leases of all, and
 * work on one account's copies never overlaps.
 */

export interface CachedAccount {
  /** The name of its partition. */
  partition: Promise<string>;
  /** From the start of a purge until all is deleted: nothing is read or written. */
  isQuarantined: boolean;
}

export interface OpenLease {
  account: CachedAccount;
  scope: PresentationScope;
  cache: object;
  listeners: Set<(event: PresentationEvent) => void>;
  /** Names of the records that it has asked for. */
  used: Set<string>;
}

const accounts = new Map<string, CachedAccount>();
export const openLeases = new Set<OpenLease>();
const queue: Flights = { flights: new Map() };

export const inTurn = <T>(partition: string, work: () => Promise<T>): Promise<T> =>
  runSingleFlight(queue, partition, () => {}, work);

export function accountOf({ provider, projectId, accountId }: PresentationAccount): CachedAccount {
  const identity = [1, provider, projectId, accountId];
  const text = JSON.stringify(identity);
  const known = accounts.get(text);
  if (known) return known;
  const account = { partition: hiddenName(identity), isQuarantined: false };
  accounts.set(text, account);
  return account;
}

/** Tells the leases that a test picks; what a listener does cannot hurt the others. */
export function announce(event: PresentationEvent, isMeant: (lease: OpenLease) => boolean): void {
  const frozen = Object.freeze(event);
  const listeners = [...openLeases].filter(isMeant).flatMap((lease) => [...lease.listeners]);
  for (const listener of listeners) {
    try {
      listener(frozen);
    } catch {}
  }
}

export function endLeases(
  type: 'purged' | 'retired',
  isMeant: (lease: OpenLease) => boolean,
): void {
  for (const lease of [...openLeases].filter(isMeant)) {
    announce({ type, domain: null, key: null }, (other) => other === lease);
    openLeases.delete(lease);
    lease.listeners.clear();
  }
}

/** Another tab names the partition only. */
export async function endLeasesOfPartition(partition: unknown): Promise<void> {
  for (const account of accounts.values()) {
    if ((await account.partition) !== partition) continue;
    endLeases('purged', (lease) => lease.account === account);
  }
}
