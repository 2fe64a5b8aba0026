import type { RefObject } from 'react';
import { counted } from '#core/display/format.ts';
import { useReturnTo } from '#core/hooks/useReturnTo.ts';
import { PreviousResultsPanel } from '#storage/presentation/PreviousResultsPanel.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { MatchIcon, RetryIcon } from '#ui/icons.ts';
import { Pager } from '#ui/lists/Pager.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { Page } from '#ui/surfaces/Page.tsx';
import { PageHeader } from '#ui/surfaces/PageHeader.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { cardGrid, TwoPlaceholders } from '../radar/RadarPieces.tsx';
import { viewerKey } from '../radar/radarRuntime.records.ts';
import { matchFilterLabels, type MatchPage } from './match.records.ts';
import { MatchPageSummary, SmartMatchCard } from './MatchPieces.tsx';
import { MatchSheet } from './MatchSheet.tsx';
import { type SmartMatches, type SmartMatchesRuntime, useSmartMatches } from './useSmartMatches.ts';

export default function SmartMatchesScreen({ runtime }: { runtime: SmartMatchesRuntime }) {
  if (!runtime.scope.isReady) {
    return <Loading label="Attendi il profilo attivo…" />;
  }
  return <Suggestions key={viewerKey(runtime, runtime.authGeneration)} runtime={runtime} />;
}

const selects = [
  ['opportunity_scope', 'Percorso'],
  ['score_band', 'Punteggio registrato'],
] as const;

function Suggestions({ runtime }: { runtime: SmartMatchesRuntime }) {
  const matches = useSmartMatches(runtime);
  const { phase, data, savedPresentation, selected } = matches;
  const { ref, leave } = useReturnTo<HTMLOutputElement>();
  function turnTo(page: number): void {
    leave();
    matches.turnTo(page);
  }
  const isSettled = phase !== 'loading' || savedPresentation !== null;
  return (
    <Page isReady={isSettled}>
      <PageHeader
        title="Smart Matches"
        text="Suggerimenti professionali disponibili per il profilo attivo."
        refresh={{
          label: 'Aggiorna suggerimenti',
          busy: matches.isReading,
          onClick: matches.refresh,
        }}
      />
      <Note>Esprimere interesse non invia una candidatura e non accetta una proposta.</Note>
      <div className="grid grid-cols-2 gap-3">
        {selects.map(([name, label]) => (
          <Select
            key={name}
            label={label}
            value={matches.filters[name]}
            onChange={({ target }) => matches.filter({ [name]: target.value })}
          >
            {Object.entries(matchFilterLabels[name]).map(([value, text]) => (
              <option key={value} value={value}>
                {text}
              </option>
            ))}
          </Select>
        ))}
      </div>
      {savedPresentation && <SavedCopy matches={matches} />}
      {!savedPresentation && phase === 'loading' && (
        <TwoPlaceholders
          label="Caricamento suggerimenti…"
          height="h-48"
          className="md:grid-cols-2"
        />
      )}
      {!savedPresentation && phase === 'error' && (
        <ErrorBox unasked busy={matches.isReading} onRetry={matches.refresh}>
          Impossibile leggere i suggerimenti. Riprova con il profilo attivo.
        </ErrorBox>
      )}
      {data && <MatchList start={ref} matches={{ ...matches, data, turnTo }} />}
      {selected && <MatchSheet {...selected} matches={matches} runtime={runtime} />}
    </Page>
  );
}

function SavedCopy({ matches }: { matches: SmartMatches }) {
  const hasFailed = matches.phase === 'error';
  return (
    <>
      {hasFailed && (
        <ErrorBox unasked>
          Aggiornamento non disponibile. La copia salvata resta in sola lettura.
        </ErrorBox>
      )}
      <Button
        icon={RetryIcon}
        disabled={!hasFailed}
        busy={matches.isReading}
        onClick={matches.refresh}
      >
        Verifica dati aggiornati
      </Button>
      <PreviousResultsPanel
        value={matches.savedPresentation}
        busy={!hasFailed && matches.isShown}
      />
    </>
  );
}

const pagerLabels = {
  pages: 'Pagine dei suggerimenti',
  previous: 'Precedenti',
  next: 'Successivi',
};

interface MatchListProps {
  matches: SmartMatches & { data: MatchPage };
  start: RefObject<HTMLOutputElement | null>;
}

function MatchList({ matches, start }: MatchListProps) {
  const { data } = matches;
  const { length } = data.matches;
  return (
    <>
      <MatchPageSummary matches={data.matches} />
      <output ref={start} className="scroll-mb-64 text-muted">
        {counted(length, 'suggerimento', 'suggerimenti')} in questa pagina · pagina {matches.page}
      </output>
      {length === 0 && (
        <Empty
          icon={MatchIcon}
          title="Nessun Match"
          text="Nessun suggerimento disponibile per questi filtri."
        />
      )}
      <ul className={cardGrid}>
        {data.matches.map((match) => (
          <li key={match.id} className="min-w-0">
            <SmartMatchCard
              match={match}
              isWorker={data.context_type === 'worker'}
              onOpen={() => matches.choose(match.id)}
            />
          </li>
        ))}
      </ul>
      <Pager
        labels={pagerLabels}
        page={matches.page}
        hasNext={data.has_more}
        onPageChange={matches.turnTo}
      />
    </>
  );
}
