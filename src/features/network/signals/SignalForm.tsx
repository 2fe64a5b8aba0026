/*
 * Lets a company pick the kind of a signal and whether to link an opportunity to it. The form
 * keeps no state: each change goes up as a whole new draft, and submitting only calls `onSubmit`,
 * so the parent sends what its own draft says.
 */
import { Button } from '#ui/commands/Button.tsx';
import { Check } from '#ui/forms/Check.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { SendIcon } from '#ui/icons.ts';
import { Card } from '#ui/surfaces/Card.tsx';
import { type SignalKind, signalKindLabels } from './signal.records.ts';
import type { RadarSignalsInput } from './useRadarSignals.ts';

export interface SignalDraft {
  kind: SignalKind;
  /**
   * Counts only together with a `source`: without one the checkbox is left out, and the dialog
   * checks both before it names the opportunity.
   */
  isLinked: boolean;
}

interface SignalFormProps extends Pick<RadarSignalsInput, 'workerName' | 'source'> {
  draft: SignalDraft;
  saving: boolean;
  onChange(draft: SignalDraft): void;
  onSubmit(): void;
}

/**
 * The Italian article differs by noun, so each type brings its own: a source of type 'job' gives
 * "Collega l’annuncio:" and then its title.
 */
const linkWords = { need: 'la ricerca', project: 'il progetto', job: 'l’annuncio' };

export function SignalForm(props: SignalFormProps) {
  const { workerName, source, draft, saving, onChange, onSubmit } = props;
  return (
    <Card>
      <form
        className="flex flex-col gap-3"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load a page, losing the
          // dialog.
          event.preventDefault();
          onSubmit();
        }}
      >
        <p className="text-base font-semibold">Invia a {workerName || 'questo talento'}.</p>
        <Select
          label="Tipo di segnale"
          value={draft.kind}
          onChange={({ target }) => onChange({ ...draft, kind: target.value as SignalKind })}
        >
          {Object.entries(signalKindLabels).map(([kind, label]) => (
            <option key={kind} value={kind}>
              {label}
            </option>
          ))}
        </Select>
        {source && (
          <Check
            label={`Collega ${linkWords[source.type]}: ${source.title}`}
            hint={
              draft.isLinked &&
              'Il collegamento richiede identità aziendale visibile e una ricerca pubblica, un progetto pubblico disponibile o un annuncio attivo. La risposta esprime interesse; non è una candidatura.'
            }
            checked={draft.isLinked}
            onCheckedChange={(isLinked) => onChange({ ...draft, isLinked })}
          />
        )}
        <p className="text-xs text-muted">
          Proposte e interessi diretti richiedono che l’identità dell’azienda sia visibile nelle
          impostazioni Radar. I segnali riservati seguono i consensi di entrambi.
        </p>
        <Button type="submit" variant="filled" icon={SendIcon} busy={saving}>
          Invia segnale
        </Button>
      </form>
    </Card>
  );
}
