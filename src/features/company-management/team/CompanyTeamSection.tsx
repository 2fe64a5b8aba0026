/*
 * Shows a company's team and lets people add, change, remove or leave, according to what the
 * loaded projection permits. CompanyTeamSection obtains the team from useCompanyTeam and passes it
 * through SectionFrame, which hands the loaded payload to the view. Rows and buttons only describe
 * a command; it then goes through team.mutate, preceded by a question if it removes somebody. The
 * add form keeps its own values and clears them only after a successful mutation.
 */
import { useState } from 'react';
import { useStable } from '#core/hooks/useStable.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { useKeptForm } from '#ui/forms/useKeptForm.ts';
import { ConnectIcon, DisconnectIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { confirm } from '#ui/overlays/Confirm.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { Options, type SavingReport, SectionFrame } from '../section/SectionFrame.tsx';
import {
  ownSeat,
  removalQuestion,
  type TeamCommand,
  type TeamMember,
  type TeamProjection,
  type TeamRole,
  teamRoleLabels,
  teamSummaryText,
  type TeamUser,
} from './team.records.ts';
import { TeamMemberPicker } from './TeamMemberPicker.tsx';
import { TeamMemberRow } from './TeamMemberRow.tsx';
import { type CompanyTeam, type TeamOptions, useCompanyTeam } from './useCompanyTeam.ts';

const texts = {
  loading: 'Caricamento team',
  refresh: 'Aggiorna team',
  unavailable: 'Team non disponibile.',
  uncertain:
    'Operazione non confermata. Aggiorna il team per verificarne l’esito prima di ripetere la modifica.',
};

interface TeamSectionProps extends TeamOptions, SavingReport {
  companyName: string;
  /** The person's own, if they have a worker's profile. */
  ownAlias: string | null | undefined;
}

export function CompanyTeamSection(props: TeamSectionProps) {
  // Takes out what only the display needs; the rest is exactly what useCompanyTeam receives as
  // options.
  const { onSavingChange, companyName, ownAlias, ...options } = props;
  const team = useCompanyTeam(options);
  return (
    <SectionFrame
      section={team}
      texts={texts}
      onSavingChange={onSavingChange}
      toolbar={<Chip>{teamSummaryText(team.data?.members ?? [])}</Chip>}
    >
      {(payload) => <CompanyTeamView {...{ team, payload, companyName, ownAlias }} />}
    </SectionFrame>
  );
}

/**
 * Receives the payload separately from the team, since team.data may be absent while the payload
 * is there whenever this is rendered.
 */
function CompanyTeamView({
  team,
  payload,
  companyName,
  ownAlias,
}: Pick<TeamSectionProps, 'companyName' | 'ownAlias'> & {
  team: CompanyTeam;
  payload: TeamProjection;
}) {
  const { members, can_manage } = payload;
  const [showsRemoved, setShowsRemoved] = useState(false);
  // The team can be read again while the question stands.
  const { mutate } = useStable({ mutate: team.mutate });
  // This is an object out of payload.members itself, which is why the comparisons by identity
  // below work. A copy would make the person's own row look like anyone else's.
  const oneself = ownSeat(payload, ownAlias);
  // The common path for the commands of rows and for leaving. Only a removal asks first, and
  // declining ends here with nothing sent.
  async function give(command: TeamCommand, member: TeamMember): Promise<void> {
    const asks = command.action === 'remove';
    // The member passed in chooses the wording: one's own seat asks about leaving, another's asks
    // about removing that person.
    if (asks && !(await confirm(removalQuestion(member, companyName, member === oneself)))) return;
    await mutate(command);
  }
  // Pending members count as present; only suspended ones are tucked away. With two active, one
  // pending and one suspended member, three rows show at first and four after the toggle, which
  // appears only if somebody is suspended.
  const present = members.filter(({ status }) => status !== 'suspended');
  // The empty text depends on this list, so it also appears when every member is suspended and the
  // removed ones are not shown. The button for leaving hangs on oneself alone, so a read-only
  // member has it too.
  const visible = showsRemoved ? members : present;
  return (
    <>
      <p className="text-muted">{"Gestisci persone e accessi collegati all'azienda."}</p>
      {can_manage ? <AddMember team={team} /> : <Note>Team in sola lettura.</Note>}
      {visible.length === 0 && (
        <p className="text-muted">Aggiungi persone al team per preparare ruoli e accessi.</p>
      )}
      <ul aria-label="Team azienda" className="-my-2 divide-y divide-line">
        {visible.map((member) => (
          <TeamMemberRow
            key={member.id}
            member={member}
            isOneself={member === oneself}
            canManage={can_manage}
            busy={team.isLocked}
            onCommand={(command) => void give(command, member)}
          />
        ))}
      </ul>
      {present.length < members.length && (
        <Button
          variant="plain"
          disabled={team.saving}
          onClick={() => setShowsRemoved(!showsRemoved)}
        >
          {showsRemoved ? 'Nascondi membri rimossi' : 'Mostra membri rimossi'}
        </Button>
      )}
      {oneself && (
        <Button
          variant="plain"
          tone="red"
          icon={DisconnectIcon}
          disabled={team.isLocked}
          onClick={() => void give({ action: 'remove', memberId: oneself.id }, oneself)}
        >
          Esci dal team
        </Button>
      )}
    </>
  );
}

/**
 * Both the starting values and the reset after adding, so a successful add also returns the role
 * to recruiter.
 */
const nobody: { user: TeamUser | null; role: TeamRole } = { user: null, role: 'recruiter' };

function AddMember({ team }: { team: CompanyTeam }) {
  // The key derives from the team's own form key, with a suffix that sets these values apart from
  // others kept under it.
  const form = useKeptForm(`${team.formKey} team`, nobody);
  const { user, role } = form.values;
  async function add(): Promise<void> {
    // A mutation that does not succeed leaves person and role in place for another try. The button
    // is disabled without a user, so the empty id only satisfies the type; teamRefusalOf answers
    // such an id with a request to select somebody.
    if (await team.mutate({ action: 'add', userId: user?.userId ?? '', role })) form.change(nobody);
  }
  return (
    <section
      aria-label="Aggiungi membro"
      className="flex flex-col gap-3 rounded-lg border border-line bg-surface p-4"
    >
      <SectionHeading
        level={3}
        text="Cerca una persona iscritta a Quillorant e assegnale un ruolo nel team."
      >
        Aggiungi membro
      </SectionHeading>
      <TeamMemberPicker
        selectedUser={user}
        disabled={team.saving}
        onSearch={team.search}
        onSelect={(next) => form.change({ user: next })}
      />
      <div className="grid items-end gap-3 sm:grid-cols-2">
        <Select label="Ruolo nel team" disabled={team.saving} {...form.field('role')}>
          <Options labels={teamRoleLabels} />
        </Select>
        <Button
          variant="filled"
          icon={ConnectIcon}
          busy={team.saving}
          disabled={!user || team.phase !== 'ready'}
          onClick={() => void add()}
        >
          Aggiungi al team
        </Button>
      </div>
      <p className="text-xs text-muted">
        Per ora puoi aggiungere solo persone già iscritte a Quillorant.
      </p>
    </section>
  );
}
