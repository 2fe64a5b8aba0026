/*
 * Edits one agenda event, new or existing, as a draft of plain field values held under
 * controls.fieldsKey. Times travel from stored instants to UTC field text on the way in and back
 * through instant() on the way out. On submit the values are assembled, checked by
 * validateAgendaEventInput, and either handed to onSubmit or marked as rejected. For a new event
 * the end time may follow the start, measured against the times noted when the start field got the
 * focus. Layout, locking and the outcome of a save belong to EditorFrame.
 */
import { useRef } from 'react';
import { trimmedTexts } from '#core/data/textLength.ts';
import { asLine } from '#core/data/visible.ts';
import { Check } from '#ui/forms/Check.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { useInSight } from '#ui/states/useInSight.ts';
import { Note } from '#ui/surfaces/Note.tsx';
import {
  type AgendaEvent,
  type AgendaEventInput,
  agendaVocabulary,
  type Period,
  validateAgendaEventInput,
} from '../adapter/agenda.records.ts';
import {
  endAfterMove,
  formatRomeMoment,
  fromUtcInputValue,
  toUtcInputValue,
} from '../adapter/clock.records.ts';
import type { DraftControls } from './DraftOutcome.tsx';
import { EditorFrame, optionsOf } from './EditorFrame.tsx';
import { useDraftFields } from './useDraftFields.ts';

/**
 * DraftOutcome picks one of these by mutation status, so the keys must stay equal to the status
 * names it handles.
 */
const texts = {
  conflict:
    'L’evento è cambiato. Ricarica l’agenda, verifica i dati e salva di nuovo. La bozza è conservata.',
  invalid: 'Salvataggio non riuscito. Ricarica l’agenda e verifica i dati della bozza.',
  uncertain: 'Salvataggio non confermato. Riprova lo stesso comando prima di altre modifiche.',
};

interface AgendaEventEditorProps {
  /** Its whole team reads the agenda. */
  isCompany: boolean;
  /** Of a new one only the times. */
  event: Period & Partial<AgendaEvent>;
  /** The event that was being edited is gone. */
  isOrphan?: boolean;
  controls: DraftControls;
  /**
   * Called with input that has passed validation, not with the raw draft.
   */
  onSubmit(event: AgendaEventInput): void;
}

export function AgendaEventEditor(props: AgendaEventEditorProps) {
  const { isCompany, event, isOrphan, controls, onSubmit } = props;
  // A new event brings only its times, so each other field needs a starting value here. These
  // values are also the base against which the draft counts as dirty.
  const form = useDraftFields(controls.fieldsKey, {
    event_type: event.event_type ?? 'meeting',
    visibility: event.visibility ?? 'private',
    title: event.title ?? '',
    description: event.description ?? '',
    start_date: toUtcInputValue(event.start_date),
    end_date: toUtcInputValue(event.end_date),
    all_day: event.all_day === true,
    location: event.location ?? '',
  });
  const { values, field } = form;

  /** An untouched time goes back as it came: the field would drop its microseconds. */
  const instant = (name: keyof Period) =>
    values[name] === toUtcInputValue(event[name]) ? event[name] : fromUtcInputValue(values[name]);

  // The explicit keys stand after the spread because they must win over the trimmed field texts:
  // the times have to leave as instants, not as the text of the inputs.
  function submit(): void {
    // Typed unknown on purpose, so that only the validator's narrowing lets it reach onSubmit.
    const input: unknown = {
      ...trimmedTexts(values),
      title: asLine(values.title).trim(),
      start_date: instant('start_date'),
      end_date: instant('end_date'),
    };
    // A refusal is remembered for exactly these values: the error goes with the next change and
    // shows again if the same values come back.
    if (validateAgendaEventInput(input)) onSubmit(input);
    else form.reject();
  }

  /** Whoever types the time of their own clock sees that it means another. */
  function time(name: keyof Period) {
    // Null or empty when the text is no complete time, and then the hint is left out, as it is for
    // all-day events.
    const typed = fromUtcInputValue(values[name]);
    return {
      ...field(name),
      type: 'datetime-local',
      step: 'any',
      required: true,
      className: 'max-sm:col-span-2',
      hint: typed && !values.all_day && `Ora italiana: ${formatRomeMoment(typed)}`,
    };
  }
  const [start, end] = [instant('start_date'), instant('end_date')];
  /** As it was when the start got the focus: while it is typed it passes through other days. */
  const before = useRef({ start_date: start, end_date: end });
  // Only a new event lets its end follow the start; on an existing one the end stays where it was
  // put.
  const isNew = event.id === undefined;
  function moveStart(typed: string): void {
    const moved = isNew && endAfterMove(event, before.current, fromUtcInputValue(typed));
    // When moved is false or null the spread adds nothing. Otherwise both times go into a single
    // change, so the draft never holds the new start with the old end.
    form.change({ start_date: typed, ...(moved && { end_date: toUtcInputValue(moved) }) });
  }
  // An equal end counts as too early: 10:00 to 10:00 is marked, 10:00 to 10:01 is not. A missing
  // time is not marked here. This only feeds the fault on the end field; submit decides for
  // itself.
  const endsTooEarly = start !== null && end !== null && Date.parse(end) <= Date.parse(start);
  return (
    <EditorFrame
      title={event.id ? 'Modifica evento' : 'Nuovo evento'}
      note="Date e orari in UTC. Il fuso della disponibilità settimanale resta separato."
      saveLabel="Salva evento"
      texts={texts}
      controls={controls}
      isDirty={form.isDirty}
      error={form.isWrong && 'Verifica titolo, date UTC e durata dell’evento.'}
      onSubmit={submit}
    >
      {isOrphan && <EventGone />}
      <Select label="Tipo" {...field('event_type')}>
        {optionsOf(agendaVocabulary)}
      </Select>
      <Select label="Visibilità" {...field('visibility')}>
        {optionsOf({ private: isCompany ? 'Solo il team' : 'Privato', busy_only: 'Solo occupato' })}
      </Select>
      <Field label="Titolo" required maxLength={180} className="col-span-2" {...field('title')} />
      <TextArea
        label="Descrizione"
        maxLength={3000}
        className="col-span-2"
        {...field('description')}
      />
      <Field
        label="Inizio UTC"
        {...time('start_date')}
        onFocus={() => (before.current = { start_date: start, end_date: end })}
        onChange={({ target }) => moveStart(target.value)}
      />
      <Field
        label="Fine UTC"
        fault={endsTooEarly && 'Deve seguire l’inizio'}
        {...time('end_date')}
      />
      <Check label="Tutto il giorno" className="col-span-2 -my-2" {...form.check('all_day')} />
      <Field label="Luogo" maxLength={240} className="col-span-2" {...field('location')} />
    </EditorFrame>
  );
}

/**
 * Mounted only while the event is orphaned, so the alert role has it announced at the moment it
 * appears above the fields.
 */
function EventGone() {
  return (
    <Note
      ref={useInSight<HTMLDivElement>(true)}
      role="alert"
      tone="amber"
      className="col-span-2"
      title="L’evento non è più in questo mese."
    >
      È stato eliminato o spostato altrove. Quello che hai scritto è ancora qui: se lo salvi,
      diventa un nuovo evento.
    </Note>
  );
}
