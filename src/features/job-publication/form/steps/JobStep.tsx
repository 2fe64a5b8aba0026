/*
 * Draws the first step, from the kind of job down to the certificates. The step itself watches
 * only the mode, and each part watches the values it needs, so a keystroke in the title does not
 * redraw the whole page. The mode decides what is asked: Flash gets a duration and, over several
 * days, a count of shifts, while the other modes get experience and skills. Bound fields are tied
 * to a value by name; where one change touches more than that, the part sends its own patch
 * through change.
 */
import { memo, useDeferredValue, useMemo } from 'react';
import {
  BoundAmount,
  BoundCheck,
  BoundField,
  BoundSelect,
  BoundTextArea,
  PublicationSection,
} from '#features/job-publication/form/fields.tsx';
import {
  useFieldError,
  usePublication,
  useValues,
} from '#features/job-publication/form/usePublication.ts';
import { jobCategories } from '#features/job-publication/rules/sectors.records.ts';
import { suggestCertificates } from '#features/job-publication/rules/suggestions.records.ts';
import { SpecificRequirementsEditor } from '#features/jobs/announcement/SpecificRequirementsEditor.tsx';
import { describeShifts } from '#features/jobs/announcement/workDays.records.ts';
import { Segmented } from '#ui/choices/Segmented.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { ModeChoice } from './ModeChoice.tsx';
import { SkillComposer } from './SkillComposer.tsx';

/**
 * Without props, memo lets a redraw of the parent pass by, for example when a notice appears.
 */
export const JobStep = memo(function JobStep() {
  const { contract_type: mode } = useValues('contract_type');
  // A Flash job has no Accessibility section and so no skill field, which fits goToNextStep: it
  // adds a half-typed skill only in the other modes.
  return (
    <div className="flex flex-col gap-5">
      <ModeChoice mode={mode} />
      <PublicationSection
        flat
        title="Descrivi il lavoro"
        description="Inserisci le informazioni essenziali."
      >
        <BoundField
          name="title"
          maxLength={500}
          label="Titolo"
          placeholder="Esempio: Cameriere per evento serale"
        />
        <BoundSelect name="category" label="Categoria">
          <option value="">Seleziona categoria</option>
          {jobCategories.map(({ id, fullLabel }) => (
            <option key={id} value={id}>
              {fullLabel}
            </option>
          ))}
        </BoundSelect>
        <BoundTextArea
          name="description"
          maxLength={50_000}
          label="Descrizione"
          placeholder="Descrivi mansioni, requisiti e informazioni utili."
        />
        <BoundField
          name="location"
          maxLength={500}
          label="Luogo"
          placeholder="Esempio: Napoli, Centro Direzionale"
        />
      </PublicationSection>
      <Schedule isFlash={mode === 'flash'} />
      {mode !== 'flash' && <Accessibility isStage={mode === 'stage'} />}
      <Requirements />
    </div>
  );
});

function Schedule({ isFlash }: { isFlash: boolean }) {
  const { change } = usePublication();
  const { flashDuration, date } = useValues('flashDuration', 'date');
  // The duration alone is not enough, because the value exists in the other modes too, where no
  // end date is asked.
  const isRange = isFlash && flashDuration === 'range';
  // Choosing a single day empties date_end in the same change, since its field disappears and
  // nobody could clear it by hand. Choosing several days leaves the end to the author, with min
  // pointing at the start date. In a range the two dates fill the first row, so the number of
  // people takes a full row; for one day it sits beside the date.
  return (
    <PublicationSection
      flat
      title="Quando"
      description="Data, persone e orari in un solo colpo d’occhio."
    >
      {isFlash && (
        <Segmented
          label="Durata del lavoro Flash"
          value={flashDuration}
          items={[
            { value: 'single', label: 'Un giorno' },
            { value: 'range', label: 'Più giorni' },
          ]}
          onValueChange={(next) =>
            change({ flashDuration: next, ...(next === 'single' && { date_end: '' }) })
          }
        />
      )}
      <div className="grid grid-cols-2 gap-x-3 gap-y-4">
        <BoundField name="date" type="date" label={isRange ? 'Data di inizio' : 'Data'} />
        {isRange && <BoundField name="date_end" type="date" label="Data di fine" min={date} />}
        <BoundAmount
          name="workers_needed"
          whole
          min={1}
          label="Persone"
          aria-label="Persone richieste"
          className={isRange ? 'col-span-2' : undefined}
        />
        <BoundField name="time_start" type="time" label="Inizio" aria-label="Ora di inizio" />
        <BoundField name="time_end" type="time" label="Fine" aria-label="Ora di fine" />
      </div>
      {isRange && <Shifts />}
    </PublicationSection>
  );
}

