import type { PresentationLease, StoredMedia } from '#core/identity/screenRuntime.ts';

interface LeaseReads {
  /** Replaced when what is being read may be gone: late answers then count for nothing. */
  flights: Map<string, Promise<StoredMedia | null>>;
}

/** All image caches over one lease share its reads, so that no picture is decrypted twice. */
const readsOf = new WeakMap<PresentationLease, LeaseReads>();

function openReads(lease: PresentationLease): LeaseReads {
  const reads: LeaseReads = { flights: new Map() };
  readsOf.set(lease, reads);
  const leave = lease.subscribe(({ type, domain }) => {
    const hasEnded = type === 'purged' || type === 'retired';
    if (hasEnded || (type === 'removed' && domain === 'media')) reads.flights = new Map();
    if (!hasEnded) return;
    readsOf.delete(lease);
    leave();
  });
  return reads;
}

/** Ask `isCurrent` again before the picture is used. */
export function readLeaseMedia(lease: PresentationLease, bindingKey: string, key: string) {
  const reads = readsOf.get(lease) ?? openReads(lease);
  const { flights } = reads;
  const name = JSON.stringify([bindingKey, key]);
  const isCurrent = () => reads.flights === flights;
  let media = flights.get(name);
  if (!media) {
    media = Promise.resolve()
      .then(() => (isCurrent() ? lease.getMedia({ key }) : null))
      .finally(() => flights.delete(name));
    flights.set(name, media);
  }
  return { media, isCurrent };
}
