import { finderOf, plain } from '#core/data/plain.ts';
import type { ContextRole } from '#core/identity/scope.ts';
import {
  maxTeamMembers,
  maxTeamUsers,
  type TeamMember,
  type TeamRole,
  type TeamUser,
  teamRoleLabels,
} from '#features/company-management/team/team.records.ts';
import type { Database } from '../../core/database.ts';
import { refuse } from '../../core/refusal.ts';
import type { Account, Tools } from '../../core/tools.ts';
import { openErasure } from '../erasure.ts';
import { identityCard, openPortrait } from '../identities.ts';
import { notify } from '../notifications.ts';
import { addMember } from '../spaces.ts';
import { endOffersTo } from './ownershipRequests.ts';

interface Seat {
  account_id: string;
  role: ContextRole;
  status: 'active' | 'suspended';
  created_at: string;
  name: string | null;
  alias: string | null;
  portrait: string | null;
}

/** Members are not named by their profile, so whoever sees a team cannot ask for their portraits. */
const portraitAddress = ({ media }: Pick<Tools, 'media'>, id: string | null) =>
  media.steadyAddress(id, 300);

/** Whoever was removed is a stranger again, and stays out of sight behind a block. */
const seatsOf = (db: Database, companyId: string) =>
  db.all<Seat>(
    `SELECT seat.*, full_name AS name, alias, ${openPortrait} AS portrait FROM (
       SELECT account_id, role, created_at, 'active' AS status
         FROM company_member WHERE company_id = ?1
       UNION ALL
       SELECT account_id, role, created_at, 'suspended'
         FROM company_former_member WHERE company_id = ?1) seat
     LEFT JOIN worker USING (account_id) LEFT JOIN alias ON context_type = 'worker' AND context_id = worker.id
     WHERE status = 'active'
       OR ifnull(worker.id, '') NOT IN (SELECT other_id FROM network_wall WHERE context_id = ?1)
     ORDER BY role <> 'owner', status, seat.created_at, name`,
    companyId,
  );

const listedRoles = { owner: 'admin', member: 'viewer' } as const;
export const memberIdOf = (accountId: string) => `member-${accountId}`;

export const teamOf = (tools: Pick<Tools, 'db' | 'media'>, company_id: string) =>
  seatsOf(tools.db, company_id).map(
    (seat): TeamMember => ({
      id: seat.role === 'owner' ? `owner-${company_id}` : memberIdOf(seat.account_id),
      company_id,
      role: seat.role === 'owner' || seat.role === 'member' ? listedRoles[seat.role] : seat.role,
      status: seat.status,
      is_owner: seat.role === 'owner',
      display_name: seat.name ?? '',
      display_alias: seat.alias ?? '',
      avatar_url: portraitAddress(tools, seat.portrait),
      created_date: seat.created_at,
    }),
  );

interface Candidate extends Pick<TeamUser, 'userId' | 'display_name' | 'display_alias'> {
  portrait: string | null;
  /** Whether the company finds their profile in a search, too. */
  is_open: number;
}

/** Who could join: not of the team yet, not being erased, and with no block towards the company. */
const candidatesOf = (db: Database, companyId: string) =>
  db
    .all<Candidate>(
      `SELECT account_id AS userId, full_name AS display_name, alias AS display_alias,
         ${openPortrait} AS portrait, is_public
           OR worker.id IN (SELECT other_id FROM network_circle WHERE context_id = ?1) AS is_open
       FROM worker JOIN alias ON context_type = 'worker' AND context_id = worker.id
       WHERE account_id IS NOT NULL
         AND account_id NOT IN (SELECT account_id FROM company_member WHERE company_id = ?1)
         AND worker.id NOT IN (SELECT other_id FROM network_wall WHERE context_id = ?1)
       ORDER BY full_name, alias`,
      companyId,
    )
    .filter(({ userId }) => !openErasure(db, userId));

/** Whoever keeps their profile to themselves is found only by those to whom they gave their alias. */
export function searchTeamUsers(
  tools: Pick<Tools, 'db' | 'media'>,
  companyId: string,
  query: string,
): TeamUser[] {
  const wanted = plain(query.trim().replace(/^@+/, ''));
  if (wanted.length < 2) return [];
  const finds = finderOf(wanted);
  return candidatesOf(tools.db, companyId)
    .filter(({ is_open, display_name, display_alias }) =>
      is_open ? finds(display_name, display_alias) : display_alias === wanted,
    )
    .slice(0, maxTeamUsers)
    .map(({ portrait, is_open: _isOpen, ...user }) => ({
      ...user,
      avatar_url: portraitAddress(tools, portrait),
      already_member: false,
    }));
}

