import { type ChangeEvent, useId, useState } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { Check } from '#ui/forms/Check.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import type { AgreementCandidate } from './agreement.records.ts';
import type { AgreementCreation } from './agreementCalls.records.ts';
import { labelOf, periodPhraseLabels, scopeLabel } from './labels.records.ts';

interface AgreementCreateFormProps {
  candidate: AgreementCandidate;
  visible: boolean;
  disabled: boolean;
  onClose(): void;
  onCreate(creation: AgreementCreation): void;
}

const decimal = { type: 'number', inputMode: 'decimal', step: 0.01, required: true } as const;

export function AgreementCreateForm(props: AgreementCreateFormProps) {
  const { candidate, visible, disabled, onClose, onCreate } = props;
  const { job, worker } = candidate;
  const { compensation_min: least, compensation_max: most, compensation_period: period } = job;
  const formId = useId();
  const [isChecked, setChecked] = useState(false);
  const [values, setValues] = useState({
    date: job.date ?? '',
    time_start: job.time_start ?? '',
    time_end: job.time_end ?? '',
    location: job.location ?? '',
    unit_amount: String(least ?? ''),
    total_hours: '',
    notes: '',
  });
  const field = (name: keyof typeof values) => ({
    name,
    disabled,
    value: values[name],
    onChange: ({ target }: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) =>
      setValues({ ...values, [name]: target.value }),
  });
  /** What the announcement says is not up for agreement. */
  const term = (name: 'date' | 'time_start' | 'time_end' | 'location') => ({
    ...field(name),
    readOnly: Boolean(job[name]),
    required: name !== 'time_end',
  });

  function submit(): void {
    const { notes, unit_amount, total_hours, ...terms } = values;
    onCreate({
      application_id: candidate.id,
      expected_revision: candidate.revision,
      terms: { ...terms, unit_amount: Number(unit_amount), total_hours: Number(total_hours) },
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
          <Button type="submit" form={formId} variant="filled" disabled={disabled || !isChecked}>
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
          if (!disabled && isChecked) submit();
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
        <Field label="Data di inizio" type="date" {...term('date')} />
        <div className="grid grid-cols-2 items-end gap-3">
          <Field label="Orario di inizio" type="time" {...term('time_start')} />
          <Field label="Orario di fine (facoltativo)" type="time" {...term('time_end')} />
        </div>
        <Field label="Luogo del lavoro" maxLength={500} {...term('location')} />
        <Field
          label="Importo per l’unità indicata nell’annuncio (€)"
          min={0}
          {...decimal}
          {...field('unit_amount')}
        />
        {period === 'hourly' && (
          <Field label="Ore totali concordate" min={0.01} {...decimal} {...field('total_hours')} />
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
