/*
 * Gives out private pictures as blob addresses, looking in memory first, then at what a saved page
 * already shows, then in the device store, and downloading last. `begin` opens each read with a
 * key and the key's generation; the read checks these again after its waits, so work that `forget`
 * or `dispose` overtook ends with an error instead of a picture. The entry points differ in who
 * must agree: the binding for own pictures, the saved page for snapshots, the backend for
 * `resolveAuthorized`. If a local copy cannot be had after the backend's yes, the network address
 * is returned.
 */
import { codeError, errorCode } from '#core/data/errors.ts';
import { isRefusedMedia } from '#core/data/refusals.ts';
import { unwrapDataOrEmpty } from '#core/identity/identity.ts';
import { isSecureAddress } from '#core/routing/address.ts';
import type {
  LocalImageCache,
  LocalImageResource,
  LocalImageResult,
  PresentationLease,
} from '#core/identity/screenRuntime.ts';
import { dayMs } from '#core/data/time.ts';
import { detectImageType, presentationCacheLimits } from '../cache/cache.records.ts';
import { downloadImage, type FetchImage } from './downloadImage.ts';
import { createHeldImages, type HeldImageOptions, localResult } from './heldImages.ts';
import { readLeaseMedia } from './leaseReads.ts';
import {
  boundContext,
  type ImageBinding,
  isOwnImage,
  localImageKey,
  localImageTypes,
} from './localImage.records.ts';

export { localImageKey } from './localImage.records.ts';

/**
 * `resolveAuthorized` compares with this code to tell a read that was overtaken, which must fail,
 * from a failed download, which falls back to the network address.
 */
const retiredCode = 'LOCAL_IMAGE_READER_RETIRED';

interface LocalImageOptions extends Partial<HeldImageOptions> {
  binding: ImageBinding;
  isCurrent(): boolean;
  /** Whether own pictures may be shown from the device without asking the backend. */
  allowOwnCache?(): boolean;
  /** Whether this picture belongs to a saved page that is being shown. */
  allowSnapshotPresentation?(resource: LocalImageResource): boolean;
  /** The same picture where a saved page holds it: it need not be read and decrypted again. */
  findShown?(resource: LocalImageResource): LocalImageResult | null;
  fetchImage?: FetchImage;
  now?(): number;
}

/** One caller's interest in a picture. */
interface Read {
  resource: LocalImageResource;
  key: string;
  /** Throws when this work on the picture is no longer wanted by the cache, or by the caller. */
  assertLive(): void;
  /**
   * Also runs the caller's own check. A shared download uses `assertLive` alone, so that one
   * caller who leaves does not end it for the others.
   */
  assertCurrent(): void;
}

/**
 * Private pictures of one account and context. A picture of somebody else is shown from the device
 * only after the backend said yes again, or as part of a saved page.
 */
