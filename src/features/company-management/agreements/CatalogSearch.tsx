import { formatNumber } from '#core/display/format.ts';
import { useState } from 'react';
import { AgreementCodeBadge } from '#features/company-profile/agreements/AgreementCard.tsx';
import type { CcnlCatalogPage } from '#features/jobs/announcement/ccnl.records.ts';
import { Button } from '#ui/commands/Button.tsx';
import { SearchField } from '#ui/forms/SearchField.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { useDelayedRead } from '../section/useDelayedRead.ts';
import type { CatalogEntry } from './ccnl.records.ts';
import type { CcnlEditor } from './useCollectiveAgreements.ts';

export type SearchMode = 'primary' | 'supplementary';

interface SearchProps {
  mode: SearchMode;
  onCatalog: CcnlEditor['catalog'];
  onSelect(entry: CatalogEntry): void;
}

export function CatalogSearch({ mode, onCatalog, onSelect }: SearchProps) {
  const [typed, setTyped] = useState('');
  const [isLoadingMore, setLoadingMore] = useState(false);
  const search = typed.trim();
  const filters = {
    search,
    current_only: true,
    include_non_primary: mode === 'supplementary',
    limit: 40,
  };
  const found = useDelayedRead(search.length >= 2 ? JSON.stringify(filters) : null, 320, readOn);
  const page = found.value;
  const isWanted = (row: CatalogEntry) => row.is_primary_selectable === (mode === 'primary');
  const rows = page?.agreements.filter(isWanted) ?? [];

  /** Both kinds come in one list, so a whole page may hold none of those looked for. */
  async function readOn(last?: CcnlCatalogPage): Promise<CcnlCatalogPage> {
    const next = await onCatalog({ ...filters, ...(last && { cursor: last.next_cursor }) });
    const known = [...(last?.agreements ?? []), ...next.agreements];
    const agreements = [...new Map(known.map((row) => [row.id, row])).values()];
    const isFound = next.agreements.some(isWanted) || !next.has_more;
    return isFound ? { ...next, agreements } : readOn({ ...next, agreements });
  }

  async function loadMore(last: CcnlCatalogPage): Promise<void> {
    setLoadingMore(true);
    await found.load(() => readOn(last));
    setLoadingMore(false);
  }

  return (
    <>
      <SearchField
        label="Cerca contratto"
        placeholder="Nome, codice CNEL, settore o ATECO"
        maxLength={160}
        busy={found.loading}
        value={typed}
        onValueChange={setTyped}
      />
      {found.loading && <output className="text-muted">Ricerca in corso…</output>}
      {found.failed && (
        <ErrorBox>Ricerca non disponibile. Modifica il testo o aggiorna l’elenco.</ErrorBox>
      )}
      {rows.length > 0 && (
        <Card list>
          {rows.map((row) => (
            <button
              key={row.id}
              type="button"
              onClick={() => onSelect(row)}
              className="ql-row flex w-full flex-col items-start gap-1.5 p-3 text-left"
            >
              <AgreementCodeBadge agreement={row} />
              <span className="font-semibold">{row.name}</span>
            </button>
          ))}
        </Card>
      )}
      {page && rows.length === 0 && (
        <CatalogEmptyExplanation payload={page} search={typed} mode={mode} />
      )}
      {page?.has_more && (
        <Button busy={isLoadingMore} onClick={() => void loadMore(page)}>
          Mostra altri contratti
        </Button>
      )}
    </>
  );
}

function CatalogEmptyExplanation({
  payload,
  search,
  mode,
}: {
  payload: CcnlCatalogPage;
  search: string;
  mode: SearchMode;
}) {
  if (payload.empty_reason === 'catalog_not_imported') {
    return (
      <Note tone="amber" title="Archivio CNEL non sincronizzato">
        {
          "L'archivio ufficiale CNEL deve essere sincronizzato dall'amministrazione prima della ricerca."
        }
      </Note>
    );
  }
  const matches = payload.catalog_stats?.search_matches_all_dates ?? 0;
  if (payload.empty_reason === 'matches_not_effective') {
    return (
      <Note tone="amber" title="Risultati presenti, ma non efficaci oggi">
        {matches === 1 ? '1 record corrisponde' : `${formatNumber(matches)} record corrispondono`}{' '}
        alla ricerca, ma non {matches === 1 ? 'risulta applicabile' : 'risultano applicabili'} alla
        data corrente.
      </Note>
    );
  }
  return (
    <Note
      title={mode === 'primary' ? 'Nessun CCNL trovato' : 'Nessun accordo trovato'}
      className="wrap-anywhere"
    >
      Nessun risultato corrisponde a “{search}”.
    </Note>
  );
}