export function joinTeam(tools: Caller, companyId: string, accountId: string, role: ContextRole) {
  const isCandidate = candidatesOf(tools.db, companyId).some(({ userId }) => userId === accountId);
  if (!isCandidate) refuse(400, 'user_not_available');
  giveSeat(tools, companyId, accountId, role);
}

function giveSeat(tools: Caller, companyId: string, accountId: string, role: ContextRole): void {
  addMember(tools, companyId, accountId, role);
  if (seatsOf(tools.db, companyId).length > maxTeamMembers) refuse(400, 'team_full');
  const seat = role in teamRoleLabels ? ` Ruolo: ${teamRoleLabels[role as TeamRole]}.` : '';
  tellMember(
    tools,
    { company_id: companyId, account_id: accountId },
    'Sei nel team',
    (name) =>
      `${name} ti ha aggiunto al suo team.${seat} Per agire come azienda tocca il tuo nome, in alto nella Home, e sceglila.`,
  );
}

/** Who gives the command, where it is a person: they know what they do with their own seat. */
type Caller = Tools & { account?: Pick<Account, 'id'> };

/**
 * By this notice an open application learns, too, for whom the person may act now. It names no sender, since
 * one's own rights change across a block as well.
 */
function tellMember(
  tools: Caller,
  seat: Pick<Seat, 'account_id'> & { company_id: string },
  title: string,
  messageOf: (company: string) => string,
): void {
  const { db, account } = tools;
  const { company_id: id, account_id } = seat;
  const worker = db.get<{ id: string }>('SELECT id FROM worker WHERE account_id = ?', account_id);
  if (!worker || account?.id === account_id) return;
  notify(tools, {
    to: { type: 'worker', id: worker.id },
    type: 'company_team',
    title,
    message: messageOf(identityCard(db, 'company', id)!.name),
    entity: { type: 'company', id },
  });
}

/** Called before its owner closes a company, while it has a team. */
export function tellTeamOfClosing(tools: Tools, company_id: string): void {
  const members = "SELECT account_id FROM company_member WHERE company_id = ? AND role <> 'owner'";
  for (const { account_id } of tools.db.all<Pick<Seat, 'account_id'>>(members, company_id)) {
    tellMember(
      tools,
      { company_id, account_id },
      'Azienda chiusa',
      (name) => `${name} ha chiuso: non puoi più agire a suo nome.`,
    );
  }
}

/** Never the owner's: that one changes hands only by a transfer. */
function requireSeat(db: Database, companyId: string, memberId: string, status: Seat['status']) {
  const seat = seatsOf(db, companyId).find((one) => memberIdOf(one.account_id) === memberId);
  if (!seat || seat.role === 'owner') refuse(400, 'member_not_found');
  return seat.status === status ? seat : refuse(409, 'member_changed');
}

const ofSeat = 'WHERE company_id = ? AND account_id = ?';

export function changeRole(tools: Caller, company_id: string, memberId: string, role: TeamRole) {
  const { db } = tools;
  const { account_id, role: earlier } = requireSeat(db, company_id, memberId, 'active');
  db.run(`UPDATE company_member SET role = ? ${ofSeat}`, role, company_id, account_id);
  if (role === earlier) return;
  tellMember(
    tools,
    { company_id, account_id },
    'Ruolo cambiato',
    (name) => `In ${name} adesso il tuo ruolo è: ${teamRoleLabels[role]}.`,
  );
}

export function removeMember(tools: Caller, company_id: string, memberId: string): void {
  const { db } = tools;
  const { account_id, role, created_at } = requireSeat(db, company_id, memberId, 'active');
  endOffersTo(tools, account_id, company_id);
  db.run(`DELETE FROM company_member ${ofSeat}`, company_id, account_id);
  db.insert('company_former_member', { company_id, account_id, role, created_at });
  tellMember(
    tools,
    { company_id, account_id },
    'Non sei più nel team',
    (name) => `${name} ti ha tolto dal suo team: non puoi più agire a suo nome.`,
  );
}

/** Also whoever has no worker's profile any more, or never had one, and so is found by no search. */
export function reactivateMember(tools: Caller, companyId: string, memberId: string): void {
  const { account_id, role } = requireSeat(tools.db, companyId, memberId, 'suspended');
  if (openErasure(tools.db, account_id)) refuse(400, 'user_not_available');
  giveSeat(tools, companyId, account_id, role);
}
