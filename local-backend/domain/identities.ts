import type { ContextType } from '#core/scope.ts';
import type { Database } from '../core/database.ts';

/** What everybody may know of a worker or company, for authors, lists and search results. */
export interface IdentityCard {
  type: ContextType;
  id: string;
  name: string;
  alias: string | null;
  headline: string | null;
  city: string | null;
  avatarAssetId: string | null;
}

const cards = `
  SELECT p.*, alias.alias FROM (
    SELECT 'worker' AS type, id, full_name AS name, headline, city,
      profile_image_asset_id AS avatarAssetId FROM worker
    UNION ALL
    SELECT 'company', id, name, headline, city, logo_asset_id FROM company
  ) p LEFT JOIN alias ON context_type = p.type AND context_id = p.id`;

export function identityCard(db: Database, type: ContextType, id: string): IdentityCard | null {
  return db.get<IdentityCard>(`${cards} WHERE p.type = ? AND p.id = ?`, type, id) ?? null;
}

/** The cards of many ids at once, by id. Ids of workers and companies never coincide. */
export function identityCards(db: Database, ids: readonly string[]): Map<string, IdentityCard> {
  const found = db.all<IdentityCard>(
    `${cards} WHERE p.id IN (SELECT value FROM json_each(?))`,
    ids,
  );
  return new Map(found.map((card) => [card.id, card]));
}
