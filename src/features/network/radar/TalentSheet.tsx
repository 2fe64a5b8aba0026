/*
 * Shows the sheet of the talent selected in the Radar, from the loading state to the actions at
 * its foot. The selection's `phase` picks a placeholder or an error message, while the presence of
 * `worker` decides whether the details appear. Those details run from facts and declared skills to
 * comparison, evidence and `TalentActions`. The same `radar.closeTalent` serves the sheet's own
 * closing and the move to a profile.
 */
import { profilePath } from '#core/routing/paths.ts';
import { flushSync } from 'react-dom';
import { Button } from '#ui/commands/Button.tsx';
import { PersonIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { SavedTalentsButton } from '../pipeline/SavedTalentsSheet.tsx';
import { RadarSignalsOpener } from '../signals/RadarSignalsOpener.tsx';
import { textOf } from './radarLabels.records.ts';
import { TwoPlaceholders } from './RadarPieces.tsx';
import type { CompanyRadarRuntime } from './radarRuntime.records.ts';
import { TalentFacts } from './RadarTalents.tsx';
import type { RadarWorker } from './radarWorker.records.ts';
import { TalentComparison, TalentEvidence } from './TalentDeclarations.tsx';
import type { CompanyRadar } from './useCompanyRadar.ts';

/**
 * The sheet itself uses just `closeTalent` and passes both members on to `TalentActions`, which
 * also reads the Radar's data and the services of the runtime.
 */
interface Host {
  radar: CompanyRadar;
  runtime: CompanyRadarRuntime;
}

/**
 * The props include the members of a non-null selection, so the caller renders this only while a
 * talent is selected. The block of details tests `worker` and not `phase`, so the two must be kept
 * consistent by whoever sets them. The fallback title stands in for a null or undefined name, not
 * for an empty one.
 */
export function TalentSheet(props: Host & NonNullable<CompanyRadar['selected']>) {
  const { phase, worker, radar, runtime } = props;
  return (
    <Sheet
      title={worker?.full_name ?? 'Talento Radar'}
      description="Dati condivisi per il percorso selezionato, verificati all’apertura."
      onClose={radar.closeTalent}
    >
      {phase === 'loading' && <TwoPlaceholders label="Verifica disponibilità…" height="h-32" />}
      {phase === 'error' && (
        <ErrorBox unasked>
          Talento non più disponibile con questi consensi. Aggiorna il Radar.
        </ErrorBox>
      )}
      {phase === 'interrupted' && (
        <ErrorBox>
          La verifica è stata interrotta. Chiudi e riapri il profilo per riprovare.
        </ErrorBox>
      )}
      {worker && (
        <div className="flex flex-col gap-6">
          <div className="flex flex-col gap-2">
            <p className="text-base font-semibold empty:hidden">{textOf(worker.job_title)}</p>
            <TalentFacts worker={worker} />
          </div>
          {worker.technical_skills.length > 0 && <DeclaredSkills worker={worker} />}
          {worker.comparison && <TalentComparison criteria={worker.comparison.criteria} />}
          <TalentEvidence evidence={worker.evidence} />
          <TalentActions worker={worker} radar={radar} runtime={runtime} />
        </div>
      )}
    </Sheet>
  );
}

/**
 * A skill without a level shows its name alone: 'HACCP' with level null gives 'HACCP', and with
 * level 'base' gives 'HACCP · base'. The `Set` drops identical lines, which would otherwise repeat
 * a React key, while one skill declared at two levels keeps two chips.
 */
function DeclaredSkills({ worker }: { worker: RadarWorker }) {
  const lines = worker.technical_skills.map(({ name, level }) =>
    level ? `${name} · ${level}` : name,
  );
  return (
    <section>
      <SectionHeading level={3}>Competenze dichiarate</SectionHeading>
      <ul className="mt-2 flex flex-wrap gap-2">
        {[...new Set(lines)].map((line) => (
          <li key={line} className="max-w-full">
            <Chip>{line}</Chip>
          </li>
        ))}
      </ul>
    </section>
  );
}

/**
 * `comparisonOnly` removes the signals, the selection and the practical tests, but not the profile
 * button. That one depends on the runtime offering `onProfile` and on `profilePath` giving a path
 * for this worker.
 */
function TalentActions({ worker, radar, runtime }: Host & { worker: RadarWorker }) {
  const { acting, accountId, scope, onProfile } = runtime;
  // The path comes from the worker, not from the current filters, so an action started here stays
  // on the path the talent was read for.
  const opener = { acting, accountId, scope, path: worker.opportunity_scope, workerId: worker.id };
  // The focus of the loaded page, handed on as the source of signals and practical tests; null
  // while there is no data or no focus.
  const source = radar.data?.focus ?? null;
  const profile = profilePath(worker);

  // `radar.live()` is asked at the click, since the answer may have changed after the render. The
  // order then matters: `flushSync` makes React commit the closing at once, so `onProfile` runs
  // when the sheet is already gone and not in the same batch.
  function openProfile(): void {
    if (!profile || !radar.live()) return;
    // The Radar waits behind the profile, with its search, only when no sheet is open.
    flushSync(radar.closeTalent);
    onProfile?.(profile);
  }

  return (
    <div className="grid gap-2 sm:grid-cols-2">
      {!runtime.comparisonOnly && (
        <>
          <RadarSignalsOpener
            {...opener}
            service={runtime.signalsService}
            notificationService={runtime.notificationService}
            workerName={worker.full_name}
            source={source}
          />
          <SavedTalentsButton
            {...opener}
            service={runtime.pipelineService}
            label="Apri selezione del talento"
          />
          {runtime.practicalTests?.(worker, source)}
        </>
      )}
      {onProfile && profile && (
        <Button variant="outline" icon={PersonIcon} onClick={openProfile}>
          Apri profilo e offerte
        </Button>
      )}
    </div>
  );
}
