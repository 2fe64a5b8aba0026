import type { LocalImageResult } from '#core/identity/screenRuntime.ts';
import { presentationCacheLimits } from '../cache/cache.records.ts';

interface HeldImage {
  url: string;
  mimeType: string;
  bytes: number;
  storedAt: number;
  expiresAt: number;
  /** Came from the device without a fresh authorisation. */
  presentationOnly: boolean;
}

export interface HeldImageOptions {
  maxEntries: number;
  createUrl(blob: Blob): string;
  revokeUrl(url: string): void;
  /** The object addresses that the page shows now; a revoked one could not be drawn again. */
  shownUrls(): ReadonlySet<string>;
}

/** How many caches hold an address besides the one that made it: the last one revokes it. */
const sharers = new Map<string, number>();

/** Object addresses within a budget. Where it runs out, the longest unused picture goes. */
export function createHeldImages(options: HeldImageOptions) {
  const { maxEntries, createUrl, revokeUrl, shownUrls } = options;
  /** The least recently used first. */
  const images = new Map<string, HeldImage>();

  function drop(key: string): void {
    const image = images.get(key);
    if (!image) return;
    images.delete(key);
    const others = sharers.get(image.url) ?? 0;
    if (!others) revokeUrl(image.url);
    else if (others === 1) sharers.delete(image.url);
    else sharers.set(image.url, others - 1);
  }

  /** False when everything that could go is on screen. */
  function makeRoom(key: string, bytes: number): boolean {
    const others = [...images].filter(([other]) => other !== key);
    let count = others.length;
    let total = others.reduce((sum, [, image]) => sum + image.bytes, bytes);
    const isFull = () => count >= maxEntries || total > presentationCacheLimits.maxAccountBytes;
    if (!isFull()) return true;
    const shown = shownUrls();
    const leaving: string[] = [];
    for (const [other, image] of others) {
      if (shown.has(image.url)) continue;
      leaving.push(other);
      count -= 1;
      total -= image.bytes;
      if (!isFull()) break;
    }
    if (isFull()) return false;
    for (const other of leaving) drop(other);
    return true;
  }

  return {
    use(key: string): HeldImage | null {
      const image = images.get(key);
      if (!image) return null;
      images.delete(key);
      images.set(key, image);
      return image;
    },
    /** Null when there is no room. */
    hold(key: string, image: Omit<HeldImage, 'url'>, blob: () => Blob): HeldImage | null {
      if (!makeRoom(key, image.bytes)) return null;
      const held = { ...image, url: createUrl(blob()) };
      drop(key);
      images.set(key, held);
      return held;
    },
    /** Holds what another cache of the page has too. Under its address the picture is drawn at once. */
    share(key: string, image: HeldImage): HeldImage {
      sharers.set(image.url, (sharers.get(image.url) ?? 0) + 1);
      drop(key);
      images.set(key, image);
      return image;
    },
    drop,
    clear() {
      for (const key of [...images.keys()]) drop(key);
    },
  };
}

export function localResult(image: HeldImage): LocalImageResult {
  const { url, mimeType, presentationOnly, storedAt, expiresAt } = image;
  return { url, mimeType, local: true, presentationOnly, storedAt, expiresAt };
}
