import type { ProfileTarget } from '#core/routing/paths.ts';
import { cx } from '#ui/cx.ts';
import { BusyIcon, ErrorIcon, type Icon, SearchIcon } from '#ui/icons.ts';
import { Empty } from '#ui/states/Empty.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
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

export function DirectoryResults({ found: { status, data }, tab, onOpen }: DirectoryResultsProps) {
  if (status === 'loading') {
    return <DirectoryEmptyState status icon={BusyIcon} title="Ricerca in corso…" />;
  }
  if (status === 'error') {
    return (
      <DirectoryEmptyState
        error
        icon={ErrorIcon}
        title="Ricerca non disponibile"
        description="Premi Cerca per riprovare con gli stessi filtri."
      />
    );
  }
  if (!data) {
    return (
      <DirectoryEmptyState
        icon={SearchIcon}
        title="Trova persone e aziende"
        description="Imposta i filtri e premi Cerca per visualizzare i profili pubblici."
      />
    );
  }

  const hasMore = data.has_more[tab];
  const isEmpty = data[tab].length === 0;
  return (
    <div className="flex flex-col gap-3">
      <p className="text-xs text-muted">
        Conteggi dei risultati visualizzati. {hasMore && !isEmpty && limited}
      </p>
      {isEmpty ? (
        <DirectoryEmptyState
          icon={SearchIcon}
          title={hasMore ? 'Nessun profilo da mostrare in questa pagina' : nobody[tab]}
          description={hasMore ? limited : 'Prova a cambiare le parole chiave o i filtri.'}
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

interface DirectoryEmptyStateProps {
  icon: Icon;
  title: string;
  description?: string;
  status?: boolean;
  error?: boolean;
}

function DirectoryEmptyState({
  icon,
  title,
  description,
  status,
  error,
}: DirectoryEmptyStateProps) {
  return (
    <Card
      flush
      role={error ? 'alert' : status ? 'status' : undefined}
      className={cx(status && '[&_svg]:animate-spin')}
    >
      <Empty icon={icon} title={title} text={description} />
    </Card>
  );
}
