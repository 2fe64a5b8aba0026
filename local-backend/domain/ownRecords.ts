/*
 * Reads an account's own worker profile and the companies it belongs to, and turns stored values
 * into the client's: visibility from JSON text, `is_public` from a number to a boolean. Both
 * functions spread the row, so a column added to a SELECT reaches the client too.
 */
import type { Visibility } from '#core/identity/userContext.ts';
import type { Database } from '../core/database.ts';

interface OwnRow {
  id: string;
  alias: string;
  headline: string | null;
  city: string | null;
  visibility: string;
  revision: number;
}

interface WorkerRow extends OwnRow {
  full_name: string;
  professional_mode: string;
  profile_image_asset_id: string | null;
  hourly_rate: number | null;
  is_public: number;
}

interface CompanyRow extends OwnRow {
  name: string;
  logo_asset_id: string | null;
}

const visibilityOf = ({ visibility }: OwnRow) =>
  JSON.parse(visibility) as Record<string, Visibility>;

/** What the application keeps of the account's own worker profile and companies. */
export function ownWorker(db: Database, accountId: string) {
  // The rate comes from a subquery, so a worker without a details row still appears, with a null
  // rate. The alias is an inner join: without one there is no row, and the result is null.
  const row = db.get<WorkerRow>(
    `SELECT id, full_name, alias, headline, headline AS job_title, city, professional_mode,
       profile_image_asset_id, visibility, is_public, revision,
       (SELECT flash_profile ->> 'hourly_rate' FROM worker_profile details
        WHERE details.id = worker.id) AS hourly_rate
     FROM worker JOIN alias ON context_type = 'worker' AND context_id = id WHERE account_id = ?`,
    accountId,
  );
  if (!row) return null;
  return {
    ...row,
    visibility: visibilityOf(row),
    is_public: row.is_public === 1,
  };
}

export function ownCompanies(db: Database, accountId: string) {
  // Membership in any role counts, not just ownership. The id settles the order of memberships
  // created at the same moment.
  const rows = db.all<CompanyRow>(
    `SELECT id, name, alias, headline, industry, city, logo_asset_id, lifecycle_state, visibility, revision
     FROM company JOIN alias ON context_type = 'company' AND context_id = id
     JOIN company_member m ON m.company_id = id
     WHERE m.account_id = ? ORDER BY m.created_at, id`,
    accountId,
  );
  return rows.map((row) => ({
    ...row,
    visibility: visibilityOf(row),
  }));
}