export function createLocalImageCache(
  lease: PresentationLease,
  {
    binding,
    isCurrent,
    allowOwnCache = () => false,
    allowSnapshotPresentation = () => false,
    findShown = () => null,
    fetchImage = (url, init) => fetch(url, init),
    now = Date.now,
    maxEntries = 128,
    createUrl = (blob) => URL.createObjectURL(blob),
    revokeUrl = (url) => URL.revokeObjectURL(url),
    shownUrls = urlsOfPage,
  }: LocalImageOptions,
): LocalImageCache {
  if (!binding.accountId || !boundContext(binding)) throw codeError('LOCAL_IMAGE_SCOPE_REQUIRED');
  // Written as a negation so that NaN is refused too.
  if (!(maxEntries >= 1 && maxEntries <= presentationCacheLimits.maxEntries)) {
    throw codeError('LOCAL_IMAGE_ENTRY_LIMIT_REQUIRED');
  }
  const bindingKey = JSON.stringify([binding.accountId, binding.contextType, binding.contextId]);
  const held = createHeldImages({ maxEntries, createUrl, revokeUrl, shownUrls });
  const downloads = new Map<string, Promise<LocalImageResult>>();
  // A key that is absent counts as 0. Numbers only go up and entries stay, so a read from before a
  // `forget` can never match again.
  const generations = new Map<string, number>();
  const generationOf = (key: string) => generations.get(key) ?? 0;
  let disposed = false;
  const isLive = () => !disposed && isCurrent();

  function begin(resource: LocalImageResource, assertCurrent?: () => void): Read {
    const key = localImageKey(resource);
    const generation = generationOf(key);
    const assertLive = () => {
      if (!isLive() || generationOf(key) !== generation) throw codeError(retiredCode);
    };
    const read = {
      resource,
      key,
      assertLive,
      assertCurrent() {
        assertLive();
        assertCurrent?.();
      },
    };
    read.assertCurrent();
    return read;
  }

  /** What is known of the picture goes, and work that began before counts for nothing. */
  async function forget(key: string): Promise<void> {
    // These three steps run before the first wait, so a read that begins right after the call,
    // without awaiting it, finds neither the old picture in memory nor the old download.
    generations.set(key, generationOf(key) + 1);
    downloads.delete(key);
    held.drop(key);
    await lease.remove({ domain: 'media', key });
  }

  function peek(resource: LocalImageResource, key: string): LocalImageResult | null {
    const image = isLive() ? held.use(key) : null;
    if (!image) return null;
    const mayShow =
      !image.presentationOnly ||
      isOwnImage(resource, binding) ||
      allowSnapshotPresentation(resource);
    // The start is included and the end is not: with 1000 and 5000, the times 1000 and 4999 pass,
    // 999 and 5000 do not. A picture that fails is dropped, which a clock set back also causes.
    if (mayShow && image.storedAt <= now() && now() < image.expiresAt) return localResult(image);
    held.drop(key);
    return null;
  }

  function hold(
    { key }: Read,
    bytes: Uint8Array<ArrayBuffer>,
    about: { mimeType: string; storedAt: number; expiresAt: number; presentationOnly: boolean },
  ): LocalImageResult | null {
    const toBlob = () => new Blob([bytes], { type: about.mimeType });
    const image = held.hold(key, { ...about, bytes: bytes.length }, toBlob);
    return image && localResult(image);
  }

  /** From memory or the device; `no room` when it is there but cannot be held. */
  async function load(
    read: Read,
    presentationOnly: boolean,
  ): Promise<LocalImageResult | 'no room' | null> {
    // The result carries the flag of this call, so after the backend's yes it is no longer
    // presentation only. The held entry keeps its own flag, and `peek` goes by that one.
    const peekAgain = () => {
      const known = peek(read.resource, read.key);
      return known && { ...known, presentationOnly };
    };
    const known = peekAgain();
    if (known) return known;
    const shown = findShown(read.resource);
    if (shown) {
      // Missing times become 0, so this result is returned once but `peek` finds the entry
      // expired.
      const { url, mimeType, storedAt = 0, expiresAt = 0 } = shown;
      // Its bytes count where they were read.
      const about = { url, mimeType, storedAt, expiresAt, bytes: 0, presentationOnly };
      return localResult(held.share(read.key, about));
    }
    const stored = readLeaseMedia(lease, bindingKey, read.key);
    const media = await stored.media;
    read.assertCurrent();
    // The bytes must look like the type they were stored under. `isCurrent` turns false when the
    // device was purged during the read.
    if (!media || !stored.isCurrent() || detectImageType(media.bytes) !== media.mimeType)
      return null;
    const { bytes, mimeType, storedAt, expiresAt } = media;
    if (!(storedAt <= now() && now() < expiresAt)) return null;
    const plain = await plainPicture(read.resource, mimeType, bytes);
    read.assertCurrent();
    // Another read may have put the picture in memory during the waits; using that one avoids a
    // second blob address for the same key.
    return (
      peekAgain() ??
      hold(read, plain, { mimeType, storedAt, expiresAt, presentationOnly }) ??
      'no room'
    );
  }

  async function loadPresentation(read: Read): Promise<LocalImageResult | null> {
    const found = await load(read, true);
    return found === 'no room' ? null : found;
  }

  async function download(read: Read, remote: LocalImageResult): Promise<LocalImageResult> {
    const { key, resource, assertLive } = read;
    const { mimeType } = remote;
    const bytes = await downloadImage(remote.url, mimeType, fetchImage, assertLive);
    const ttlMs = isOwnImage(resource, binding) ? 7 * dayMs : dayMs;
    // The original bytes are stored, so `plainPicture` runs again when they are loaded from the
    // device.
    const persisted = await lease.putMedia({ key, bytes, mimeType, ttlMs });
    const plain = await plainPicture(resource, mimeType, bytes);
    assertLive();
    const storedAt = now();
    const about = { mimeType, storedAt, expiresAt: storedAt + ttlMs, presentationOnly: false };
    return { ...(hold(read, plain, about) ?? remote), persisted };
  }

  /** Everybody who wants the picture now waits for the same bytes. */
  function downloadOnce(read: Read, remote: LocalImageResult): Promise<LocalImageResult> {
    const { key } = read;
    const joined = downloads.get(key);
    if (joined) return joined;
    const mine = download(read, remote).finally(() => {
      // After a `forget` a newer download may stand under this key, and the older one must not
      // remove it when it ends.
      if (downloads.get(key) === mine) downloads.delete(key);
    });
    downloads.set(key, mine);
    return mine;
  }

  return Object.freeze<LocalImageCache>({
    peekImage: (resource) => peek(resource, localImageKey(resource)),
    borrowImage: (resource) => (isLive() ? findShown(resource) : null),

    async getOwnPresentation({ resource, assertCurrent }) {
      const read = begin(resource, assertCurrent);
      return isOwnImage(resource, binding) ? loadPresentation(read) : null;
    },

    async getSnapshotPresentation({ resource, assertCurrent }) {
      begin(resource, assertCurrent);
      const mayShow = () => allowSnapshotPresentation(resource);
      if (!mayShow()) return null;
      // From here on the page is part of every check: if it goes away during the read, the call
      // throws, whereas a page not shown at the start gives null.
      const whileShown = begin(resource, () => {
        assertCurrent?.();
        if (!mayShow()) throw codeError('LOCAL_IMAGE_SNAPSHOT_RETIRED');
      });
      return loadPresentation(whileShown);
    },

    async resolveAuthorized({ resource, assertCurrent, authorize, expectedAccountId }) {
      const read = begin(resource, assertCurrent);
      if (expectedAccountId !== undefined && expectedAccountId !== binding.accountId) {
        throw codeError('LOCAL_IMAGE_ACCOUNT_MISMATCH');
      }
      if (isOwnImage(resource, binding) && allowOwnCache()) {
        // `no room` goes on to the backend, because only its reply brings an address that can be
        // shown.
        const own = await load(read, false);
        if (own && own !== 'no room') return own;
      }

      let reply: unknown;
      try {
        reply = await authorize();
      } catch (error) {
        // An overtaken read throws here, before its refusal can delete what a newer read has
        // stored.
        read.assertCurrent();
        if (isRefusedMedia(error)) await forget(read.key);
        throw error;
      }
      read.assertCurrent();
      const { success, ...grant } = unwrapDataOrEmpty(reply);
      const url = grant.signed_url || grant.url;
      // A reply without `success` passes; only an explicit false or an address that fails the
      // check refuses, and both remove the local copy.
      if (success === false || !isSecureAddress(url)) {
        await forget(read.key);
        throw codeError('LOCAL_IMAGE_AUTHORIZATION_DENIED', { status: 403 });
      }
      const type = grant.mime_type || grant.mimeType;
      const mimeType = typeof type === 'string' ? type : '';
      const remote = { url, mimeType, local: false, presentationOnly: false };
      if (!localImageTypes.has(mimeType)) return remote;

      const kept = await load(read, false);
      if (kept) return kept === 'no room' ? remote : kept;
      try {
        const result = await downloadOnce(read, remote);
        read.assertCurrent();
        return result;
      } catch (error) {
        read.assertCurrent();
        if (errorCode(error) === retiredCode) throw error;
        return remote;
      }
    },

    invalidateImage: (resource) => forget(localImageKey(resource)),

    dispose() {
      // Set first, so that downloads still running fail at `assertLive` instead of adding to the
      // cleared memory.
      disposed = true;
      held.clear();
      downloads.clear();
    },
  });
}

/** Few portraits hold a second picture, so what takes it out is fetched for the first that does. */
async function plainPicture(
  { kind }: LocalImageResource,
  mimeType: string,
  bytes: Uint8Array<ArrayBuffer>,
): Promise<Uint8Array<ArrayBuffer>> {
  const isPortrait = kind === 'identity' && mimeType === 'image/jpeg';
  // Latin1 turns each byte into one character, so the marker can be searched for in binary data.
  if (!isPortrait || !new TextDecoder('latin1').decode(bytes).includes('MPF\0')) return bytes;
  // If the module cannot be loaded, the picture is shown with its bytes unchanged.
  const code = await import('./gainMap.ts').catch(() => null);
  return code?.stripHdrGainMap(bytes) ?? bytes;
}

function urlsOfPage(): ReadonlySet<string> {
  const shown = document.querySelectorAll('[src^="blob:"], [poster^="blob:"]');
  return new Set(
    Array.from(shown, (element) => element.getAttribute('src') ?? element.getAttribute('poster')!),
  );
}
