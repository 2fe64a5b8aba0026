/*
 * Picks the company or worker record behind the active context and derives from it a name that is
 * never empty and a portrait id that may be null.
 */
import type { UserContextValue } from '#core/identity/userContext.ts';

interface ActiveProfile {
  displayName: string;
  avatarAssetId: string | null;
}

/** The name and portrait of whoever the person acts as. */
export function activeProfile({
  activeContext,
  workerProfile,
  companies,
}: Pick<UserContextValue, 'activeContext' | 'workerProfile' | 'companies'>): ActiveProfile {
  const asCompany = activeContext.context_type === 'company';
  // Stays undefined if the active company is not in the list; the name then ends at 'Azienda'.
  const company = companies.find(({ id }) => id === activeContext.context_id);
  const record = asCompany ? company : workerProfile;
  const ownAsset = asCompany ? company?.logo_asset_id : workerProfile?.profile_image_asset_id;
  // Names use ||, so an empty one falls through to the next; portrait ids use ??, so only null or
  // undefined does.
  return {
    displayName:
      (record?.full_name as string | null) ||
      record?.name ||
      record?.alias ||
      (asCompany ? 'Azienda' : 'Lavoratore'),
    avatarAssetId: activeContext.avatar_asset_id ?? ownAsset ?? null,
  };
}
