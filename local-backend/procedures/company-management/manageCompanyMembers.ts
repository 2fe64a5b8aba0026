/*
 * Reads and edits the team of a company. The handler checks the caller's right, runs a change
 * through changeCompany, then answers with the team as it stands afterwards; a user search returns
 * earlier with its own reply shape. Because a change can touch the caller's own membership, both
 * membership and rights are looked up again before the team is returned.
 */
import { either, exact, oneOf, text } from '#core/data/exact.ts';
import {
  teamProjection,
  teamRole,
  teamUserSearch,
} from '#features/company-management/team/team.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { isOfTeam } from '../../domain/companies/profiles.ts';
import { changeCompany, requireCompanyRight } from '../../domain/companies/rights.ts';
import {
  changeRole,
  joinTeam,
  memberIdOf,
  reactivateMember,
  removeMember,
  searchTeamUsers,
  teamOf,
} from '../../domain/companies/team.ts';

const id = text(1, 120);
const command = either(
  either(
    exact({ companyId: id, action: oneOf('list') }),
    exact({ companyId: id, action: oneOf('search_users'), query: text(0, 160) }),
  ),
  either(
    exact({ companyId: id, action: oneOf('add'), userId: id, role: teamRole }),
    either(
      exact({ companyId: id, action: oneOf('update_role'), memberId: id, role: teamRole }),
      exact({ companyId: id, action: oneOf('remove', 'reactivate'), memberId: id }),
    ),
  ),
);
const reply = either(teamProjection, teamUserSearch);

export default defineProcedure({
  name: 'manage_company_members',
  actor: 'account',
  accepts: command,
  check: reply,
  handler(call) {
    const { db, account, payload: sent } = call;
    const { companyId } = sent;
    // People are added without being asked: nobody has to stay.
    const isLeaving = sent.action === 'remove' && sent.memberId === memberIdOf(account.id);
    const isRead = sent.action === 'list' || sent.action === 'search_users';
    // Removing oneself needs no more than can_view, so a member without management rights can
    // leave; removing anyone else takes can_manage_members.
    const right = isRead || isLeaving ? 'can_view' : 'can_manage_members';
    const before = requireCompanyRight(db, account.id, companyId, right);
    const asked = { ok: true, requester_role: before.role } as const;
    if (sent.action === 'search_users') {
      // A search counts as a read above, so can_view alone got the caller here; the stricter right
      // is asked for separately.
      if (!before.can_manage_members) refuse(403, 'not_allowed');
      return {
        ...asked,
        can_manage: true as const,
        users: searchTeamUsers(call, companyId, sent.query),
      };
    }
    if (sent.action !== 'list') {
      changeCompany(call, companyId, () => {
        if (sent.action === 'add') joinTeam(call, companyId, sent.userId, sent.role);
        else if (sent.action === 'update_role')
          changeRole(call, companyId, sent.memberId, sent.role);
        else if (sent.action === 'remove') removeMember(call, companyId, sent.memberId);
        else reactivateMember(call, companyId, sent.memberId);
      });
    }
    // An administrator may just have removed or demoted themselves.
    if (!isOfTeam(db, companyId, account.id)) return { ...asked, can_manage: false, members: [] };
    // The rights in before may be out of date once a change has run, so can_manage comes from this
    // second lookup and role replaces the requester_role held in asked.
    const { role, can_manage_members: can_manage } = requireCompanyRight(db, account.id, companyId);
    // An owner gets undefined here instead of a member id.
    const own_member_id = role === 'owner' ? undefined : memberIdOf(account.id);
    const members = teamOf(call, companyId);
    return { ...asked, requester_role: role, can_manage, own_member_id, members };
  },
});
