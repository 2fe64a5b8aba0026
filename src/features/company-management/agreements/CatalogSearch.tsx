/*
 * Lets an editor search the catalogue of agreements and pick an entry. The typed text becomes the
 * filters of a paged query, which waits for a pause in typing and then reads on until a page holds
 * an entry of the wanted kind. The pages found are filtered again, freed of duplicates and listed
 * as buttons that hand the entry to onSelect. When nothing is left to list, the last page read
 * tells why.
 */
import { useId, useState } from 'react';
import { formatNumber } from '#core/display/format.ts';
import { useLongList } from '#core/hooks/useLongList.ts';
import { AgreementCodeBadge } from '#features/company-profile/agreements/AgreementCard.tsx';
import type { CcnlCatalogPage } from '#features/jobs/announcement/ccnl.records.ts';
import { SearchField } from '#ui/forms/SearchField.tsx';
import { LoadMore } from '#ui/lists/LoadMore.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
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
  // The trimmed text goes into the query key, so a blank added at the end starts no new search.
  const search = typed.trim();
  const filters = {
    search,
    current_only: true,
    include_non_primary: mode === 'supplementary',
    limit: 40,
  };
  // The comparison is strict: an entry that does not say whether it can be primary is wanted in
  // neither mode.
  const isWanted = (row: CatalogEntry) => row.is_primary_selectable === (mode === 'primary');

  /** Both kinds come in one list, so a whole page may hold none of those looked for. */
  async function readFrom(cursor: unknown): Promise<CcnlCatalogPage> {
    // The first request leaves the cursor out altogether instead of sending it undefined.
    const page = await onCatalog({ ...filters, ...(cursor !== undefined && { cursor }) });
    // Stops at a page with a wanted row or at the end of the catalogue. If 40 rows are all
    // supplementary while a primary one is looked for, the next page is read at once, so that the
    // user is not shown an empty page with more behind it.
    const isFound = page.agreements.some(isWanted) || !page.has_more;
    return isFound ? page : readFrom(page.next_cursor);
  }
  // The id from useId keeps this search apart from another one on screen with the same filters.
  // Fewer than two characters after trimming ask for nothing.
  const { query, pages, hasFailed, more } = useLongList({
    queryKey: ['ccnl-search', useId(), filters],
    enabled: search.length >= 2,
    async queryFn({ pageParam: cursor, signal }) {
      // Whoever goes on typing asks for nothing yet.
      if (cursor === undefined) await new Promise((resolve) => setTimeout(resolve, 320));
      // If the query was cancelled during the wait, this throws before the catalogue is asked.
      // Without it each pause-free keystroke would still send its request, only later.
      signal.throwIfAborted();
      return readFrom(cursor);
    },
    initialPageParam: undefined as unknown,
    // A cursor counts only while has_more is true; null ends the list.
    getNextPageParam: ({ has_more, next_cursor }) => (has_more ? next_cursor : null),
    gcTime: 0,
  });
  // readFrom returns whole pages, so rows of the other kind are still among them and must be
  // filtered out here.
  const found = pages?.flatMap(({ agreements }) => agreements.filter(isWanted)) ?? [];
  // An entry that comes on two pages is shown once, at its first place but with the data read
  // last. React also needs the ids to be unique as keys.
  const rows = [...new Map(found.map((row) => [row.id, row])).values()];
  const last = pages?.at(-1);

  return (
    <>
      <SearchField
        label="Cerca contratto"
        placeholder="Nome, codice CNEL, settore o ATECO"
        maxLength={160}
        busy={query.isLoading}
        value={typed}
        onValueChange={setTyped}
      />
      {query.isLoading && !hasFailed && <output className="text-muted">Ricerca in corso…</output>}
      {(hasFailed || more?.failed) && (
        <ErrorBox unasked>Ricerca non disponibile. Modifica il testo o aggiorna l’elenco.</ErrorBox>
      )}
      {rows.length > 0 && (
        <Card as="ul" list>
          {rows.map((row) => (
            <li key={row.id}>
              <button
                type="button"
                onClick={() => onSelect(row)}
                className="ql-row flex w-full flex-col items-start gap-1.5 p-3 text-left"
              >
                <AgreementCodeBadge agreement={row} />
                <span className="font-semibold">{row.name}</span>
              </button>
            </li>
          ))}
        </Card>
      )}
      {last && rows.length === 0 && (
        <CatalogEmptyExplanation payload={last} search={typed} mode={mode} />
      )}
      {more && <LoadMore {...more}>Mostra altri contratti</LoadMore>}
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
  // A missing count is taken as 0, which reads in the plural; only exactly 1 takes the singular
  // wording.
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
  // Any other reason, or none, ends here with the text that was searched for.
  return (
    <Note
      title={mode === 'primary' ? 'Nessun CCNL trovato' : 'Nessun accordo trovato'}
      className="wrap-anywhere"
    >
      Nessun risultato corrisponde a “{search}”.
    </Note>
  );
}
