import type { ContextType } from '#core/identity/scope.ts';
import type { Database } from '../core/database.ts';
import { asTitle } from './texts.ts';

/** What everybody may know of a worker or company, for authors, lists and search results. */
export interface IdentityCard {
  type: ContextType;
  id: string;
  name: string;
  alias: string | null;
  /** What kind of profile it is, such as "Freelance". */
  label: string;
  headline: string | null;
  city: string | null;
  avatarAssetId: string | null;
}

/** The portrait of a row of `worker`, where everybody may see it. */
export const openPortrait =
  'iif(is_public AND professional_avatar_visible, profile_image_asset_id, NULL)';

const cards = `
  SELECT p.*, alias.alias FROM (
    SELECT 'worker' AS type, id, full_name AS name,
      CASE professional_mode WHEN 'freelance' THEN 'Freelance'
        WHEN 'professional' THEN 'Libero professionista' ELSE 'Lavoratore' END AS label,
      headline, city,
      ${openPortrait} AS avatarAssetId
    FROM worker
    UNION ALL
    SELECT 'company', id, name, 'Azienda', headline, city, logo_asset_id FROM company
    WHERE lifecycle_state = 'active'
    UNION ALL
    SELECT 'company', id, name, 'Azienda', NULL, NULL, NULL FROM company
    WHERE lifecycle_state <> 'active'
  ) p LEFT JOIN alias ON context_type = p.type AND context_id = p.id`;

/** Stored names may hold marks for which clients refuse the whole list, or nothing else. */
const named = (card: IdentityCard) => ({
  ...card,
  name: asTitle(card.name) || (card.type === 'company' ? 'Azienda' : 'Utente'),
});

export function identityCard(db: Database, type: ContextType, id: string): IdentityCard | null {
  const found = db.get<IdentityCard>(`${cards} WHERE p.type = ? AND p.id = ?`, type, id);
  return found ? named(found) : null;
}

/** Neither erased nor closed. */
export const isPresent = (db: Database, id: string) =>
  db.get(
    `SELECT 1 FROM worker WHERE id = ?1 AND account_id IS NOT NULL
     UNION ALL SELECT 1 FROM company WHERE id = ?1 AND lifecycle_state <> 'closed'`,
    id,
  ) !== undefined;

/** The cards of many ids at once, by id. Ids of workers and companies never coincide. */
export function identityCards(db: Database, ids: readonly string[]): Map<string, IdentityCard> {
  const found = db.all<IdentityCard>(
    `${cards} WHERE p.id IN (SELECT value FROM json_each(?))`,
    ids,
  );
  return new Map(found.map((card) => [card.id, named(card)]));
}
