/*
 * Shows the result of a radar search: the company's participation, then a page of talent cards. An
 * error or missing data replaces the whole view, so the rest can rely on a page being there.
 * Participation decides whether talents are listed at all, and its card stays visible because that
 * is where it can be switched on. Opening a card, turning a page and changing participation are
 * passed on to the shared radar object, which holds the state.
 */
import type { Ref } from 'react';
import { counted } from '#core/display/format.ts';
import { useReturnTo } from '#core/hooks/useReturnTo.ts';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { PlaceIcon, RadarIcon } from '#ui/icons.ts';
import { Pager } from '#ui/lists/Pager.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import type { CompanyRadarPage, Participation } from './radar.records.ts';
import { participationLabels, radarVisibilityLabels, textOf } from './radarLabels.records.ts';
import { cardButton, cardGrid, PathChip, TwoPlaceholders } from './RadarPieces.tsx';
import type { RadarWorker } from './radarWorker.records.ts';
import type { CompanyRadar } from './useCompanyRadar.ts';

const pagerLabels = { pages: 'Pagine dei talenti', previous: 'Precedenti', next: 'Successivi' };

interface RadarTalentsProps {
  radar: CompanyRadar;
  comparisonOnly: boolean;
}

export function RadarTalents({ radar, comparisonOnly }: RadarTalentsProps) {
  const { data, page } = radar;
  // Each of these marks a place on the screen through its ref, and its leave is called just before
  // the action that will redraw that place.
  const participation = useReturnTo<HTMLDivElement>();
  const list = useReturnTo<HTMLDivElement>();
  // Tested before data, so that an earlier page is not shown under an error. A failed consent gets
  // its own message, which asks for a refresh before another attempt.
  if (radar.phase === 'error') {
    return (
      <ErrorBox unasked busy={radar.isReading} onRetry={radar.refresh}>
        {radar.hasConsentFailed
          ? 'Risposta al consenso non verificata. Aggiorna il Radar prima di riprovare.'
          : 'Radar non disponibile. Aggiorna accessi e consensi; se l’opportunità è cambiata, selezionala nuovamente.'}
      </ErrorBox>
    );
  }
  // Data is also missing while a consent is being saved, so the label tells that wait from an
  // ordinary read.
  if (!data) {
    const label = radar.isSavingConsent ? 'Salvataggio consenso…' : 'Caricamento talenti…';
    return <TwoPlaceholders label={label} height="h-40" className="md:grid-cols-2" />;
  }
  const { workers } = data;
  // Only a real true counts as paused; a missing or null value does not.
  const isPaused = data.is_paused === true;
  // Changing participation takes the right to manage, the full radar and a company that is not
  // paused. If one is missing, the card gets null and shows the state without buttons.
  const mayChange = data.can_manage && !comparisonOnly && !isPaused;
  function change(next: Participation): void {
    // Must come before the change, while the card is still on the screen.
    participation.leave();
    radar.setParticipation(next);
  }
  function turnTo(next: number): void {
    // The same order as for participation: leave the list first, then ask for the other page.
    list.leave();
    radar.turnTo(next);
  }
  // The ref and onChange follow the spread of data, so a field of the same name in the page could
  // not replace them. The count is that of the current page, not of all results.
  return (
    <>
      <RadarParticipation {...data} ref={participation.ref} onChange={mayChange ? change : null} />
      {isPaused && !comparisonOnly && (
        <Note tone="amber" title="Azienda in pausa">
          Finché lo resta non partecipa al Radar. Chi ne ha la proprietà può riattivarla dalle
          Impostazioni.
        </Note>
      )}
      {data.participation === 'active' && (
        <>
          <div ref={list.ref} className="scroll-mb-64">
            <output className="block text-base font-semibold">
              {counted(workers.length, 'talento', 'talenti')} in questa pagina · pagina {page}
            </output>
            <p className="text-xs text-muted">
              Ordine neutro. Nessun punteggio o giudizio automatico di idoneità.
            </p>
          </div>
          {workers.length === 0 && (
            <Empty
              icon={RadarIcon}
              title="Nessun talento disponibile per questa ricerca e questi consensi."
            />
          )}
          <ul className={cardGrid}>
            {workers.map((worker) => (
              <li key={worker.id} className="min-w-0">
                <RadarTalentCard worker={worker} onOpen={() => radar.choose(worker.id)} />
              </li>
            ))}
          </ul>
          <Pager labels={pagerLabels} page={page} hasNext={data.has_more} onPageChange={turnTo} />
        </>
      )}
    </>
  );
}

