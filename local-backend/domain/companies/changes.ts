import {
  companyPublicProjection,
  validateCompanyPublicProjection,
} from '#features/company-profile/page/projection.records.ts';
import companyProfile from '../../channels/companyProfile.ts';
import type { Value } from '../../core/database.ts';
import { refuse } from '../../core/refusal.ts';
import type { Tools } from '../../core/tools.ts';
import { findCompany } from './profiles.ts';
import { projectCompany } from './projection.ts';
import { sightAs } from './sight.ts';

/** The page as strangers and as connections get it. */
function pagesOf(tools: Tools, companyId: string) {
  const company = findCompany(tools.db, companyId) ?? refuse(404, 'company_not_found');
  return (['stranger', 'connection'] as const).map((standing) =>
    projectCompany(tools, sightAs(company, standing)),
  );
}

/**
 * Wraps every write to a company, its Ririzud Izad, agreements, projects and needs. One that visitors'
 * pages would refuse, or show only in part, is refused. Open pages read again only if they would show
 * a difference.
 */
export function changeCompanyPage<T>(tools: Tools, companyId: string, write: () => T): T {
  const before = pagesOf(tools, companyId);
  const result = write();
  const after = pagesOf(tools, companyId);
  const isWhole = after.every((page) => companyPublicProjection(page));
  try {
    for (const page of after) validateCompanyPublicProjection(page, companyId);
  } catch {
    refuse(400, 'invalid_company_profile');
  }
  if (!isWhole) refuse(400, 'invalid_company_profile');
  if (JSON.stringify(before) !== JSON.stringify(after)) tools.hint(companyProfile, companyId);
  return result;
}

/** Writes columns of the table `company`. */
export function writeCompany(tools: Tools, companyId: string, change: Record<string, Value>): void {
  changeCompanyPage(tools, companyId, () => {
    tools.db.update('company', companyId, change);
    tools.db.run('UPDATE company SET revision = revision + 1 WHERE id = ?', companyId);
  });
}
