import companyProfile from '../../channels/companyProfile.ts';
import type { Tools } from '../../core/tools.ts';
import type { Party } from '../contexts.ts';
import { findCompany } from './profiles.ts';
import { sightAs } from './sight.ts';

/**
 * Open pages of a company read again after a change to what other features show there: its jobs,
 * posts or reviews, or without a section its network. Nothing happens for a worker.
 */
export function announceOnCompanyPage(
  { db, hint }: Tools,
  { id }: Pick<Party, 'id'>,
  section?: 'jobs' | 'posts' | 'reviews',
): void {
  const company = findCompany(db, id);
  if (!company) return;
  const { isOperating, sections } = sightAs(company, 'connection');
  if (section ? sections[section] : isOperating) hint(companyProfile, id);
}
