/*
 * Puts the job search together: form, saved searches, results, and the detail sheet with its
 * application control. `useJobDiscovery` holds the state, and the children receive either the
 * whole `discovery` object or single values and callbacks from it. While a saved copy is shown, it
 * takes the place of the results and the form is hidden. Choosing a job first shows a check in
 * progress, and the sheet opens only once that job has been read again.
 */
import type { ProfileTarget } from '#core/routing/paths.ts';
import { PreviousResultsPanel } from '#storage/presentation/PreviousResultsPanel.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { RetryIcon } from '#ui/icons.ts';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { Page } from '#ui/surfaces/Page.tsx';
import { PageHeader } from '#ui/surfaces/PageHeader.tsx';
import type { ApplyService } from '../adapter/applicationCalls.records.ts';
import { JobApplicationControl } from '../applications/JobApplicationControl.tsx';
import { JobDetailSheet } from '../cards/JobDetailSheet.tsx';
import { OpportunitySearchForm } from '../hub/OpportunitySearchForm.tsx';
import type { SavedSearchesService } from '../saved-searches/savedSearch.records.ts';
import { SavedSearchesPanel } from '../saved-searches/SavedSearchesPanel.tsx';
import { JobCheckStatus } from './JobCheckStatus.tsx';
import { JobExperienceSection } from './JobExperienceSection.tsx';
import { JobResults } from './JobResults.tsx';
import { type JobDiscovery, type JobDiscoveryOptions, useJobDiscovery } from './useJobDiscovery.ts';

/**
 * The whole object is handed to `useJobDiscovery`; the members added here serve only the screen
 * and its panels.
 */
export interface JobSearchRuntime extends JobDiscoveryOptions {
  /**
   * Without this service the panel of saved searches is left out.
   */
  savedSearchesService?: SavedSearchesService | null;
  applicationService: ApplyService;
  onOpenApplication(id: string): void;
  onOpenAuthor(author: ProfileTarget): void;
}

export default function JobSearchScreen({ runtime }: { runtime: JobSearchRuntime }) {
  const { acting, accountId, authGeneration, scope, savedSearchesService } = runtime;
  // Must stay above the early return below, as React needs the same hooks to run on every render.
  const discovery = useJobDiscovery(runtime);
  // The form is keyed by the text of `filters`. When other filters are applied, by a saved search
  // for example, the form is mounted anew with them and an unsent draft is dropped; a refresh with
  // equal filters keeps the draft.
  const { phase, filters, selected, savedPresentation, search } = discovery;
  // The scope is not ready yet, so no search belongs to anyone and nothing else is rendered.
  if (phase === 'waiting') return <Loading label="Attendi il profilo attivo…" />;
  // `isReady` is already true with a saved copy on screen, while `data-ui-navigation-ready` waits
  // until the read has ended. The sheet stays mounted and is opened by the phase `ready` alone.
  // Its `onReload` chooses the same job again, which reads it once more.
  return (
    <Page
      isReady={phase !== 'loading' || savedPresentation !== null}
      data-ui-navigation-ready={phase !== 'loading'}
    >
      <PageHeader
        eyebrow="Nuove opportunità"
        title="Esplora"
        text="Annunci attivi, condizioni e compensi dichiarati."
      />
      {savedPresentation && <SavedResults discovery={discovery} />}
      {/* Hidden, not removed: a draft and an unconfirmed command must outlive the saved copy. */}
      <div hidden={savedPresentation !== null} className="flex flex-col gap-5">
        <OpportunitySearchForm key={JSON.stringify(filters)} value={filters} onSearch={search} />
        {savedSearchesService && (
          <SavedSearchesPanel
            {...{ acting, authGeneration, scope }}
            service={savedSearchesService}
            searchType="jobs"
            isLinked={discovery.live}
            currentFilters={filters}
            onApply={search}
          />
        )}
        {!savedPresentation && <JobResults discovery={discovery} />}
        {selected?.phase === 'loading' && (
          <JobCheckStatus>Verifica disponibilità dell’annuncio…</JobCheckStatus>
        )}
        {selected?.phase === 'unavailable' && (
          <ErrorBox retryLabel="Aggiorna ricerca" onRetry={discovery.refresh}>
            Questo annuncio non è disponibile. Aggiorna la ricerca per vedere le opportunità attive.
          </ErrorBox>
        )}
      </div>
      <JobDetailSheet
        job={selected?.job}
        open={selected?.phase === 'ready'}
        onClose={() => discovery.choose()}
        onOpenAuthor={runtime.onOpenAuthor}
        footer={
          selected?.job && (
            <JobApplicationControl
              {...{ accountId, scope }}
              service={runtime.applicationService}
              job={selected.job}
              onOpenApplication={runtime.onOpenApplication}
              onReload={() => discovery.choose(selected.job.id)}
            />
          )
        }
      >
        <JobExperienceSection job={selected?.job} />
      </JobDetailSheet>
    </Page>
  );
}

/**
 * Shows the read-only copy kept from an earlier search, with a button to try the live read again.
 */
function SavedResults({ discovery }: { discovery: JobDiscovery }) {
  // The button works only after an error: while a read is still running there is nothing to
  // repeat. The panel shows as busy only if the screen is live and loading, so a failed read
  // leaves it still.
  const { phase, live, savedPresentation, refresh } = discovery;
  return (
    <div className="flex flex-col gap-4">
      {phase === 'error' && (
        <Note role="alert" tone="amber">
          Aggiornamento non disponibile. La copia salvata resta in sola lettura.
        </Note>
      )}
      <Button
        icon={RetryIcon}
        disabled={phase !== 'error'}
        busy={discovery.isReading}
        className="self-start"
        onClick={refresh}
      >
        Verifica dati aggiornati
      </Button>
      <PreviousResultsPanel value={savedPresentation} busy={live && phase === 'loading'} />
    </div>
  );
}
