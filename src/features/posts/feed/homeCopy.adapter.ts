import type { PresentationLease } from '#core/identity/screenRuntime.ts';
import { dayMs } from '#core/data/time.ts';
import type { FeedTab } from './feedQueries.adapter.ts';

const entry = (tab: FeedTab) => ({ domain: 'home', key: tab });

/** Keeps what Home shows on the device, so that the next start can paint it at once. */
export function writeHomeCopy(lease: PresentationLease, tab: FeedTab, value: object) {
  return lease.write({ ...entry(tab), value, ttlMs: dayMs });
}

export function removeHomeCopy(lease: PresentationLease, tab: FeedTab) {
  return lease.remove(entry(tab));
}

/** What was kept, not checked yet; null when there is nothing or it is too old. */
export async function readHomeCopy(lease: PresentationLease, tab: FeedTab): Promise<unknown> {
  const stored = await lease.read(entry(tab));
  return stored && 'value' in stored && stored.expiresAt > Date.now() ? stored.value : null;
}
