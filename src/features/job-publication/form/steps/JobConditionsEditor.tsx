/*
 * Draws the questions of the chosen mode and hands each answer back as a complete new conditions
 * object, keeping no state of its own. conditionFields is asked at each render with the current
 * answers, so the questions may follow from them. The arrangement is shown as cards and the other
 * fields by their type. withAnswer decides which earlier answers survive, and the caller must pass
 * the result back as value for it to show.
 */
import { FieldError, FieldLabel } from '#features/job-publication/form/fields.tsx';
import { arrangementNotes } from '#features/job-publication/rules/arrangements.records.ts';
import {
  type ConditionField,
  conditionFields,
} from '#features/job-publication/rules/conditionFields.records.ts';
import type { FieldErrors } from '#features/job-publication/rules/conditions.records.ts';
import type { ArrangementAssessment } from '#features/job-publication/rules/flashAdvisor.records.ts';
import type { JobConditions, JobWorkPath } from '#features/job-publication/rules/modes.records.ts';
import { entryOf } from '#features/job-publication/rules/values.records.ts';
import { AmountField } from '#ui/forms/AmountField.tsx';
import { Check } from '#ui/forms/Check.tsx';
import { ChoiceCards } from '#ui/forms/ChoiceCards.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { SecurityIcon } from '#ui/icons.ts';
import { Note } from '#ui/surfaces/Note.tsx';

interface JobConditionsEditorProps {
  mode: JobWorkPath;
  actorType: unknown;
  value: JobConditions;
  errors: FieldErrors;
  /**
   * Null when no advice applies; then neither the note nor the recommended mark appears.
   */
  assessment: ArrangementAssessment | null;
  /**
   * Gets the whole set and not a patch: a key missing from it is an answer that was dropped.
   */
  onChange(conditions: JobConditions): void;
}

/**
 * Looked up by mode without a fallback, so a new mode needs a text here.
 */
const notices = {
  flash:
    'Flash indica la durata, non il contratto. Per un turno organizzato dal datore non scegliere il lavoro autonomo solo perché dura poco. Gli strumenti INPS richiedono verifiche e attivazione esterne a Quillorant.',
  contratto:
    'Assunzione diretta. La somministrazione tramite agenzia non è disponibile in questo percorso.',
  stage:
    'Un percorso formativo, non un rapporto di lavoro. Convenzione, piano formativo e tutor devono essere definiti prima dell’attivazione. Indica l’indennità verificata con il promotore: Quillorant non certifica i minimi regionali.',
  freelance:
    'Incarico autonomo per freelance e liberi professionisti con partita IVA. Non inserire numeri fiscali o dati personali.',
};

/** After a deciding answer the others start over: a declaration must not pass to another contract. */
function withAnswer(mode: JobWorkPath, conditions: JobConditions, key: string, answer: unknown) {
  // In Flash a new contract kind keeps the arrangement and drops the rest: with arrangement 'a',
  // kind 'b' and other answers, choosing 'c' leaves only arrangement 'a' and kind 'c'.
  if (key === 'contract_kind' && mode === 'flash')
    return { arrangement: conditions.arrangement, [key]: answer };
  // Outside that case a deciding key leaves an object with itself alone. For other keys the old
  // answers are spread first, so that the new one replaces its own old value.
  const decides = ['arrangement', 'contract_kind', 'internship_kind'].includes(key);
  return { ...(!decides && conditions), [key]: answer };
}

/**
 * These take both columns of the grid on wider screens; on a phone it has one column anyway.
 */
const isWide = ({ key, type }: ConditionField) =>
  key === 'arrangement' || type === 'textarea' || type === 'checkbox';

