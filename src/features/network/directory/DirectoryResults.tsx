/*
 * Turns a search snapshot and the chosen tab into what the visitor sees: placeholders, a failure,
 * an invitation to search, an empty notice or a grid of cards. The status is looked at before the
 * data, and past those checks `data` is known to be present. It keeps no state and hands the
 * opened row up through `onOpen`. The failure notice is exported too, because the screen sometimes
 * has to place it elsewhere.
 */
import type { ProfileTarget } from '#core/routing/paths.ts';
import { ErrorIcon, SearchIcon } from '#ui/icons.ts';
import { Empty } from '#ui/states/Empty.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import type { DirectoryTab } from './directory.records.ts';
import { CompanyDirectoryCard, WorkerDirectoryCard } from './DirectoryCards.tsx';
import type { DirectorySearchSnapshot } from './directorySearch.controller.ts';

const limited = 'La ricerca è limitata ai primi risultati: restringi i filtri.';
const nobody = { workers: 'Nessun lavoratore trovato', companies: 'Nessuna azienda trovata' };

interface DirectoryResultsProps {
  found: DirectorySearchSnapshot;
  tab: DirectoryTab;
  onOpen(identity: ProfileTarget): void;
}

/**
 * A quiet repeat of the search keeps the status `ready`, so the cards stay mounted and the
 * placeholders appear only for a search that the visitor started.
 */
export function DirectoryResults({ found: { status, data }, tab, onOpen }: DirectoryResultsProps) {
  if (status === 'loading') {
    return (
      <Loading label="Ricerca in corso…" className="grid gap-3 sm:grid-cols-2">
        <Skeleton className="h-32" />
        <Skeleton className="h-32" />
      </Loading>
    );
  }
  if (status === 'error') return <SearchFailure />;
  // Reached with null data before the first search and again after an edit of the filters has
  // cleared the store.
  if (!data) {
    return (
      <Empty
        icon={SearchIcon}
        title="Trova persone e aziende"
        text="Imposta i filtri e premi Cerca per visualizzare i profili pubblici."
      />
    );
  }

  // This flag comes from the service, while the rows have since lost the viewer's own identities.
  // A page that held only the viewer's company therefore has no rows but may still have
  // `has_more`, and the empty notice must then not claim that nobody was found.
  const hasMore = data.has_more[tab];
  const isEmpty = data[tab].length === 0;
  return (
    <div className="flex flex-col gap-3">
      <p className="text-xs text-muted">
        Conteggi dei risultati visualizzati. {hasMore && !isEmpty && limited}
      </p>
      {isEmpty ? (
        <Empty
          icon={SearchIcon}
          title={hasMore ? 'Nessun profilo da mostrare in questa pagina' : nobody[tab]}
          text={hasMore ? limited : 'Prova a cambiare le parole chiave o i filtri.'}
        />
      ) : (
        <ul className="grid gap-3 sm:grid-cols-2">
          {tab === 'workers'
            ? data.workers.map((row) => (
                <WorkerDirectoryCard key={row.id} row={row} onOpen={() => onOpen(row)} />
              ))
            : data.companies.map((row) => (
                <CompanyDirectoryCard key={row.id} row={row} onOpen={() => onOpen(row)} />
              ))}
        </ul>
      )}
    </div>
  );
}

/**
 * The `alert` role has assistive technology announce the failure when it appears, without moving
 * the focus. Its text counts on the form keeping its values after an error.
 */
export function SearchFailure() {
  return (
    <div role="alert">
      <Empty
        icon={ErrorIcon}
        title="Ricerca non disponibile"
        text="Premi Cerca per riprovare con gli stessi filtri."
      />
    </div>
  );
}
