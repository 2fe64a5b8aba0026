/*
 * Finds which avatar and cover a snapshot refers to, choosing the members as `CachedProfileView`
 * does, so the two must change together.
 */
import type { OwnerProfileSnapshot } from '#storage/snapshots/screens.records.ts';

export interface ProfileImages {
  avatar?: string | undefined;
  cover?: string | undefined;
}

/** The ids of the pictures that a saved profile needs. */
export function assetsOfCopy({ kind, profile }: OwnerProfileSnapshot): ProfileImages {
  const [avatar, cover] =
    kind === 'company'
      ? [profile.logo_asset_id, profile.cover_asset_id]
      : [profile.profile_image_asset_id, profile.cover_image_asset_id];
  // An absent id stays undefined, so no picture is asked for.
  return { avatar: avatar?.toString(), cover: cover?.toString() };
}
