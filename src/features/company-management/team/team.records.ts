/*
 * Holds the shape of team data, the rules for commands and the texts derived from them, all free
 * of side effects. Replies pass through validateTeamProjection or validateTeamUserSearch before
 * their types can be relied on. A command is judged twice against a projection: teamRefusalOf says
 * beforehand whether it fits, and showsTeamCommand says afterwards whether its effect can be seen.
 */
import { counted } from '#core/display/format.ts';
import {
  also,
  anything,
  type Checked,
  checkReply,
  distinct,
  exact,
  flag,
  having,
  maybe,
  oneOf,
  optional,
  text,
  wholeList,
} from '#core/data/exact.ts';
import {
  allOfCompany,
  isManagerRole,
  readOnlyText,
  sectionRole,
} from '../section/section.records.ts';

/**
 * Upper bounds for the two lists in the replies, one for members and one for search results.
 */
export const maxTeamMembers = 1000;
export const maxTeamUsers = 8;

export const teamRole = oneOf('admin', 'recruiter', 'viewer');
export type TeamRole = Checked<typeof teamRole>;

/**
 * The order of these keys is also the order of the roles in the member's menu.
 */
export const teamRoleLabels = {
  admin: 'Amministratore',
  recruiter: 'Selezione',
  viewer: 'Solo lettura',
};
export const teamStatusLabels = { active: 'Attivo', pending: 'Da attivare', suspended: 'Rimosso' };

const person = { display_name: text(), display_alias: text(), avatar_url: maybe(text()) };

/**
 * An owner's seat has a fixed form: for company c1 the id must be 'owner-c1', with role admin and
 * status active. Other seats are not bound by this second check.
 */
const member = also(
  exact({
    ...person,
    id: text(1),
    company_id: text(1),
    role: teamRole,
    status: oneOf('active', 'pending', 'suspended'),
    is_owner: flag,
    created_date: optional(anything),
  }),
  ({ is_owner, id, company_id, role, status }) =>
    !is_owner || (id === `owner-${company_id}` && role === 'admin' && status === 'active'),
);
export type TeamMember = Checked<typeof member>;

/**
 * Ids have to be distinct because commands find their member by id, and the list uses the id as
 * its key.
 */
export const teamProjection = having({
  ok: oneOf(true),
  requester_role: sectionRole,
  can_manage: flag,
  /** The asker's own seat; an owner's is none that can be left. */
  own_member_id: maybe(text(1)),
  members: distinct(wholeList(member, maxTeamMembers), ({ id }) => id),
});
export type TeamProjection = Checked<typeof teamProjection>;

/**
 * Only people who are not yet members are accepted, so any search result may be offered for
 * adding.
 */
const user = exact({ ...person, userId: text(1), already_member: oneOf(false) });
export type TeamUser = Checked<typeof user>;

export const teamUserSearch = having({
  ok: oneOf(true),
  can_manage: oneOf(true),
  requester_role: also(sectionRole, isManagerRole),
  users: distinct(wholeList(user, maxTeamUsers), ({ userId }) => userId),
});

/**
 * The seat that the person may leave. A backend that does not name it leaves their alias to go by, which
 * only those with a worker's profile have.
 */
export const ownSeat = (
  { own_member_id, members }: TeamProjection,
  ownAlias: string | null | undefined,
) =>
  members.find(
    ({ id, is_owner, display_alias }) =>
      !is_owner && (own_member_id ? id === own_member_id : ownAlias && display_alias === ownAlias),
  );

const invalid = 'INVALID_COMPANY_TEAM_PROJECTION';

/** The reply to whoever has just removed themselves. */
export const hasLeftTeam = ({ can_manage, members }: TeamProjection) =>
  !can_manage && members.length === 0;

/**
 * Besides the shape, each member must belong to the company asked about, and can_manage must agree
 * with the requester's role. The one exception is the reply to a removal that leaves the requester
 * with no rights and no members, where the two may disagree.
 */
