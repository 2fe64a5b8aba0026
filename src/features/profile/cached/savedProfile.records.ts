/*
 * Reduces live profile data to a versioned snapshot, and checks a stored one before it is used
 * again. Building picks the fields through `savedWorker` or `savedCompany`. Restoring sends the
 * stored value through that same builder and hands both to `provenBy`, so one definition of a
 * valid copy serves both directions. Whatever does not fit gives null, not an error.
 */
import { isPlainDataObject, isRecord } from '#core/data/guards.ts';
import { type ContextType, isContextType } from '#core/identity/scope.ts';
import { savedCompany } from '#features/company-profile/page/savedCompany.records.ts';
import { provenBy } from '#storage/snapshots/fields.ts';
import type { PlainValue } from '#storage/snapshots/savedRow.ts';
import { savedSections, savedWorker } from '#features/worker-profile/page/savedWorker.records.ts';

type ProfileRow = Record<string, PlainValue>;

/** Also what the owner sees of their page as a visitor. */
export interface OwnerProfileSnapshot {
  version: 1;
  kind: ContextType;
  profile: ProfileRow;
  sections: Record<string, ProfileRow[]>;
}

/** `source` holds the live data: `profile` of a worker, `company` of a company, and `sections`. */
export function buildOwnerProfileSnapshot(
  kind: ContextType,
  source: unknown,
): OwnerProfileSnapshot | null {
  if (!isPlainDataObject(source)) return null;
  const profile = kind === 'worker' ? source.profile : source.company;
  if (!isPlainDataObject(profile)) return null;
  const { id } = profile;
  // The id must be a string of 1 to 120 characters: 120 still passes, 121 gives null.
  if (typeof id !== 'string' || !id || id.length > 120) return null;
  return kind === 'worker'
    ? {
        version: 1,
        kind,
        profile: savedWorker(profile)!,
        sections: savedSections(profile, source.sections),
      }
    : { version: 1, kind, profile: savedCompany(profile)!, sections: {} };
}

/**
 * The hook stores the copy under its kind alone, so the id decides here whether it belongs to the
 * profile that is asked for.
 */
export function restoreOwnerProfileSnapshot(
  value: unknown,
  kind: unknown,
  profileId: string,
): OwnerProfileSnapshot | null {
  if (!isPlainDataObject(value) || !isContextType(kind)) return null;
  const { profile, sections } = value;
  if (!isRecord(profile) || profile.id !== profileId) return null;
  // Puts the row back under the name that the builder reads: for a company, `{ company: profile,
  // sections }`.
  const source = { [kind === 'worker' ? 'profile' : 'company']: profile, sections };
  return provenBy(value, buildOwnerProfileSnapshot(kind, source));
}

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
  // Only null and undefined stay without an id; a numeric 42 becomes '42'.
  return { avatar: avatar?.toString(), cover: cover?.toString() };
}
