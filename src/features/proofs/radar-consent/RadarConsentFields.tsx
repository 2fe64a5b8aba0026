/*
 * Draws the editable fields of a Radar preference for a worker or a company, keeping no state.
 * Values come from draft, and each change goes up as a partial preference that the owner merges
 * in. Participation is common to both kinds of profile; context_type decides which further fields
 * appear.
 */
import type { RadarPreference } from '#features/network/consent/radarConsent.records.ts';
import { Check } from '#ui/forms/Check.tsx';
import { Select } from '#ui/forms/Select.tsx';
import {
  type Participation,
  radarMatchingPermissions,
  radarSignalPermissions,
} from './consent.records.ts';
import { PermissionChecks } from './PermissionChecks.tsx';

interface FieldsProps {
  draft: RadarPreference;
  /**
   * Carries just the changed member, so the receiver must merge it into the draft instead of
   * replacing the draft.
   */
  onChange(change: Partial<RadarPreference>): void;
}

export function RadarConsentFields(props: FieldsProps) {
  const { draft, onChange } = props;
  return (
    <>
      <Select
        label="Partecipazione"
        value={draft.participation}
        onChange={({ target }) => onChange({ participation: target.value as Participation })}
      >
        <option value="off">Disattivato — revoca il trattamento Radar</option>
        <option value="paused">In pausa — nessuna nuova scoperta</option>
        <option value="active">Attivo — partecipa secondo i permessi scelti</option>
      </Select>
      {draft.context_type === 'worker' ? <WorkerFields {...props} /> : <CompanyFields {...props} />}
    </>
  );
}

/**
 * Each group of permissions arrives from PermissionChecks as a complete record and replaces the
 * former one under its key. A shallow merge by the owner therefore loses no permission. Anonymous
 * signals are a separate boolean beside the groups.
 */
function WorkerFields({ draft, onChange }: FieldsProps) {
  return (
    <>
      <p className="text-muted">
        L’uso per matching è distinto dalla visibilità pubblica. Le sezioni private non diventano
        pubbliche. Il consenso all’identità è necessario per attivare il Radar.
      </p>
      <div>
        <h3 className="font-semibold">Dati autorizzati al matching</h3>
        <PermissionChecks
          labels={radarMatchingPermissions}
          prefix="Matching: "
          values={draft.matching_permissions}
          onChange={(matching_permissions) => onChange({ matching_permissions })}
        />
      </div>
      <div>
        <h3 className="font-semibold">Segnali accettati</h3>
        <PermissionChecks
          labels={radarSignalPermissions}
          values={draft.signal_permissions}
          onChange={(signal_permissions) => onChange({ signal_permissions })}
        />
        <Check
          label="Accetta aziende anonime"
          checked={draft.allow_anonymous_signals}
          onCheckedChange={(allow_anonymous_signals) => onChange({ allow_anonymous_signals })}
        />
      </div>
    </>
  );
}

/**
 * A missing identity_mode is shown as the empty string, which matches none of the options; keeping
 * the value a string keeps the select controlled. The cast relies on the option values being valid
 * modes.
 */
function CompanyFields({ draft, onChange }: FieldsProps) {
  return (
    <Select
      label="Identità nei segnali"
      hint="Le proposte di progetto e l’interesse diretto mostrano sempre l’azienda."
      value={draft.identity_mode ?? ''}
      onChange={({ target }) =>
        onChange({ identity_mode: target.value as RadarPreference['identity_mode'] })
      }
    >
      <option value="visible">Visibile</option>
      <option value="limited">Limitata</option>
      <option value="anonymous">Anonima</option>
    </Select>
  );
}
