/*
 * Lets a worker choose whether to take part in the Radar and which data it may match on. Choices
 * gather in the consent switches, which start from the preference that was read, and go out
 * together as one `radar` choice. The same values decide whether the identity warning is shown and
 * saving is blocked.
 */
import type { RadarParticipationRead } from '#features/network/consent/radarConsent.records.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import {
  identityNeeded,
  lacksIdentity,
  type Participation,
  radarMatchingPermissions,
} from '../radar-consent/consent.records.ts';
import { PermissionChecks } from '../radar-consent/PermissionChecks.tsx';
import { useConsentSwitches } from '../workflow/useProofForm.ts';
import type { EvidenceWorkflow } from './EvidenceConsentEditor.tsx';

export function RadarParticipationEditor(props: {
  radar: RadarParticipationRead;
  proofs: EvidenceWorkflow;
}) {
  const { radar, proofs } = props;
  // Each control passes only the member it changes; the other has to stay as it was, since a save
  // sends both.
  const [values, change, restart] = useConsentSwitches(proofs.failures, radar.preference);
  const { participation, matching_permissions } = values;
  // Computed from the unsaved values, so the warning comes and goes with the choices, before
  // anything is sent.
  const isNameless = lacksIdentity(values);

  async function save(): Promise<void> {
    // The switches restart only when the save is reported as done; otherwise this function leaves
    // them as they are.
    if (await proofs.mutate({ action: 'radar', participation, matching_permissions })) restart();
  }

  return (
    <fieldset disabled={proofs.saving} className="mt-2 flex min-w-0 flex-col gap-4">
      <SectionHeading
        level={3}
        text="Scegli se partecipare e quali dati usare per trovare opportunità. La privacy del profilo e i consensi delle singole fonti restano validi."
      >
        3. Consensi Radar
      </SectionHeading>
      <Select
        label="Partecipazione"
        aria-label="Partecipazione Radar"
        value={participation}
        onChange={({ target }) => change({ participation: target.value as Participation })}
      >
        <option value="off">Disattivato</option>
        <option value="paused">In pausa</option>
        <option value="active">Attivo</option>
      </Select>
      <PermissionChecks
        labels={radarMatchingPermissions}
        prefix="Radar: "
        values={matching_permissions}
        onChange={(next) => change({ matching_permissions: next })}
      />
      {/* Here, since the refusal of a command stands far above, at the top of the sheet. */}
      {isNameless && (
        <Note role="alert" tone="amber">
          {identityNeeded}
        </Note>
      )}
      <Button disabled={proofs.isLocked || isNameless} onClick={() => void save()}>
        Salva consensi Radar
      </Button>
    </fieldset>
  );
}
