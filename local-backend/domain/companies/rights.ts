import type { ContextRole } from '#core/identity/scope.ts';
import notifications from '../../channels/notifications.ts';
import type { Database } from '../../core/database.ts';
import { refuse } from '../../core/refusal.ts';
import type { Tools } from '../../core/tools.ts';
import { actingContext, noteActing } from '../contexts.ts';
import { changeCompanyPage } from './changes.ts';
import { findCompany } from './profiles.ts';

/** What a role may do in its company. Management knows no plain member: they read, like viewers. */
function rightsOfRole(role: ContextRole) {
  const isManager = role === 'owner' || role === 'admin';
  return {
    role: role === 'member' ? ('viewer' as const) : role,
    can_view: true as const,
    can_edit_profile: isManager || role === 'recruiter',
    can_manage_identity: isManager,
    can_manage_privacy: isManager,
    can_manage_members: isManager,
  };
}

export type CompanyRights = ReturnType<typeof rightsOfRole>;

/** The account's rights today, or 403: without this right, outside the team, in a closed company. */
export function requireCompanyRight(
  db: Database,
  accountId: string,
  companyId: string,
  right: Exclude<keyof CompanyRights, 'role'> = 'can_view',
): CompanyRights {
  const rights = rightsOfRole(actingContext(db, accountId, 'company', companyId).role);
  const isClosed = findCompany(db, companyId)?.lifecycle_state === 'closed';
  if (!rights[right] || isClosed) refuse(403, 'not_allowed');
  if (right !== 'can_view') noteActing(db, accountId, companyId);
  return rights;
}

/** A write of the team: its own screens read again, and visitors' pages if they would differ. */
export function changeCompany<T>(tools: Tools, companyId: string, write: () => T): T {
  const result = changeCompanyPage(tools, companyId, write);
  tools.hint(notifications, companyId);
  return result;
}

/** For a time that serves as a revision: it must move even twice within a millisecond. */
export const nextRevisionTime = (now: string, last: string) =>
  new Date(Math.max(Date.parse(now), Date.parse(last) + 1)).toISOString();