interface ParticipationProps extends Pick<CompanyRadarPage, 'participation' | 'identity_mode'> {
  ref: Ref<HTMLDivElement>;
  /**
   * Null makes the card read-only: both the explanation and the buttons disappear.
   */
  onChange: ((next: Participation) => void) | null;
}

/**
 * The main button switches between two states: 'active' goes to 'paused', while 'paused' and 'off'
 * both go to 'active'. The button for switching off is left out when participation is already
 * 'off'.
 */
function RadarParticipation(props: ParticipationProps) {
  const { participation, identity_mode, onChange } = props;
  const isActive = participation === 'active';
  return (
    <Card
      ref={props.ref}
      as="section"
      aria-label="Partecipazione Radar"
      className="flex flex-wrap items-center gap-3"
    >
      <div className="grow basis-72">
        <p className="flex items-center gap-2 font-semibold">
          <RadarIcon className={isActive ? 'shrink-0 text-green-ink' : 'shrink-0 text-muted'} />
          Radar {participationLabels[participation]} · identità azienda{' '}
          {radarVisibilityLabels[identity_mode]}
        </p>
        {onChange && (
          <p className="mt-1 text-xs text-muted">
            Attivando il Radar autorizzi la partecipazione dell’azienda con questa visibilità. Puoi
            sospenderla o revocarla qui.
          </p>
        )}
      </div>
      {onChange && (
        <div className="flex gap-2">
          <Button size="sm" onClick={() => onChange(isActive ? 'paused' : 'active')}>
            {isActive ? 'Metti in pausa' : 'Attiva Radar'}
          </Button>
          {participation !== 'off' && (
            <Button size="sm" variant="plain" tone="red" onClick={() => onChange('off')}>
              Disattiva Radar
            </Button>
          )}
        </div>
      )}
    </Card>
  );
}

/**
 * The whole card is one button, so its contents are spans, as HTML allows no block elements such
 * as div or p inside a button. The aria-label replaces the text inside as the name read aloud,
 * which keeps it to the talent's name.
 */
function RadarTalentCard({ worker, onOpen }: { worker: RadarWorker; onOpen(): void }) {
  return (
    <button
      type="button"
      aria-label={`Apri talento: ${worker.full_name}`}
      className={cardButton}
      onClick={onOpen}
    >
      <span className="flex w-full items-center gap-3">
        <AvatarImage identity={worker} name={worker.full_name} label="" size={48} />
        <span className="min-w-0">
          <span className="block truncate text-base font-semibold">{worker.full_name}</span>
          <span className="line-clamp-2 text-muted">{textOf(worker.job_title)}</span>
        </span>
      </span>
      <TalentFacts worker={worker} />
    </button>
  );
}

/**
 * Built from spans because it is also drawn inside the card button. A location without text and an
 * empty list of categories leave no gap, and basis-full gives the categories a row of their own.
 */
export function TalentFacts({ worker }: { worker: RadarWorker }) {
  const location = textOf(worker.location);
  return (
    <span className="flex flex-wrap items-center gap-x-3 gap-y-2">
      <PathChip path={worker.opportunity_scope} />
      {location && (
        <span className="flex items-center gap-1 text-muted">
          <PlaceIcon className="size-4 shrink-0" />
          {location}
        </span>
      )}
      {worker.categories.length > 0 && (
        <span className="basis-full">{worker.categories.join(' · ')}</span>
      )}
    </span>
  );
}
