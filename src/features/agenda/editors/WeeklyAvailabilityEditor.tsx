/*
 * Edits the weekly availability: time zone, a list of slots, notice and duration limits, and
 * status. Each slot is wrapped in a row with a key, because slots carry no id of their own;
 * changes replace the row list as a whole. Number fields stay text while they are typed and are
 * converted on submit, where the rows are stripped to bare slots and the result is validated.
 * EditorFrame handles locking, closing and the outcome of the save.
 */
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { AmountField } from '#ui/forms/AmountField.tsx';
import { Check } from '#ui/forms/Check.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { AddIcon, DeleteIcon } from '#ui/icons.ts';
import {
  type AvailabilitySlot,
  dayNames,
  mostSlots,
  validateWeeklySchedule,
  type WeeklyAvailability,
  workModes,
} from '../adapter/agenda.records.ts';
import type { DraftControls } from './DraftOutcome.tsx';
import { EditorFrame, optionsOf } from './EditorFrame.tsx';
import { rowsOf } from './slots.records.ts';
import { useDraftFields } from './useDraftFields.ts';

const texts = {
  conflict:
    'La disponibilità è cambiata. Ricarica e verifica la bozza prima di usare lo stato aggiornato.',
  invalid: 'Salvataggio non riuscito. Ricarica e verifica il fuso e i dati della bozza.',
  uncertain: 'Salvataggio non confermato. Riprova lo stesso comando.',
};

/**
 * Serves twice: as the only row when no schedule is stored, and as the content of each added slot.
 * It starts disabled, so an added slot counts as enabled only after a deliberate tick.
 */
const usualSlot: AvailabilitySlot = {
  day_of_week: 1,
  enabled: false,
  start_time: '09:00',
  end_time: '17:00',
  work_mode: 'hybrid',
};

/** An emptied field is no zero. */
const numberOf = (typed: string) => (typed === '' ? null : Number(typed));

interface WeeklyAvailabilityEditorProps {
  /**
   * Null when nothing is stored yet; the form then starts from the defaults below.
   */
  schedule: WeeklyAvailability | null;
  controls: DraftControls;
  onSubmit(schedule: WeeklyAvailability): void;
}

export function WeeklyAvailabilityEditor(props: WeeklyAvailabilityEditorProps) {
  const { schedule, controls, onSubmit } = props;
  // Stored rows get their place in the list as key, 0 and up. Their number is needed again when a
  // slot is added.
  const storedRows = rowsOf(schedule?.weekly_slots ?? [usualSlot]);
  // Numbers are held as strings so that an emptied field can stay empty instead of turning into 0.
  const form = useDraftFields(controls.fieldsKey, {
    timezone: schedule?.timezone ?? 'Europe/Rome',
    rows: storedRows,
    notice: String(schedule?.booking_notice_hours ?? 24),
    minimum: String(schedule?.minimum_duration_minutes ?? 60),
    maximum: String(schedule?.maximum_duration_minutes ?? 480),
    isPublic: schedule?.public_summary_enabled ?? false,
    status: schedule?.status ?? 'active',
  });
  const { values, field, change } = form;
  const { rows } = values;

  // The row keys serve the draft alone and are dropped here. An emptied number goes out as null,
  // which the validator sees as different from a typed 0; for the notice, 0 is within the field's
  // range.
  function submit(): void {
    const input: unknown = {
      timezone: values.timezone.trim(),
      weekly_slots: rows.map(({ slot }) => slot),
      booking_notice_hours: numberOf(values.notice),
      minimum_duration_minutes: numberOf(values.minimum),
      maximum_duration_minutes: numberOf(values.maximum),
      public_summary_enabled: values.isPublic,
      status: values.status,
    };
    // The validator narrows the unknown input to a schedule. A refusal is tied to the present
    // values, so the error disappears as soon as one of them changes.
    if (validateWeeklySchedule(input)) onSubmit(input);
    else form.reject();
  }

  // The lower bound of the longest duration follows the shortest one as typed: with 90 it is 90,
  // with 5 or an empty field it is 15.
  return (
    <EditorFrame
      title="Modifica disponibilità settimanale"
      note="Gli orari delle fasce si riferiscono al fuso configurato. Il fuso viene verificato al salvataggio."
      saveLabel="Salva disponibilità"
      texts={texts}
      controls={controls}
      isDirty={form.isDirty}
      error={form.isWrong && 'Verifica fuso orario, fasce distinte e limiti di durata e preavviso.'}
      onSubmit={submit}
    >
      <Field
        label="Fuso orario"
        required
        maxLength={80}
        className="col-span-2"
        {...field('timezone')}
      />
      {rows.map(({ key, slot }, index) => (
        <SlotFields
          key={key}
          slot={slot}
          position={index + 1}
          isOnly={rows.length === 1}
          onChange={(patch) =>
            change({ rows: rows.with(index, { key, slot: { ...slot, ...patch } }) })
          }
          onRemove={() => change({ rows: rows.toSpliced(index, 1) })}
        />
      ))}
      <Button
        icon={AddIcon}
        className="col-span-2"
        disabled={rows.length >= mostSlots}
        onClick={() => {
          // A key of a removed stored slot must not be used again, or the added slot would pass
          // for the stored one when the draft is laid over a newer schedule. With two stored slots
          // (keys 0 and 1) and the second removed, the result is max(2, 0 + 1) = 2, not 1.
          // Removing keeps the order, so the last row has the highest key.
          const key = Math.max(storedRows.length, rows.at(-1)!.key + 1);
          change({ rows: [...rows, { key, slot: usualSlot }] });
        }}
      >
        Aggiungi fascia
      </Button>
      <AmountField
        label="Preavviso in ore"
        whole
        min={0}
        max={8760}
        className="col-span-2"
        {...field('notice')}
      />
      <AmountField
        label="Durata minima in minuti"
        whole
        min={15}
        max={1440}
        className="max-sm:col-span-2"
        {...field('minimum')}
      />
      <AmountField
        label="Durata massima in minuti"
        whole
        min={Math.max(15, Number(values.minimum) || 0)}
        max={10_080}
        className="max-sm:col-span-2"
        {...field('maximum')}
      />
      <Check label="Riepilogo pubblico" className="col-span-2 -my-2" {...form.check('isPublic')} />
      <Select label="Stato disponibilità" className="col-span-2" {...field('status')}>
        {optionsOf({ active: 'Attiva', paused: 'In pausa' })}
      </Select>
    </EditorFrame>
  );
}

