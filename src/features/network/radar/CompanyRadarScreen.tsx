/*
 * Shows a company its talent search: saved searches, the search form, the sources to compare with,
 * the talents found and a sheet for the chosen one. The outer component refuses other kinds of
 * profile and remounts the inner one when the viewer changes. The inner one keeps only the text
 * being typed; filters, results and selection come from useCompanyRadar and are handed to the
 * parts below as one radar object. Changes go back through its methods, such as filter and
 * refresh.
 */
import { useState } from 'react';
import { SavedSearchesPanel } from '#features/jobs/saved-searches/SavedSearchesPanel.tsx';
import { Segmented } from '#ui/choices/Segmented.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { SearchField } from '#ui/forms/SearchField.tsx';
import { RetryIcon, SecurityIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { Page } from '#ui/surfaces/Page.tsx';
import { PageHeader } from '#ui/surfaces/PageHeader.tsx';
import { SavedTalentsButton } from '../pipeline/SavedTalentsSheet.tsx';
import { RadarSignalsOpener } from '../signals/RadarSignalsOpener.tsx';
import { pathLabels } from './radarLabels.records.ts';
import { type CompanyRadarRuntime, viewerKey } from './radarRuntime.records.ts';
import { RadarSources } from './RadarSources.tsx';
import { RadarTalents } from './RadarTalents.tsx';
import { TalentSheet } from './TalentSheet.tsx';
import { useCompanyRadar } from './useCompanyRadar.ts';

/**
 * The profile check sits in a component without hooks, so returning early does not disturb hook
 * order, and the radar hook does not run for a profile that is not a company.
 */
export default function CompanyRadarScreen({ runtime }: { runtime: CompanyRadarRuntime }) {
  if (runtime.acting.context_type !== 'company') {
    return (
      <output
        data-persistent-page-ready="true"
        data-ui-navigation-ready="true"
        className="block p-8 text-center text-muted"
      >
        Seleziona il profilo azienda per aprire il Radar.
      </output>
    );
  }
  // A change of viewer or authGeneration gives a new key, so React discards the old instance along
  // with its typed text and component state instead of showing them to the next viewer.
  return <Radar key={viewerKey(runtime, runtime.authGeneration)} runtime={runtime} />;
}

function Radar({ runtime }: { runtime: CompanyRadarRuntime }) {
  const { acting, accountId, scope, authGeneration, notificationService } = runtime;
  // When set, the buttons for signals and saved talents are hidden here, and RadarTalents offers
  // no change of participation.
  const { comparisonOnly = false } = runtime;
  const radar = useCompanyRadar(runtime);
  // A draft, separate from filters.search. Typing "milano" changes only the field; the filter
  // follows on submit. Changing the path in between keeps the search that was last applied, not
  // the draft.
  const [search, setSearch] = useState('');
  const { filters } = radar;
  const isLoading = radar.phase === 'loading';
  // Both openers get the path of the current filters, so signals and saved talents follow the path
  // chosen in the form.
  const opener = { acting, accountId, scope, path: filters.opportunity_scope };

  // Ready means that loading has ended, and an error counts as ready too.
  return (
    <Page isReady={!isLoading}>
      {runtime.intro ?? <CompanyRadarHeader />}
      {runtime.savedSearchesService && (
        <SavedSearchesPanel
          {...{ acting, scope, authGeneration }}
          service={runtime.savedSearchesService}
          foreground={runtime.foreground !== false && runtime.routeActive !== false}
          searchType="workers"
          currentFilters={filters}
          onApply={({ opportunity_scope, category, search }) => {
            // The field has to be set along with the filter. Otherwise it would go on showing the
            // old text, and the next submit would replace the applied search with it.
            setSearch(search);
            radar.filter({ opportunity_scope, category, search });
          }}
        />
      )}

      <form
        aria-label="Filtri del Radar"
        className="grid items-center gap-3 sm:grid-cols-[1fr_auto]"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and reload the page.
          event.preventDefault();
          // Path and category are carried over from the current filters, and only the search is
          // replaced, with spaces at both ends removed.
          radar.filter({ ...filters, search: search.trim() });
        }}
      >
        <Segmented
          label="Percorso"
          className="col-span-full"
          value={filters.opportunity_scope}
          onValueChange={(opportunity_scope) => radar.filter({ ...filters, opportunity_scope })}
          items={[
            { value: 'career', label: pathLabels.career },
            { value: 'flash', label: pathLabels.flash },
          ]}
        />
        <SearchField
          label="Cerca nei dati condivisi"
          placeholder="Nome, competenza o città"
          maxLength={120}
          value={search}
          onValueChange={setSearch}
        />
        <div className="flex gap-1">
          <Button type="submit" variant="filled" aria-busy={isLoading} className="grow">
            Cerca talenti
          </Button>
          <IconButton
            icon={RetryIcon}
            label={comparisonOnly ? 'Aggiorna confronto' : 'Aggiorna Radar'}
            busy={isLoading}
            onClick={radar.refresh}
          />
        </div>
        {/* Only a saved search sets one, and it would go on hiding talents unseen. */}
        {filters.category && (
          <Chip
            tone="sky"
            removeLabel="Rimuovi categoria"
            onRemove={() => radar.filter({ ...filters, category: '' })}
            className="justify-self-start"
          >
            Categoria: {filters.category}
          </Chip>
        )}
      </form>

      {!comparisonOnly && (
        <div className="flex flex-wrap gap-2 max-sm:*:grow">
          <RadarSignalsOpener
            {...opener}
            service={runtime.signalsService}
            notificationService={notificationService}
          />
          <SavedTalentsButton {...opener} service={runtime.pipelineService} />
        </div>
      )}
      <RadarSources radar={radar} />
      <RadarTalents radar={radar} comparisonOnly={comparisonOnly} />
      {radar.selected && <TalentSheet {...radar.selected} radar={radar} runtime={runtime} />}
    </Page>
  );
}

/**
 * Stands in when the runtime brings no intro of its own.
 */
function CompanyRadarHeader() {
  return (
    <>
      <PageHeader
        eyebrow="Talent Radar"
        title="Scoperta professionale"
        text="Trova persone che hanno scelto di essere disponibili nel Radar."
      />
      <Note icon={SecurityIcon} title="Dati condivisi e consensi attuali">
        Il confronto usa i dati condivisi per il percorso selezionato. Un dato assente non indica
        mancanza di competenza. Nessuna selezione o esclusione è automatica.
      </Note>
    </>
  );
}
