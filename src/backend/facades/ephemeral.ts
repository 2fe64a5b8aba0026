/*
 * Builds the Reels service from the core operations and adds the two members for replacing a cover
 * when the adapter's flag is exactly true.
 */
import { exposeCapabilities, type Offered } from '../boundaries.ts';
import type { OperationOf } from '../manifest.ts';

type ReelMember = OperationOf<'reels.core'> | 'thumbnailReplacementEnabled' | 'replaceThumbnail';

/** Flash Reels; both members about a new cover exist only where the backend allows one. */
export function createReelServiceFacade<
  R extends { thumbnailReplacementEnabled?: boolean; replaceThumbnail?: unknown },
>(reels: R): Readonly<Offered<R, ReelMember>> {
  const operations = exposeCapabilities(reels, 'reels.core');
  // A missing flag counts as off, and a `replaceThumbnail` without it stays hidden.
  if (reels.thumbnailReplacementEnabled !== true) return operations as Offered<R, ReelMember>;
  // A flag without its operation fails while the service is built, not when somebody picks a
  // cover.
  if (typeof reels.replaceThumbnail !== 'function') {
    throw new Error('REEL_THUMBNAIL_REPLACEMENT_REQUIRED');
  }
  const { replaceThumbnail, thumbnailReplacementEnabled } = reels;
  const replacement = { replaceThumbnail, thumbnailReplacementEnabled };
  return Object.freeze({ ...operations, ...replacement }) as Offered<R, ReelMember>;
}