interface SlotFieldsProps {
  slot: AvailabilitySlot;
  position: number;
  /**
   * True for the single remaining slot, whose remove button is then disabled; adding a slot reads
   * the key of the last row.
   */
  isOnly: boolean;
  /**
   * Takes only the changed properties; the editor merges them into the slot and keeps the row's
   * key.
   */
  onChange(patch: Partial<AvailabilitySlot>): void;
  onRemove(): void;
}

function SlotFields({ slot, position, isOnly, onChange, onRemove }: SlotFieldsProps) {
  // Covers the properties whose value is a string, as the inputs deliver it. The day is a number
  // and has its own handler with a conversion.
  const field = (name: 'start_time' | 'end_time' | 'work_mode') => ({
    value: slot[name],
    onChange: ({ target }: { target: { value: string } }) => onChange({ [name]: target.value }),
  });
  // The end time is compared as text, which works because time inputs give zero-padded 24-hour
  // values: "09:00" sorts before "17:00". An equal end is marked too, an empty one is not.
  return (
    <fieldset className="col-span-2 grid min-w-0 grid-cols-2 gap-3 rounded-md border border-line px-3 pt-1 sm:grid-cols-4">
      <legend className="px-1 font-semibold">Fascia {position}</legend>
      <Select
        label="Giorno"
        value={slot.day_of_week}
        onChange={({ target }) => onChange({ day_of_week: Number(target.value) })}
      >
        {optionsOf(dayNames)}
      </Select>
      <Select label="Modalità" {...field('work_mode')}>
        {optionsOf(workModes)}
      </Select>
      <Field label="Inizio fascia" type="time" required {...field('start_time')} />
      <Field
        label="Fine fascia"
        type="time"
        required
        fault={slot.end_time !== '' && slot.end_time <= slot.start_time && 'Deve seguire l’inizio'}
        {...field('end_time')}
      />
      <div className="col-span-full -mt-2 flex items-center justify-between">
        <Check
          label="Abilitata"
          checked={slot.enabled}
          onCheckedChange={(enabled) => onChange({ enabled })}
        />
        <IconButton
          icon={DeleteIcon}
          label={`Rimuovi fascia ${position}`}
          disabled={isOnly}
          onClick={onRemove}
        />
      </div>
    </fieldset>
  );
}
