import type { Database } from '../../core/database.ts';
import { assetsOf, profileDetails } from './profiles.ts';
import type { Sight } from './sight.ts';

/** The asset ids of the portrait and the cover that a viewer gets. */
export function picturesOf(db: Database, workerId: string, sight: Sight) {
  const { portrait, cover } = db.get<Record<'portrait' | 'cover', string | null>>(
    'SELECT profile_image_asset_id AS portrait, cover_asset_id AS cover FROM worker WHERE id = ?',
    workerId,
  )!;
  return { portrait: sight.portrait ? portrait : null, cover };
}

/** Whether a viewer may open one of a worker's uploads. Documents are the owner's alone. */
export function mayOpenAsset(db: Database, workerId: string, sight: Sight, assetId: string) {
  if (Object.values(picturesOf(db, workerId, sight)).includes(assetId)) return true;
  const details = profileDetails(db, workerId)!;
  if (sight.standing === 'owner') return assetsOf(details).includes(assetId);
  const { portfolio_items: projects } = details;
  return sight.sections.portfolio && projects.some((item) => item.image_asset_id === assetId);
}
