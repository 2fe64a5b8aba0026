import companyProfile from '../../channels/companyProfile.ts';
import type { Tools } from '../../core/tools.ts';
import type { Party } from '../contexts.ts';
import { findCompany } from './profiles.ts';
import { sightAs } from './sight.ts';

/**
 * Open pages of a company read again after a change to what other features show there: its jobs,
 * posts or reviews. Nothing happens for a worker.
 */
export function announceOnCompanyPage(
  { db, hint }: Tools,
  { id }: Pick<Party, 'id'>,
  section: 'jobs' | 'posts' | 'reviews',
): void {
  const company = findCompany(db, id);
  if (company && sightAs(company, 'connection').sections[section]) hint(companyProfile, id);
}
