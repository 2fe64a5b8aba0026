/*
 * Drafts the terms of an agreement from an accepted application and hands them to onCreate. Terms
 * the announcement names are read-only, and the rest are typed. Where the announcement has changed
 * since, one button swaps the accepted terms for the new ones and back, and the minimum amount
 * follows the days. The values live in a kept form, and everything else, from the button's label
 * to the sum shown, is worked out from them at each render.
 */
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
import type { JobDetails } from '../announcement/job.records.ts';
import { formatJobPay } from '../announcement/labels.records.ts';
import { promisedOn } from '../announcement/workDays.records.ts';
import { lastDayOf } from '../announcement/workHours.records.ts';
import { ChangedTerms } from '../applications/ChangedTerms.tsx';
import { DetailField } from '../applications/DetailField.tsx';
import type { AgreementCandidate, WorkAgreement } from './agreement.records.ts';
import type { AgreementCreation } from './agreementCalls.records.ts';
import { scopeLabel, sumFacts } from './labels.records.ts';
import { agreedSum, toCents } from './sum.records.ts';

interface AgreementCreateFormProps {
  /**
   * Its job holds the terms as the worker accepted them; changed_job, if there, holds the
   * announcement as it reads now.
   */
  candidate: AgreementCandidate;
  /** Its terms are where the correction starts from. */
  refused?: WorkAgreement;
  visible: boolean;
  disabled: boolean;
  onClose(): void;
  onCreate(creation: AgreementCreation): void;
}

/**
 * Both times share one word, so that a move of both is told once. The keys also decide which terms
 * can move, and in what order they are named.
 */
const termNames = {
  date: 'giorno',
  date_end: 'ultimo giorno',
  time_start: 'orario',
  time_end: 'orario',
  location: 'luogo',
};
type MovableTerm = keyof typeof termNames;
const movableTerms = Object.keys(termNames) as MovableTerm[];

/**
 * Missing terms become empty text, the way the fields hold them, so that they can be compared with
 * the form's values by ===.
 */
const movableTermsOf = (job: JobDetails): Record<MovableTerm, string> => ({
  date: job.date ?? '',
  date_end: lastDayOf(job) ?? '',
  time_start: job.time_start ?? '',
  time_end: job.time_end ?? '',
  location: job.location ?? '',
});

/** "Proponi giorno e luogo nuovi" */
function describeMove(moved: readonly MovableTerm[]): string {
  // The last day goes unsaid when the first one moves too. Moving both days and both times leaves
  // giorno, orario, orario, then two names without the repeat: "Proponi giorno e orario nuovi".
  const told = moved.filter((name) => name !== 'date_end' || !moved.includes('date'));
  const names = [...new Set(told.map((name) => termNames[name]))];
  const words = new Intl.ListFormat('it').format(names);
  return `Proponi ${words} ${names.length > 1 ? 'nuovi' : 'nuovo'}`;
}

/**
 * A fault in the writing comes before the minimum. The minimum itself passes: with 100 announced,
 * '100' is fine and '99' is too little. Text that is no number compares as false and is left to
 * amountFault.
 */
function findAmountError(typed: string, announced: number): string | undefined {
  const isLess = typed !== '' && Number(typed) < announced;
  const tooLittle = `Meno del minimo dell’annuncio, ${formatEuro(announced)}`;
  return amountFault(typed) ?? (isLess ? tooLittle : undefined);
}

