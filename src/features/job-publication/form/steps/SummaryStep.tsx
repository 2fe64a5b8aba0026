/*
 * Renders the last look before sending: an optional section that attaches the device's position to
 * the place of work, and a preview of the announcement. The two share only the publication
 * context. The position is read on request and written to the form with a key for the account,
 * actor and place it was read for. The preview takes one snapshot of the form values and passes
 * them to the formatters and summaries used for jobs elsewhere.
 */
import { useEffect, useRef, useState } from 'react';
import { counted } from '#core/display/format.ts';
import { PublicationSection } from '#features/job-publication/form/fields.tsx';
import { usePublication, useValues } from '#features/job-publication/form/usePublication.ts';
import { locationKey } from '#features/job-publication/form/formValues.records.ts';
import { readCurrentPosition } from '#features/job-publication/form/position.controller.ts';
import { formatJobWhen } from '#features/job-publication/owned/ownedJobLabels.records.ts';
import { findPublicationMode } from '#features/job-publication/rules/modes.records.ts';
import { parseFiniteNumber } from '#features/job-publication/rules/values.records.ts';
import { formatJobPay } from '#features/jobs/announcement/labels.records.ts';
import { SpecificRequirementsList } from '#features/jobs/announcement/SpecificRequirementsList.tsx';
import { JobConditionsSummary } from '#features/jobs/cards/JobConditionsSummary.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { AgendaIcon, JobsIcon, LocateIcon, PeopleIcon, PlaceIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';

export function SummaryStep() {
  return (
    <div className="flex flex-col gap-4">
      <PositionSection />
      <Preview />
    </div>
  );
}

/**
 * Moves between three states: no position, reading, and position attached. The attached position
 * is a form value, while the running read is known only to this component and ends with it.
 */
function PositionSection() {
  const { inputs, change, isLive } = usePublication();
  const { location, position } = useValues('location', 'position');
  const [isDetecting, setIsDetecting] = useState(false);
  // Holds the controller of the latest read, so that the cleanup on unmount can reach it without a
  // render.
  const reading = useRef<AbortController>(null);
  // The place can be changed only after leaving this step, so no reading outlives its place.
  useEffect(() => () => reading.current?.abort(), []);

  async function attachCurrentPosition(): Promise<void> {
    // Each read needs a new controller, because an aborted signal cannot be used again.
    reading.current = new AbortController();
    const { signal } = reading.current;
    // Built before the wait, so the coordinates are tied to the account, actor and place for which
    // the button was pressed, and not to what is current when the device answers.
    const key = locationKey(inputs.accountId, inputs.actor, location);
    setIsDetecting(true);
    try {
      // `change` runs only after the read succeeds. If it fails, a position attached earlier stays
      // in place.
      change({ position: { key, ...(await readCurrentPosition({ signal })) } });
    } catch (error) {
      // Leaving the step aborts the read, and that is not worth a message; neither is a failure
      // after the publication has ended. An error with an empty message falls back to the general
      // text.
      if (!signal.aborted && isLive())
        toast.error((error as Error).message || 'Posizione non disponibile');
    }
    // Reached after success and failure alike, since the catch does not throw again. Without it
    // the button would stay busy.
    setIsDetecting(false);
  }

  // Used only while no position is attached. When one is read again, the text stays 'Posizione
  // selezionata' and just the button shows the work.
  const idle = isDetecting ? 'Rilevamento in corso…' : 'Nessuna posizione associata';
  return (
    <PublicationSection
      title="Distanza dal luogo di lavoro"
      description="Facoltativa. Se sei fisicamente nel luogo indicato, puoi associare le coordinate per il Radar."
    >
      <div className="flex flex-wrap items-center gap-2">
        <p role="status" className="w-full font-semibold">
          {position ? 'Posizione selezionata' : idle}
        </p>
        <Button
          size="sm"
          icon={LocateIcon}
          busy={isDetecting}
          disabled={!inputs.contextReady || !location.trim()}
          onClick={() => void attachCurrentPosition()}
        >
          Il lavoro si svolge qui
        </Button>
        {position && (
          <Button size="sm" variant="plain" onClick={() => change({ position: null })}>
            Rimuovi posizione
          </Button>
        )}
      </div>
    </PublicationSection>
  );
}

/**
 * Amounts and head count are text in the form and are turned into numbers here for display only;
 * nothing is written back. Missing title, place and date are replaced with placeholder words, so
 * an incomplete form can still be previewed.
 */
function Preview() {
  const { inputs, form } = usePublication();
  // Nothing that it shows can be changed on this step.
  const values = form.getSnapshot();
  // The `!` relies on the form holding a known mode; with another one, `mode.id` below would
  // throw.
  const mode = findPublicationMode(values.contract_type)!;
  // An empty field counts as one person, because '' gives way to 1 before the conversion; '3'
  // becomes 3.
  const people = Number(values.workers_needed || 1);
  // The same formatter words the pay of a stored job, so the preview reads as the announcement
  // will.
  const pay = formatJobPay({
    contract_type: mode.id,
    conditions: values.conditions,
    compensation_period: values.compensation_period,
    compensation_min: parseFiniteNumber(values.compensation_min),
    compensation_max: parseFiniteNumber(values.compensation_max),
  });
  // `as const` keeps each entry a pair of icon and text, which the destructuring in the list
  // needs. The order never changes, so the index can serve as the key.
  const facts = [
    [PlaceIcon, values.location || 'Luogo da inserire'],
    [AgendaIcon, formatJobWhen(values, 'Data da inserire')],
    [PeopleIcon, counted(people, 'persona', 'persone')],
    [JobsIcon, mode.label],
  ] as const;
  return (
    <Card as="article" aria-label="Anteprima" className="flex flex-col gap-4">
      <header className="flex flex-col gap-1">
        <div className="mb-2 flex items-center justify-between text-xs text-muted">
          <Chip tone="sky">{mode.label}</Chip>
          Anteprima
        </div>
        <h2 className="text-xl font-bold wrap-anywhere">{values.title || 'Titolo da inserire'}</h2>
        <p className="text-base font-semibold text-accent">{pay}</p>
      </header>
      <ul className="grid grid-cols-2 gap-2">
        {facts.map(([Icon, text], at) => (
          <li key={at} className="flex gap-2 rounded-md bg-sunken p-3 wrap-anywhere">
            <Icon className="mt-0.5 size-4 shrink-0 text-muted" />
            {text}
          </li>
        ))}
      </ul>
      {values.description && (
        <section className="flex flex-col gap-1">
          <SectionHeading level={3}>Descrizione</SectionHeading>
          <p className="whitespace-pre-line wrap-anywhere">{values.description}</p>
        </section>
      )}
      <JobConditionsSummary job={values} />
      <SpecificRequirementsList value={values.specific_requirements} />
      <p className="border-t border-line pt-3 text-xs text-muted">
        Pubblicato come {inputs.actor.display_name || 'Profilo'}
      </p>
    </Card>
  );
}