export const validateTeamProjection = (data: unknown, companyId: string, action = 'list') =>
  checkReply(
    also(
      teamProjection,
      (team) =>
        allOfCompany(team.members, companyId) &&
        (team.can_manage === isManagerRole(team.requester_role) ||
          (action === 'remove' && hasLeftTeam(team))),
    ),
    data,
    invalid,
  );

export const validateTeamUserSearch = (data: unknown) => checkReply(teamUserSearch, data, invalid);

/**
 * Adding names an account by userId, while the other actions name an existing seat by memberId;
 * the two ids are not interchangeable.
 */
export type TeamCommand =
  | { action: 'add'; userId: string; role: TeamRole }
  | { action: 'update_role'; memberId: string; role: TeamRole }
  | { action: 'remove' | 'reactivate'; memberId: string };

/** Why a command cannot be sent to this team, if so. */
export function teamRefusalOf(command: TeamCommand, team: TeamProjection): string | null {
  // Whoever manages nobody may still leave.
  if (!team.can_manage && command.action !== 'remove') return readOnlyText;
  if (command.action === 'add') return command.userId ? null : 'Seleziona un utente.';
  const found = team.members.find(({ id }) => id === command.memberId);
  const isActive = found?.status === 'active';
  // For a pending member isActive is false, so update_role is refused while reactivate and remove
  // pass.
  const fits = { update_role: isActive, reactivate: !isActive, remove: true }[command.action];
  // An unknown id would pass as not active, so found is required too. An owner's seat is refused
  // for each of these actions.
  return found && !found.is_owner && fits ? null : 'Aggiorna il team prima di questa operazione.';
}

/** Whether the team shows that a command was carried out. */
export function showsTeamCommand(
  team: TeamProjection,
  command: TeamCommand,
  before: TeamProjection | null,
): boolean {
  if (command.action === 'add') {
    // Members are not named by their account, so the new one is known by not having been there.
    const isKnown = ({ id, status }: TeamMember) =>
      before?.members.some((one) => one.id === id && one.status === status);
    // Known means the same id with the same status: somebody who was suspended and is now active
    // counts as new, even if the seat kept its id.
    return team.members.some((one) => one.role === command.role && !isKnown(one));
  }
  const found = team.members.find(({ id }) => id === command.memberId);
  if (command.action === 'update_role') return found?.role === command.role;
  const isOut = !found || found.status === 'suspended';
  // A seat that is missing or suspended confirms a removal and contradicts a reactivation; one
  // comparison covers both.
  return isOut === (command.action === 'remove');
}

/** What is asked before somebody is taken off the team. */
export const removalQuestion = (member: TeamMember, company: string, isOneself: boolean) =>
  isOneself
    ? ({
        title: `Uscire dal team di ${company}?`,
        text: 'Non potrai più agire per l’azienda, finché qualcuno del team non ti riattiva.',
        confirm: 'Esci dal team',
        tone: 'red',
      } as const)
    : ({
        title: `Rimuovere ${member.display_name || 'questa persona'} dal team?`,
        text: `Non potrà più agire per ${company}.`,
        confirm: 'Rimuovi',
        tone: 'red',
      } as const);

/**
 * Suspended members are left out of the summary, so a team made up only of them reads as still to
 * be completed.
 */
export function teamSummaryText(members: readonly TeamMember[]): string {
  const count = (wanted: string) => members.filter(({ status }) => status === wanted).length;
  const [active, pending] = [count('active'), count('pending')];
  const parts = [
    active && counted(active, 'attivo', 'attivi'),
    pending && `${pending} da attivare`,
  ];
  // A count of zero stays in the parts as 0 and is filtered out here: no active and one pending
  // member give '1 da attivare'. With both at zero the joined text is empty and the fallback
  // applies.
  return parts.filter(Boolean).join(' · ') || 'Team da completare';
}