export function AgreementCreateForm(props: AgreementCreateFormProps) {
  const { candidate, refused, visible, disabled, onClose, onCreate } = props;
  const { job, worker, changed_job } = candidate;
  const { compensation_min: announced, compensation_period: period } = job;
  const formId = useId();
  // Not part of the kept form, so a form that is mounted anew has to be ticked again.
  const [isChecked, setChecked] = useState(false);
  const isHourly = period === 'hourly';
  // Refused terms fill in the day, times and place only where the announcement leaves them out.
  // For the amount it is the other way round: the refused one comes before the announced minimum.
  const earlier = refused?.terms;
  const accepted = movableTermsOf(job);
  const today = changed_job ? movableTermsOf(changed_job) : accepted;
  // The refused revision is part of the key, so a further refusal starts from its own terms and
  // not from the draft of the one before.
  const key = `agreement ${job.author_context_id} ${candidate.id} ${refused?.revision ?? ''}`;
  // Kept for whoever closes the form by accident, and after a refusal.
  const form = useKeptForm(key, {
    date: accepted.date || earlier?.date || '',
    date_end: accepted.date_end,
    time_start: accepted.time_start || earlier?.time_start || '',
    time_end: accepted.time_end || earlier?.time_end || '',
    location: accepted.location || earlier?.location || '',
    unit_amount: String(earlier?.unit_amount ?? announced ?? ''),
    total_hours: String((isHourly && earlier?.unit_count) || ''),
    notes: refused?.notes ?? '',
  });
  const { values } = form;
  const field = (name: keyof typeof values) => ({ ...form.field(name), disabled });
  // Empty hours pass here and are left to the field's required; '0' does not pass.
  const hasHours = !isHourly || !values.total_hours || Number(values.total_hours) > 0;
  /** What the announcement says is not up for agreement. */
  const term = (name: MovableTerm) => ({
    ...field(name),
    readOnly: Boolean(job[name]),
    required: name !== 'time_end',
  });

  // Measured against what was accepted, not against today's announcement, which may have changed
  // again.
  const isMoved = (name: MovableTerm) => values[name] !== accepted[name];
  // A term the announcement left open is expected to differ once typed, and that is no move. The
  // last day has no field, so a difference there can come from a move alone.
  const isTyped = (name: MovableTerm) => name !== 'date_end' && !job[name];
  // The worker was told of the new ones, and confirms them with the rest. The announcement may leave
  // them again after they were proposed here: no field would lead back then.
  const movable = movableTerms.filter(
    (name) => today[name] !== accepted[name] || (isMoved(name) && !isTyped(name)),
  );
  const hasMoved = movable.some(isMoved);
  const { date, date_end, unit_amount } = values;
  // For flash jobs the days held in the form replace the announced ones. If 18 to 28 January was
  // proposed and the announcement then went back to 10 to 12, the pay is still reckoned for the
  // proposed days.
  const ownDays = hasMoved && job.opportunity_scope === 'flash' && { date, date_end };
  const movedJob = promisedOn(job, { ...(changed_job ?? job), ...ownDays });
  // offer is what the form stands on now, and other is where the button would lead. Minimum, sum
  // and announced pay are all taken from offer.
  const [offer, other] = hasMoved ? [movedJob, job] : [job, movedJob];
  const { compensation_min: least } = offer;
  // Works in both directions and changes only the movable terms. The amount follows while it
  // equals the minimum being left: 300 for three days becomes 1100 for eleven, but a typed 350
  // stays and is then reported as too little.
  function move(): void {
    const source = hasMoved ? accepted : today;
    const moved = Object.fromEntries(movable.map((name) => [name, source[name]]));
    // A total sum goes with its days.
    const isLeast = least !== other.compensation_min && Number(values.unit_amount) === least;
    form.change({ ...moved, ...(isLeast && { unit_amount: String(other.compensation_min) }) });
  }

  const amountError = findAmountError(values.unit_amount, least ?? 0);
  // Stays false while the amount is empty or faulty, which hides the breakdown.
  const sum =
    unit_amount !== '' &&
    !amountError &&
    agreedSum(
      { ...offer, date, date_end },
      toCents(Number(unit_amount)),
      Number(values.total_hours),
    );
  const canSubmit = !disabled && isChecked && !amountError && hasHours;
  const moveButton = movable.length > 0 && (
    <Button size="sm" variant="outline" disabled={disabled} onClick={move}>
      {hasMoved ? 'Torna a quanto accettato' : describeMove(movable)}
    </Button>
  );

  function submit(): void {
    const { notes, date_end, ...typed } = trimmedTexts(values);
    // It goes with the first day, and is only named where that could be either.
    const own = [accepted, today].find(({ date }) => date === typed.date)?.date_end ?? '';
    // With 10 to 12 January accepted and 10 to 20 announced now, the first day fits both, and the
    // accepted one is found first. So the 12th is left out and the 20th is sent. If the first day
    // fits neither, a last day is sent whenever there is one. Null says that there is none where
    // one would be expected.
    const lastDay = date_end === own ? {} : { date_end: date_end || null };
    // Amount and hours are still text in typed; the numbers are spread after it and replace them.
    const unit_amount = Number(typed.unit_amount);
    // Hours that are not asked for go out as 0, whatever the kept form holds.
    const total_hours = isHourly ? Number(typed.total_hours) : 0;
    onCreate({
      application_id: candidate.id,
      expected_revision: candidate.revision,
      terms: { ...typed, ...lastDay, unit_amount, total_hours },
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
          // Asked again here, so that a submit event does not depend on the button being disabled.
          if (canSubmit) submit();
        }}
      >
        <Note>
          I termini saranno visibili alle due parti e alle persone autorizzate nei loro profili
          aziendali. Dopo la creazione non possono essere modificati. Nessuna firma giuridica o
          pagamento viene eseguito.
        </Note>
        <p className="font-semibold">
          {`Importo dell’annuncio: ${formatJobPay(offer, { missingLabel: 'non indicato' })}.`}
        </p>
        {changed_job ? (
          <ChangedTerms accepted={job} changed={changed_job} actions={moveButton} />
        ) : (
          moveButton && (
            <Note tone="amber" actions={moveButton}>
              L’annuncio è tornato com’era.
            </Note>
          )
        )}
        <Field
          label="Data di inizio"
          type="date"
          hint={values.date_end && `Ultimo giorno: ${formatDate(values.date_end, 'long')}`}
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
        {sum && (
          <dl className="grid grid-cols-2 gap-x-4">
            {Object.entries(sumFacts(sum)).map(([label, value]) => (
              <DetailField key={label} label={label} value={value} />
            ))}
          </dl>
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
