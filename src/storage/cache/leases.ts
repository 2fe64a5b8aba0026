import type { PresentationEvent } from '#core/identity/screenRuntime.ts';
import { digestOf } from '../crypto.ts';
import type { PresentationAccount, PresentationScope } from './cache.records.ts';

/*
 * What every cache of the page shares: a purge through one of them ends the leases of all, and
 * changes of one account's copies never overlap.
 */

export interface CachedAccount {
  /** The name of its partition. */
  partition: Promise<string>;
  /** From the start of a purge until all is deleted: nothing is read or written. */
  isQuarantined: boolean;
  /** When the last change asked for has ended, and when everything asked for has. */
  turns: { change: Promise<unknown>; all: Promise<unknown> };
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

const ignore = () => {};

/**
 * A change waits for all that was asked of the account before it, and all that is asked later
 * waits for the change. Reads run side by side: a saved page needs its twenty images at once.
 */
export function inTurn<T>(
  account: CachedAccount,
  kind: 'read' | 'change',
  work: () => Promise<T>,
): Promise<T> {
  const { change, all: before } = account.turns;
  const mine = (kind === 'read' ? change : before).then(work);
  const all = Promise.all([before, mine.then(ignore, ignore)]).then(ignore);
  account.turns = { change: kind === 'read' ? change : all, all };
  return mine;
}

export function accountOf({ provider, projectId, accountId }: PresentationAccount): CachedAccount {
  const identity = [1, provider, projectId, accountId];
  const text = JSON.stringify(identity);
  const known = accounts.get(text);
  if (known) return known;
  const turns = { change: Promise.resolve(), all: Promise.resolve() };
  const account = { partition: digestOf(identity), isQuarantined: false, turns };
  accounts.set(text, account);
  return account;
}

function tell(lease: OpenLease, event: PresentationEvent): void {
  for (const listener of [...lease.listeners]) {
    try {
      listener(Object.freeze(event));
    } catch {
      // What one listener does must not keep the others from hearing.
    }
  }
}

export function announce(event: PresentationEvent, isMeant: (lease: OpenLease) => boolean): void {
  for (const lease of [...openLeases].filter(isMeant)) tell(lease, event);
}

export function endLeases(
  type: 'purged' | 'retired',
  isMeant: (lease: OpenLease) => boolean,
): void {
  for (const lease of [...openLeases].filter(isMeant)) {
    openLeases.delete(lease);
    tell(lease, { type, domain: null, key: null });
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
