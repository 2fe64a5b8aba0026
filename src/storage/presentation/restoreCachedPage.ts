/*
 * Turns what the device keeps under one request into a page that can be drawn at once. The stored
 * value is proved by the rule of its domain and cut to what fits on the screen; then its pictures
 * are fetched and decoded side by side, and showablePart() keeps, shortens or refuses the page.
 * Waits lie between these steps, so whether the page is still wanted is asked again after them. A
 * failure on the way gives null and releases the pictures read so far.
 */
import { codeError } from '#core/data/errors.ts';
import type {
  LocalImageCache,
  LocalImageResource,
  LocalImageResult,
  PresentationLease,
} from '#core/identity/screenRuntime.ts';
import { dayMs } from '#core/data/time.ts';
import { type PresentationScope, presentationCacheLimits } from '../cache/cache.records.ts';
import { createLocalImageCache, localImageKey } from '../images/localImageCache.ts';
import { restoreHomeSnapshot } from '../snapshots/homeSnapshot.ts';
import type { ScreenSnapshot } from '../snapshots/screens.records.ts';
import { onScreenPart, pageImages, showablePart } from './pageImages.ts';
import type { PageRequest, RestoredPage } from './presentation.records.ts';

interface RestoreOptions {
  lease: PresentationLease;
  request: PageRequest;
  scope: PresentationScope;
  isCurrent(): boolean;
  /** Pictures of whoever acts, already in memory or about to be needed by the live page. */
  ownImages?: LocalImageCache | null;
  decode?(url: string): Promise<void>;
}

/** A page from the device with every picture that it shows, or nothing at all. Never rejects. */
export async function restoreCachedPage(options: RestoreOptions): Promise<RestoredPage | null> {
  const { lease, request, scope, isCurrent, decode = preloadImage } = options;
  let reader: LocalImageCache | null = null;
  try {
    const stored = await lease.read(request);
    if (!stored || !('value' in stored) || !isCurrent()) return null;
    const whole = await restoreSnapshot(stored.value, request, scope);
    if (!whole || !isCurrent()) return null;
    const copy = onScreenPart(whole);

    const longest = request.domain === 'profile-owner' ? 7 * dayMs : dayMs;
    // The earlier end wins. A copy that the cache would keep for three days ends after one as
    // Home, but lasts the three as `profile-owner`, whose limit is seven.
    let expiresAt = Math.min(stored.expiresAt, stored.storedAt + longest);
    // Reads `expiresAt` anew at each call, so it follows when a picture shortens it below.
    const isLive = () => isCurrent() && Date.now() < expiresAt;
    // The same picture may stand in several places: it is fetched once and entered under each
    // name.
    const wanted = Map.groupBy(pageImages(copy), ({ resource }) => localImageKey(resource));
    reader = createLocalImageCache(lease, {
      binding: scope,
      isCurrent: isLive,
      maxEntries: presentationCacheLimits.maxEntries,
      allowSnapshotPresentation: (resource) => isLive() && wanted.has(localImageKey(resource)),
    });

    const snapshotImages = reader;
    let ownImages = request.domain === 'profile-owner' ? options.ownImages : null;
    const find = async (resource: LocalImageResource): Promise<LocalImageResult> => {
      const own = await ownImages?.getOwnPresentation({ resource }).catch(() => null);
      if (own) return own;
      // By now every search has asked `ownImages`, since they all start before the first answer.
      // Null records that one was missing, and ownImagesReady becomes false.
      ownImages = null;
      const image = await snapshotImages.getSnapshotPresentation({ resource });
      if (!image) throw codeError('CACHED_PAGE_MEDIA_MISSING');
      return image;
    };
    const found = new Map<string, LocalImageResult>();
    // One failed picture must not stop the others: Home may still be shown up to the post that
    // lacks it.
    await Promise.allSettled(
      Array.from(wanted.values(), async (places) => {
        const image = await find(places[0]!.resource);
        // Before the names are entered, so a picture that cannot be decoded counts as missing.
        await decode(image.url);
        for (const { name } of places) found.set(name, image);
      }),
    );
    const page = showablePart(copy, found);
    if (!page) throw codeError('CACHED_PAGE_MEDIA_MISSING');

    const images = new Map<string, string>();
    for (const { name } of pageImages(page)) {
      const image = found.get(name)!;
      images.set(name, image.url);
      // The page ends with the first of its pictures to expire; one without an end of its own
      // changes nothing.
      expiresAt = Math.min(expiresAt, image.expiresAt ?? expiresAt);
    }
    if (!isLive()) throw codeError('CACHED_PAGE_RETIRED');
    const ownImagesReady = Boolean(ownImages);
    // From here the caller owns the pictures and has to call dispose().
    const { peekImage, dispose } = snapshotImages;
    return { page, images, expiresAt, ownImagesReady, peekImage, dispose };
  } catch {
    // Still null when the copy itself was missing or refused; then there is nothing to release.
    reader?.dispose();
    return null;
  }
}

export async function preloadImage(url: string): Promise<void> {
  const image = new Image();
  const loaded = new Promise((resolve, reject) => {
    image.addEventListener('load', resolve);
    image.addEventListener('error', () => reject(codeError('CACHED_IMAGE_UNAVAILABLE')));
  });
  image.src = url;
  await loaded;
  // The picture is there; some engines refuse to decode what they can draw.
  await image.decode().catch(() => {});
}

async function restoreSnapshot(
  value: unknown,
  request: PageRequest,
  { contextType, contextId }: PresentationScope,
): Promise<ScreenSnapshot | null> {
  const scope = { context_type: contextType, context_id: contextId };
  if (request.domain === 'home') {
    const home = restoreHomeSnapshot(value, scope);
    // A Home without its frame counts as no copy.
    return home?.frame ? home : null;
  }
  // Most starts lead to Home, and need no more than that.
  const { restoreOtherPage } = await import('./restoreOtherPage.ts');
  return restoreOtherPage(value, request, scope);
}
