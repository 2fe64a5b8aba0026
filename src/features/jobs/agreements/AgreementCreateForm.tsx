import { useId, useState } from 'react';
import { trimmedTexts } from '#core/data/textLength.ts';
import { amountFault } from '#core/display/amounts.ts';
import { formatDate, formatEuro } from '#core/display/format.ts';
import { Button } from '#ui/commands/Button.tsx';
import { AmountField } from '#ui/forms/AmountField.tsx';
import { Check } from '#ui/forms/Check.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { useKeptForm } from '#ui/forms/useKeptForm.ts';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { ChangedTerms } from '../applications/ChangedTerms.tsx';
import type { AgreementCandidate, WorkAgreement } from './agreement.records.ts';
import type { AgreementCreation } from './agreementCalls.records.ts';
import { labelOf, periodPhraseLabels, scopeLabel } from './labels.records.ts';

interface AgreementCreateFormProps {
  candidate: AgreementCandidate;
  /** Its terms are where the correction starts from. */
  refused?: WorkAgreement;
  visible: boolean;
  disabled: boolean;
  onClose(): void;
  onCreate(creation: AgreementCreation): void;
}

const movableTerms = ['date', 'time_start', 'time_end', 'location'] as const;
const termNames = { date: 'giorno', time_start: 'orario', time_end: 'orario', location: 'luogo' };

/** "Proponi giorno e luogo nuovi" */
function describeMove(moved: readonly (typeof movableTerms)[number][]): string {
  const names = [...new Set(moved.map((name) => termNames[name]))];
  const words = new Intl.ListFormat('it').format(names);
  return `Proponi ${words} ${names.length > 1 ? 'nuovi' : 'nuovo'}`;
}

function findAmountError(typed: string, announced: number): string | undefined {
  const isLess = typed !== '' && Number(typed) < announced;
  const tooLittle = `Meno del minimo dell’annuncio, ${formatEuro(announced)}`;
  return amountFault(typed) ?? (isLess ? tooLittle : undefined);
}

export function AgreementCreateForm(props: AgreementCreateFormProps) {
  const { candidate, refused, visible, disabled, onClose, onCreate } = props;
  const { job, worker, changed_job } = candidate;
  const { compensation_min: least, compensation_max: most, compensation_period: period } = job;
  const formId = useId();
  const [isChecked, setChecked] = useState(false);
  const isHourly = period === 'hourly';
  const earlier = refused?.terms;
  const key = `agreement ${job.author_context_id} ${candidate.id} ${refused?.revision ?? ''}`;
  // Kept for whoever closes the form by accident, and after a refusal.
  const form = useKeptForm(key, {
    date: job.date || earlier?.date || '',
    time_start: job.time_start || earlier?.time_start || '',
    time_end: job.time_end || earlier?.time_end || '',
    location: job.location || earlier?.location || '',
    unit_amount: String(earlier?.unit_amount ?? least ?? ''),
    total_hours: String((isHourly && earlier?.unit_count) || ''),
    notes: refused?.notes ?? '',
  });
  const { values } = form;
  const field = (name: keyof typeof values) => ({ ...form.field(name), disabled });
  const amountError = findAmountError(values.unit_amount, least ?? 0);
  const hasHours = !isHourly || !values.total_hours || Number(values.total_hours) > 0;
  /** What the announcement says is not up for agreement. */
  const term = (name: (typeof movableTerms)[number]) => ({
    ...field(name),
    readOnly: Boolean(job[name]),
    required: name !== 'time_end',
  });

  // The worker was told of the new ones, and confirms them with the rest.
  const movable = changed_job ? movableTerms.filter((name) => changed_job[name] !== job[name]) : [];
  const hasMoved = movable.some((name) => values[name] !== (job[name] ?? ''));
  function move(): void {
    const source = hasMoved ? job : changed_job!;
    form.change(Object.fromEntries(movable.map((name) => [name, source[name] ?? ''])));
  }

  // The last day comes with the first one, and cannot be typed.
  const lastDay = [job, changed_job].find((one) => one?.date === values.date)?.date_end;
  const isLonger = Boolean(lastDay) && lastDay !== values.date;

  const canSubmit = !disabled && isChecked && !amountError && hasHours;

  function submit(): void {
    const { notes, ...typed } = trimmedTexts(values);
    const unit_amount = Number(typed.unit_amount);
    const total_hours = isHourly ? Number(typed.total_hours) : 0;
    onCreate({
      application_id: candidate.id,
      expected_revision: candidate.revision,
      terms: { ...typed, unit_amount, total_hours },
      notes,
    });
  }

  return (
    <Sheet
      editor
      open={visible}
      onClose={onClose}
      title="Crea scheda d’incarico"
      description={[job.title, worker.name, scopeLabel(job.opportunity_scope)].join(' · ')}
      footer={
        <>
          <Button onClick={onClose}>Annulla</Button>
          <Button type="submit" form={formId} variant="filled" disabled={!canSubmit}>
            Crea scheda condivisa
          </Button>
        </>
      }
    >
      <form
        id={formId}
        className="flex flex-col gap-4"
        onSubmit={(event) => {
          event.preventDefault();
          if (canSubmit) submit();
        }}
      >
        <Note>
          I termini saranno visibili alle due parti e alle persone autorizzate nei loro profili
          aziendali. Dopo la creazione non possono essere modificati. Nessuna firma giuridica o
          pagamento viene eseguito.
        </Note>
        <p className="font-semibold">
          {`Importo dell’annuncio: ${least}–${most ?? least} EUR · ${labelOf(periodPhraseLabels, period)}.`}
        </p>
        {changed_job && (
          <ChangedTerms
            accepted={job}
            changed={changed_job}
            actions={
              movable.length > 0 && (
                <Button size="sm" variant="outline" disabled={disabled} onClick={move}>
                  {hasMoved ? 'Torna a quanto accettato' : describeMove(movable)}
                </Button>
              )
            }
          />
        )}
        <Field
          label="Data di inizio"
          type="date"
          hint={isLonger && `Ultimo giorno: ${formatDate(lastDay, 'long')}`}
          {...term('date')}
        />
        <div className="grid grid-cols-2 items-end gap-3">
          <Field label="Orario di inizio" type="time" {...term('time_start')} />
          <Field label="Orario di fine (facoltativo)" type="time" {...term('time_end')} />
        </div>
        <Field label="Luogo del lavoro" maxLength={500} {...term('location')} />
        <AmountField
          required
          label="Importo per l’unità indicata nell’annuncio (€)"
          error={amountError}
          {...field('unit_amount')}
        />
        {isHourly && (
          <AmountField
            required
            label="Ore totali concordate"
            error={!hasHours && 'Scrivi le ore, per esempio 7,5'}
            {...field('total_hours')}
          />
        )}
        <TextArea
          label="Note condivise (facoltative)"
          hint="Non inserire contatti privati o dati fiscali. La descrizione e il CCNL vengono conservati dall’annuncio."
          maxLength={2000}
          {...field('notes')}
        />
        <Check
          label="Ho verificato date, importi e requisiti. Le eventuali attivazioni del rapporto vanno eseguite fuori dall’app."
          checked={isChecked}
          disabled={disabled}
          onCheckedChange={setChecked}
        />
      </form>
    </Sheet>
  );
}
