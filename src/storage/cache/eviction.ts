import type { PresentationCacheLimits, PresentationIndexEntry } from './cache.records.ts';

/**
 * What must go so that a record fits; null when it never will. Images go first: they come back by
 * themselves, while without its snapshots the next start would paint nothing.
 */
export function findEvicted(
  entries: readonly PresentationIndexEntry[],
  record: PresentationIndexEntry,
  limits: PresentationCacheLimits,
): PresentationIndexEntry[] | null {
  const others = entries.filter(({ key }) => key !== record.key);
  const evicted = others.filter(({ expiresAt }) => expiresAt <= record.storedAt);
  const isSnapshot = ({ domain }: PresentationIndexEntry) => Number(domain !== 'media');
  const kept = others
    .filter(({ expiresAt }) => expiresAt > record.storedAt)
    .sort((a, b) => isSnapshot(a) - isSnapshot(b) || a.storedAt - b.storedAt);
  let bytes = kept.reduce((sum, entry) => sum + entry.bytes, record.bytes);
  while (kept.length + 1 > limits.maxEntries || bytes > limits.maxAccountBytes) {
    const next = kept.shift();
    if (!next) return null;
    bytes -= next.bytes;
    evicted.push(next);
  }
  return evicted;
}
