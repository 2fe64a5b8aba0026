/*
 * Renders one team member as a list item, with a menu of the commands that suit their status. The
 * row never changes anything itself: the menu builds a TeamCommand with the member's id and hands
 * it to onCommand. Owners get a fixed badge in place of role and status, and no menu at all.
 */
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { ConnectIcon, DisconnectIcon, MoreIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Menu, MenuItem, MenuLabel, MenuSeparator } from '#ui/overlays/Menu.tsx';
import {
  type TeamCommand,
  type TeamMember,
  type TeamRole,
  teamRoleLabels,
  teamStatusLabels,
} from './team.records.ts';

/**
 * Keyed by the statuses a member can have, so a new status without a tone fails to compile.
 */
const tones = { active: 'green', pending: 'amber', suspended: 'grey' } as const;

interface RowProps {
  member: TeamMember;
  isOneself: boolean;
  canManage: boolean;
  /**
   * Disables the trigger of the menu, so no further command can be started from the row meanwhile.
   */
  busy: boolean;
  onCommand(command: TeamCommand): void;
}

export function TeamMemberRow(props: RowProps) {
  const { is_owner, role, status, display_name, display_alias, avatar_url } = props.member;
  // Whoever has no worker's profile has neither.
  const [unnamed, unknown] = is_owner
    ? ['Responsabile azienda', 'azienda']
    : props.isOneself
      ? ['Tu', '']
      : ['Membro Quillorant', 'utente'];
  // An empty string falls back as well as a missing name, which a nullish test would let through.
  const name = display_name || unnamed;
  const alias = display_alias || unknown;
  return (
    <li aria-label={name} className="flex items-center gap-3 py-3">
      <AvatarImage src={avatar_url} name={name} label="" size={44} initialsLimit={1} />
      <div className="min-w-0 grow">
        <p className="truncate font-semibold">{name}</p>
        {alias && <p className="truncate text-xs text-muted">@{alias}</p>}
        {!is_owner && <p className="text-xs font-semibold">{teamRoleLabels[role]}</p>}
      </div>
      <StatusPill tone={is_owner ? 'sky' : tones[status]}>
        {is_owner ? 'Responsabile' : teamStatusLabels[status]}
      </StatusPill>
      {props.canManage && !is_owner && <MemberMenu {...props} />}
    </li>
  );
}

/**
 * The choices mirror teamRefusalOf: roles change only while active, and a pending or suspended
 * seat offers activation, both by the same reactivate command under different labels. Removal is
 * left out for a suspended seat. The current role is renamed held to keep it apart from the role
 * of each menu item, where it is marked and disabled.
 */
function MemberMenu({ member: { id: memberId, role: held, status }, busy, onCommand }: RowProps) {
  return (
    <Menu
      trigger={
        <IconButton icon={MoreIcon} label="Gestisci membro" disabled={busy} className="-mx-2" />
      }
    >
      {status === 'active' ? (
        <>
          <MenuLabel>Cambia ruolo</MenuLabel>
          {(Object.keys(teamRoleLabels) as TeamRole[]).map((role) => (
            <MenuItem
              key={role}
              disabled={role === held}
              onSelect={() => onCommand({ action: 'update_role', memberId, role })}
            >
              {teamRoleLabels[role]}
              {role === held && ' •'}
            </MenuItem>
          ))}
          <MenuSeparator />
        </>
      ) : (
        <MenuItem icon={ConnectIcon} onSelect={() => onCommand({ action: 'reactivate', memberId })}>
          {status === 'pending' ? 'Attiva membro' : 'Riattiva membro'}
        </MenuItem>
      )}
      {status !== 'suspended' && (
        <MenuItem
          icon={DisconnectIcon}
          tone="red"
          onSelect={() => onCommand({ action: 'remove', memberId })}
        >
          Rimuovi dal team
        </MenuItem>
      )}
    </Menu>
  );
}
