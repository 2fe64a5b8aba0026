import type { Visibility } from '#core/userContext.ts';
import { hour } from '../core/clock.ts';
import type { Tools } from '../core/tools.ts';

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
  is_public: number;
}

interface CompanyRow extends OwnRow {
  name: string;
  logo_asset_id: string | null;
}

const visibilityOf = ({ visibility }: OwnRow) =>
  JSON.parse(visibility) as Record<string, Visibility>;

function addressOf({ media }: Tools, assetId: string | null): string | null {
  const asset = assetId && media.find(assetId);
  return asset ? media.address(asset, hour / 1000).signed_url : null;
}

/** What the application keeps of the account's own worker profile and companies. */
export function ownWorker(tools: Tools, accountId: string) {
  const row = tools.db.get<WorkerRow>(
    `SELECT id, full_name, alias, headline, city, professional_mode, profile_image_asset_id,
       visibility, is_public, revision
     FROM worker JOIN alias ON context_type = 'worker' AND context_id = id WHERE account_id = ?`,
    accountId,
  );
  if (!row) return null;
  return {
    ...row,
    profile_image_url: addressOf(tools, row.profile_image_asset_id),
    visibility: visibilityOf(row),
    is_public: row.is_public === 1,
  };
}

export function ownCompanies(tools: Tools, accountId: string) {
  const rows = tools.db.all<CompanyRow>(
    `SELECT id, name, alias, headline, city, logo_asset_id, visibility, revision
     FROM company JOIN alias ON context_type = 'company' AND context_id = id
     JOIN company_member m ON m.company_id = id
     WHERE m.account_id = ? ORDER BY m.created_at, id`,
    accountId,
  );
  return rows.map((row) => ({
    ...row,
    logo_url: addressOf(tools, row.logo_asset_id),
    visibility: visibilityOf(row),
  }));
}