export function JobConditionsEditor({
  mode,
  actorType,
  value,
  errors,
  assessment,
  onChange,
}: JobConditionsEditorProps) {
  // The tone and the closing sentence of the advice both follow blocksUnqualifiedWork, so they
  // must change together. The status role lets a screen reader announce new advice without moving
  // the focus.
  return (
    <>
      <Note>{notices[mode]}</Note>
      {assessment && (
        <Note
          role="status"
          icon={SecurityIcon}
          tone={assessment.blocksUnqualifiedWork ? 'amber' : 'sky'}
        >
          <p className="text-xs">Controllo del percorso</p>
          <p className="font-semibold">{assessment.title}</p>
          <p>{assessment.reason}</p>
          {assessment.blocksUnqualifiedWork && (
            <p className="mt-1 font-semibold">
              Per sicurezza, questo annuncio richiede il percorso professionale.
            </p>
          )}
        </Note>
      )}
      <div className="grid grid-cols-1 gap-4 sm:grid-cols-2">
        {conditionFields(mode, value, actorType).map((field) => {
          // Chosen by key and not by type, so an arrangement gets cards whatever its field says.
          // Both components are defined outside the render; one created in here would be mounted
          // anew each time, and a text field would lose its focus while typing.
          const Control = field.key === 'arrangement' ? ArrangementPicker : ConditionControl;
          // The key on the wrapper is what scrollToFirstConditionError looks for when this answer
          // is refused.
          return (
            <div
              key={field.key}
              data-condition-key={field.key}
              className={isWide(field) ? 'sm:col-span-2' : undefined}
            >
              <Control
                field={field}
                value={value[field.key]}
                error={errors[field.key]}
                recommended={assessment?.recommendation}
                onChange={(answer) => onChange(withAnswer(mode, value, field.key, answer))}
              />
            </div>
          );
        })}
      </div>
    </>
  );
}

interface ControlProps {
  field: ConditionField;
  /**
   * Answers can be text, numbers or booleans, so each control narrows the value itself.
   */
  value: unknown;
  error: string | undefined;
  recommended?: string | null;
  /**
   * A checkbox answers with a boolean, the other controls with text, the number field included.
   */
  onChange(answer: string | boolean): void;
}

function ArrangementPicker({ field, value, error, recommended, onChange }: ControlProps) {
  // A field without options gives no cards. Without a recommendation no option matches, so none is
  // marked.
  const choices = (field.options ?? []).map((option) => ({
    value: option.value,
    title: option.label,
    text: (
      <>
        {option.value === recommended && (
          <span className="block text-xs font-semibold text-accent">Consigliato</span>
        )}
        {entryOf(arrangementNotes, option.value)}
      </>
    ),
  }));
  // An arrangement not yet answered becomes the text 'undefined', which selects no card as long as
  // no option has that value.
  return (
    <div className="flex flex-col gap-1.5">
      <ChoiceCards
        label={field.label}
        className="sm:grid-cols-2"
        value={String(value)}
        choices={choices}
        onValueChange={onChange}
      />
      <FieldError message={error} />
    </div>
  );
}

function ConditionControl({ field, value, error, onChange }: ControlProps) {
  const { key, type, max } = field;
  // The prefix keeps these names apart from the form's own top-level fields.
  const name = `conditions.${key}`;
  // Handled apart, since it takes checked where the others take text. Only true counts as ticked;
  // a missing answer or any text does not.
  if (type === 'checkbox') {
    return (
      <Check
        className="ql-choice rounded-lg border px-3"
        name={name}
        label={field.label}
        error={error}
        checked={value === true}
        onCheckedChange={onChange}
      />
    );
  }
  // Shared by all the text-like controls. The value must be a string from the first render on, or
  // React would see the input turn from uncontrolled to controlled: 20 becomes '20', and a missing
  // answer or a boolean becomes ''.
  const control = {
    name,
    error,
    label: <FieldLabel optional={!field.required}>{field.label}</FieldLabel>,
    value: typeof value === 'string' || typeof value === 'number' ? String(value) : '',
    onChange: ({ target }: { target: { value: string } }) => onChange(target.value),
  };
  switch (type) {
    case 'select':
      return (
        <Select {...control}>
          <option value="">Seleziona</option>
          {field.options?.map((option) => (
            <option key={option.value} value={option.value}>
              {option.label}
            </option>
          ))}
        </Select>
      );
    case 'textarea':
      return <TextArea {...control} maxLength={max} />;
    case 'number':
      return <AmountField {...control} />;
    // Any other type goes to the input as it stands, so a further plain input type needs no case
    // of its own.
    default:
      return <Field {...control} type={type} maxLength={max} autoComplete="off" />;
  }
}
