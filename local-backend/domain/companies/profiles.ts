/*
 * Reads a company as it is stored and answers two yes-or-no questions about it, on its team and
 * its rest. The main read turns JSON texts and 0 or 1 columns into real values, and the exported
 * company type is derived from its result. Nothing is filtered by viewer here, so callers must do
 * that before they send anything out.
 */
import type { Visibility } from '#core/identity/userContext.ts';
import type { lifecycleStates } from '#features/company-profile/page/projection.records.ts';
import type { Database } from '../../core/database.ts';

/**
 * The row as the database gives it: `visibility`, `social_links` and `profile_layout` are still
 * JSON text, and the two `accepts_` columns are numbers.
 */
interface CompanyRow {
  id: string;
  name: string;
  alias: string | null;
  headline: string | null;
  city: string | null;
  logo_asset_id: string | null;
  cover_asset_id: string | null;
  revision: number;
  brand_revision: number;
  lifecycle_state: (typeof lifecycleStates)[number];
  verification_badge_status: 'none' | 'active' | 'suspended';
  /** Only while another name suspends the badge. */
  approved_name: string | null;
  description: string;
  culture_description: string;
  industry: string;
  employee_count: string;
  website: string;
  email: string;
  phone: string;
  address: string;
  vat_number: string;
  weekly_hiring_level: string;
  visibility: string;
  social_links: string;
  profile_layout: string;
  accepts_spontaneous_applications: number;
  accepts_collaboration_proposals: number;
}

/** All that is stored of a company, private data included. */
export function findCompany(db: Database, id: string) {
  // The left join keeps a company that has no alias; its `alias` is then null.
  const row = db.get<CompanyRow>(
    `SELECT company.*, alias FROM company
     LEFT JOIN alias ON context_type = 'company' AND context_id = id WHERE id = ?`,
    id,
  );
  // An unknown id gives undefined and parses nothing. For a found row, a text that is not valid
  // JSON throws.
  return (
    row && {
      ...row,
      visibility: JSON.parse(row.visibility) as Record<string, Visibility | undefined>,
      social_links: JSON.parse(row.social_links) as Record<string, string>,
      profile_layout: JSON.parse(row.profile_layout) as object,
      accepts_spontaneous_applications: row.accepts_spontaneous_applications === 1,
      accepts_collaboration_proposals: row.accepts_collaboration_proposals === 1,
    }
  );
}

export type Company = NonNullable<ReturnType<typeof findCompany>>;

/**
 * True for every role. Removed members are moved to a table of their own, so they do not count.
 */
export function isOfTeam(db: Database, companyId: string, accountId: string): boolean {
  const sql = 'SELECT 1 FROM company_member WHERE company_id = ? AND account_id = ?';
  return db.get(sql, companyId, accountId) !== undefined;
}

/** Paused or closed: others find nothing of it. */
export const isResting = (db: Database, id: string) =>
  db.get('SELECT 1 FROM company_resting WHERE id = ?', id) !== undefined;