/** One night between two dates would else be paid twice. */
function Shifts() {
  const work = useValues('opportunity_scope', 'date', 'date_end', 'time_start', 'time_end');
  const shifts = describeShifts(work);
  // Without shifts to describe there is no note, not an empty one.
  if (!shifts) return null;
  // Times are text such as '22:00', which sorts in the order of the clock. From '22:00' to '06:00'
  // counts as overnight because '06:00' sorts first, '09:00' to '17:00' does not, and equal times
  // do. An empty end is ruled out beforehand, since '' sorts before any time.
  const isOvernight = work.time_end !== '' && work.time_end <= work.time_start;
  return (
    <Note role="status">
      {shifts}, uno per ogni giorno.
      {isOvernight && ' Per una sola notte scegli «Un giorno».'}
    </Note>
  );
}

function Accessibility({ isStage }: { isStage: boolean }) {
  const { experience_requirement: experience } = useValues('experience_requirement');
  // A stage gets a fixed note in place of the experience choice, and its skills are optional. The
  // years are asked only for 'required'; 'preferred' and 'not_required' hide the field.
  return (
    <PublicationSection
      flat
      title="Accessibilità del percorso"
      description="Dichiara cosa serve davvero e cosa può essere appreso durante il lavoro."
    >
      {isStage ? (
        <Note title="Esperienza richiesta: Non richiesta">
          Lo stage resta accessibile anche a chi entra per la prima volta nel ruolo.
        </Note>
      ) : (
        <BoundSelect
          name="experience_requirement"
          label="Esperienza"
          aria-label="Esperienza richiesta"
        >
          <option value="required">Obbligatoria</option>
          <option value="preferred">Preferibile, ma apprendibile</option>
          <option value="not_required">Non richiesta</option>
        </BoundSelect>
      )}
      {experience === 'required' && (
        <BoundAmount
          name="min_experience_years"
          whole
          min={1}
          label="Anni minimi"
          aria-label="Anni minimi di esperienza"
        />
      )}
      <SkillComposer optional={isStage} />
      <div>
        <BoundCheck name="training_provided" label="Formazione prevista" />
        <BoundCheck name="open_to_junior" label="Aperta a junior" />
        <BoundCheck name="open_to_career_switcher" label="Aperta a chi cambia settore" />
      </div>
    </PublicationSection>
  );
}

/** Searching a long description must not hold up the keystroke. */
function Requirements() {
  // Watched here and not in RequirementsEditor, so that the editor sees the two texts only as
  // deferred props.
  const typed = useValues('title', 'description');
  // On a keystroke React first renders with the old texts, memo finds the props unchanged and
  // skips the editor. A second render, which further typing can interrupt, brings the new texts.
  // Without memo the editor would be drawn in both.
  return (
    <RequirementsEditor
      title={useDeferredValue(typed.title)}
      description={useDeferredValue(typed.description)}
    />
  );
}

const RequirementsEditor = memo(function RequirementsEditor({
  title,
  description,
}: {
  title: string;
  description: string;
}) {
  const { change } = usePublication();
  const { specific_requirements: list } = useValues('specific_requirements');
  const error = useFieldError('specific_requirements');
  // Searches again only for another title or description; adding or removing a requirement redraws
  // the editor with the suggestions already found.
  const suggestions = useMemo(
    () => suggestCertificates({ title, description }),
    [title, description],
  );
  // The wrapper gives focusFirstInvalidField something to find for this name: it looks for a
  // button inside and scrolls to it.
  return (
    <div data-publication-field="specific_requirements">
      <SpecificRequirementsEditor
        value={list}
        error={error}
        suggestions={suggestions}
        onChange={(next) => change({ specific_requirements: next })}
      />
    </div>
  );
});
