import type { Visibility } from '#core/userContext.ts';
import type { Database } from '../core/database.ts';

interface OwnRecord {
  id: string;
  alias: string;
  headline: string | null;
  city: string | null;
  visibility: Record<string, Visibility>;
  revision: number;
}

interface OwnWorker extends OwnRecord {
  full_name: string;
  professional_mode: string;
  profile_image_asset_id: string | null;
  is_public: boolean;
}

interface OwnCompany extends OwnRecord {
  name: string;
  logo_asset_id: string | null;
}

type Raw<T extends OwnRecord> = Omit<T, 'visibility'> & { visibility: string };

const readable = <T extends { visibility: string }>(row: T) => ({
  ...row,
  visibility: JSON.parse(row.visibility) as OwnRecord['visibility'],
});

/** The records that the application keeps of the account's own worker profile and companies. */
export function ownWorker(db: Database, accountId: string): OwnWorker | null {
  const row = db.get<Omit<Raw<OwnWorker>, 'is_public'> & { is_public: number }>(
    `SELECT id, full_name, alias, headline, city, professional_mode, profile_image_asset_id,
       visibility, is_public, revision
     FROM worker JOIN alias ON context_type = 'worker' AND context_id = id WHERE account_id = ?`,
    accountId,
  );
  return row ? { ...readable(row), is_public: row.is_public === 1 } : null;
}

export function ownCompanies(db: Database, accountId: string): OwnCompany[] {
  return db
    .all<Raw<OwnCompany>>(
      `SELECT id, name, alias, headline, city, logo_asset_id, visibility, revision
       FROM company JOIN alias ON context_type = 'company' AND context_id = id
       JOIN company_member m ON m.company_id = id
       WHERE m.account_id = ? ORDER BY m.created_at, id`,
      accountId,
    )
    .map(readable);
}
