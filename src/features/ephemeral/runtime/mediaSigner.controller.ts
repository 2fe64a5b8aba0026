import { actingOf, asViewer } from '#core/identity/actingScope.ts';
import type { LocalImageCache } from '#core/identity/screenRuntime.ts';
import { type MediaItem, toReelCoverImageResource } from '../adapter/content.records.ts';
import type { CreatorOptions } from '../adapter/creator.controller.ts';
import type { SignedMedia } from '../adapter/ephemeralReplies.records.ts';
import type { EphemeralKind } from '../adapter/presentation.records.ts';

export interface MediaFile {
  kind: EphemeralKind;
  item: MediaItem;
  assetId: string;
}

export interface MediaAddress {
  url: string;
  type: 'image' | 'video';
  /** On the monotonic clock; infinite for a copy on the device. */
  expiresAt: number;
}

interface Grant {
  reply: SignedMedia;
  expiresAt: number;
}

/** An address with less time left is not handed out again. */
const shortestReuseMs = 20_000;

/**
 * Addresses for the files of stories and Reels. Preload, bubble and viewer get the same one, so
 * the picture that a bubble has loaded is in the browser's cache when the viewer opens.
 */
export function createMediaSigner(
  { storyService, reelService, binding }: CreatorOptions,
  localImages: LocalImageCache | null,
) {
  const grants = new Map<string, Promise<Grant>>();
  const keyOf = ({ item, assetId }: MediaFile) => `${item.id}:${assetId}`;

  async function request({ kind, item, assetId }: MediaFile): Promise<Grant> {
    const askedAt = performance.now();
    const reply = await (kind === 'story' ? storyService : reelService).getMediaUrl({
      id: assetId,
      content_id: item.id!,
      ...asViewer(actingOf(binding)),
    });
    return { reply, expiresAt: askedAt + reply.expires_in * 1000 };
  }

  function grantOf(file: MediaFile): Promise<Grant> {
    const key = keyOf(file);
    const known = grants.get(key);
    if (known) return known;
    const grant = request(file);
    const forget = () => grants.get(key) === grant && grants.delete(key);
    grants.set(key, grant);
    grant.then(
      ({ expiresAt }) => setTimeout(forget, expiresAt - performance.now() - shortestReuseMs),
      forget,
    );
    return grant;
  }

  async function resolve(file: MediaFile, assertCurrent: () => void): Promise<MediaAddress> {
    assertCurrent();
    const isCover = file.kind === 'reel' && file.assetId === file.item.media_ids?.[1];
    const resource = isCover ? toReelCoverImageResource(file.item) : null;
    const copy =
      resource &&
      (await localImages?.resolveAuthorized({
        resource,
        authorize: async () => (await grantOf(file)).reply,
        expectedAccountId: binding.accountId,
        assertCurrent,
      }));
    if (copy?.local) return { url: copy.url, type: 'image', expiresAt: Infinity };
    const { reply, expiresAt } = await grantOf(file);
    assertCurrent();
    const type = reply.mime_type.startsWith('video/') ? 'video' : 'image';
    return { url: reply.signed_url, type, expiresAt };
  }

  return Object.freeze({
    resolve,
    /** After an address failed: the next one is a new one. */
    forget: (file: MediaFile) => void grants.delete(keyOf(file)),
    clear: () => grants.clear(),
  });
}
