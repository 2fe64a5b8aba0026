import { dayMs } from '#core/data/time.ts';
import type { PresentationLease } from '#core/identity/screenRuntime.ts';

const keyOf = (messageId: string) => `unsent message ${messageId}`;

/**
 * The photo of a message that waits, among the pictures that the device keeps encrypted for this profile: for as
 * long as there is room, and not after a sign-out. Sound has no place there.
 */
export async function keepPhoto(cache: PresentationLease, messageId: string, photo: Blob) {
  const bytes = new Uint8Array(await photo.arrayBuffer());
  await cache.putMedia({ key: keyOf(messageId), bytes, mimeType: photo.type, ttlMs: 7 * dayMs });
}

export async function findPhoto(cache: PresentationLease, messageId: string): Promise<Blob | null> {
  const found = await cache.getMedia({ key: keyOf(messageId) });
  return found && new Blob([found.bytes], { type: found.mimeType });
}

export const forgetPhoto = (cache: PresentationLease, messageId: string) =>
  cache.remove({ domain: 'media', key: keyOf(messageId) });
