/*
 * Renders the pay part of the form: amount format, one or two amounts, the period they refer to,
 * and the extras above the minimum. Mode and conditions decide titles, notes, allowed periods and
 * which fields appear. The section reads those deciding values with `useValues` and writes the
 * format and period back with `change`, while the amount fields are tied to the form by name.
 * Errors are computed elsewhere and come in as a prop, to be shown beside the field they belong
 * to.
 */
import {
  BoundCheck,
  BoundAmount,
  BoundTextArea,
  FieldError,
  FieldLabel,
  PublicationSection,
} from '#features/job-publication/form/fields.tsx';
import { usePublication, useValues } from '#features/job-publication/form/usePublication.ts';
import {
  hasSuperminimum,
  isSingleAmount,
} from '#features/job-publication/form/formValues.records.ts';
import type { FieldErrors } from '#features/job-publication/rules/conditions.records.ts';
import type { JobConditions, JobWorkPath } from '#features/job-publication/rules/modes.records.ts';
import {
  allowedPayPeriods,
  payPeriodOptions,
} from '#features/job-publication/rules/payPeriods.records.ts';
import { Segmented } from '#ui/choices/Segmented.tsx';
import { ChoiceCards } from '#ui/forms/ChoiceCards.tsx';
import { Note } from '#ui/surfaces/Note.tsx';

/**
 * Covers each work path, since the section looks its title up by mode with no fallback.
 */
const titles = {
  stage: 'Indennità e rimborsi',
  contratto: 'Retribuzione proposta',
  flash: 'Compenso proposto',
  freelance: 'Compenso proposto',
};

/**
 * Stage and freelance are settled by mode alone. The arrangement matters only for what remains,
 * contratto and flash.
 */
function describePay(mode: JobWorkPath, { arrangement }: JobConditions): string {
  if (mode === 'stage')
    return 'Un importo mensile, distinto dai rimborsi. Nessuna RAL o fascia salariale.';
  if (mode === 'freelance')
    return 'Importi al netto di IVA e contributi eventualmente applicabili.';
  // For example, a flash job under 'presto' gets the text that separates the worker's pay from the
  // charges on the user, while one under another arrangement gets the text on the guaranteed gross
  // amount.
  return arrangement === 'libretto_famiglia' || arrangement === 'presto'
    ? 'Indica il compenso destinato al prestatore, separato dagli oneri a carico dell’utilizzatore. Verifica con INPS importi e unità di pagamento.'
    : 'Importo lordo garantito per persona; premi e rimborsi non sostituiscono il minimo.';
}

export function PaySection({ errors }: { errors: FieldErrors }) {
  const { change } = usePublication();
  // These five values are the ones this hook renders again for, and the only ones that
  // `isSingleAmount` and `hasSuperminimum` receive. A rule that starts to depend on another value
  // needs its name added here. The amounts themselves are left out, so typing one does not render
  // the section again through this hook.
  const values = useValues(
    'contract_type',
    'conditions',
    'employment_regime',
    'amountRange',
    'compensation_period',
  );
  const { contract_type: mode, conditions, compensation_period: period } = values;
  // Drives the fields as well as the switch: true gives a single amount labelled 'Importo (€)',
  // false gives 'Da (€)' and a second field 'A (€)'. The switch is shown only for contratto and
  // freelance, but this result counts in the other modes too.
  const singleAmount = isSingleAmount(values);
  const isStage = mode === 'stage';
  // Only a curricular internship gets the note that 0 may be entered. It changes no validation
  // here.
  const mayBeUnpaid = isStage && conditions.internship_kind === 'curricular';
  // A stage does not use this label: its first field is named as a monthly allowance instead.
  const amountLabel = singleAmount ? 'Importo (€)' : 'Da (€)';
  const allowed = allowedPayPeriods(mode, conditions);
  // Filtering the full options, rather than mapping the allowed values, keeps their fixed order
  // and brings their labels along. If two periods are allowed the cards stand in two columns; if
  // one is left, the column class is dropped.
  const periods = payPeriodOptions.filter(({ value }) => allowed.includes(value));
  return (
    <PublicationSection title={titles[mode]} description={describePay(mode, conditions)}>
      {(mode === 'contratto' || mode === 'freelance') && (
        <Segmented
          label="Formato del compenso"
          value={singleAmount ? 'single' : 'range'}
          items={[
            { value: 'single', label: 'Importo unico' },
            { value: 'range', label: 'Fascia di importo' },
          ]}
          onValueChange={(format) => change({ amountRange: format === 'range' })}
        />
      )}
      <div className="grid auto-cols-fr grid-flow-col gap-3">
        <BoundAmount
          name="compensation_min"
          data-publication-field="compensation_min"
          label={isStage ? 'Indennità mensile (€)' : amountLabel}
          aria-label={isStage ? 'Indennità mensile' : 'Compenso minimo'}
          error={errors.compensation_min}
        />
        {!singleAmount && (
          <BoundAmount
            name="compensation_max"
            data-publication-field="compensation_max"
            label="A (€)"
            aria-label="Compenso massimo"
            error={errors.compensation_max}
          />
        )}
      </div>
      <div
        role="group"
        aria-label="Periodo del compenso"
        data-publication-field="compensation_period"
        className="flex flex-col gap-1.5"
      >
        <ChoiceCards
          label="A cosa si riferisce l’importo?"
          className={periods.length > 1 ? 'grid-cols-2' : undefined}
          value={period}
          choices={periods.map(({ value, label }) => ({ value, title: label }))}
          onValueChange={(chosen) => change({ compensation_period: chosen })}
        />
        <FieldError message={errors.compensation_period} />
      </div>
      {mode === 'flash' && period === 'total' && (
        <Note>Totale per persona per tutti i giorni indicati, non per ciascun giorno.</Note>
      )}
      {mayBeUnpaid && (
        <Note>
          Se l’indennità non è prevista puoi indicare 0: sarà scritto chiaramente nell’annuncio.
          Verifica la disciplina con il promotore.
        </Note>
      )}
      {hasSuperminimum(values) && <PayAboveMinimum error={errors.superminimum_monthly} />}
    </PublicationSection>
  );
}

/**
 * Shown only while `hasSuperminimum` accepts the current values. It holds no state of its own: the
 * three fields name the form values they edit. An error is passed to the amount alone, so a new
 * rule for the check or the note would need its own error handed down.
 */
function PayAboveMinimum({ error }: { error: string | undefined }) {
  return (
    <>
      <BoundAmount
        name="superminimum_monthly"
        data-publication-field="superminimum_monthly"
        label={<FieldLabel optional>Superminimo mensile</FieldLabel>}
        placeholder="Esempio: 150"
        hint="Indica soltanto la quota fissa aggiuntiva rispetto al minimo CCNL."
        error={error}
      />
      <BoundCheck
        name="superminimum_absorbable"
        label="Superminimo assorbibile"
        hint="Può essere ridotto quando aumentano i minimi contrattuali. Lascia non selezionato se non è assorbibile."
      />
      <BoundTextArea
        name="variable_compensation_note"
        maxLength={5000}
        label={<FieldLabel optional>Parte variabile o premi</FieldLabel>}
        aria-label="Premi e parte variabile"
        placeholder="Spiega importo, criteri e frequenza. La parte variabile non sostituisce il minimo garantito."
      />
    </>
  );
}
