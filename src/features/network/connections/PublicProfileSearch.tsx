/*
 * Searches public profiles by name and sends a connection request to one of those found. A submit
 * runs the directory store, and its data passes through namedResults, which gives rows fit to show
 * or withholds them all. A press on a result hands the profile to the network store, whose
 * snapshot then tells how it ended. Results and the sentence about the last request are cleared
 * whenever the text changes, so neither outlives the search it belongs to.
 */
import { useState } from 'react';
import { characterCount } from '#core/data/guards.ts';
import { useController } from '#core/hooks/useController.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { Button } from '#ui/commands/Button.tsx';
import { SearchField } from '#ui/forms/SearchField.tsx';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { RetryNote } from '#ui/states/RetryNote.tsx';
import { initialFilters } from '../directory/directory.records.ts';
import {
  createDirectorySearchStore,
  type DirectorySearchSnapshot,
  type DirectorySearchStore,
} from '../directory/directorySearch.controller.ts';
import type { PublicIdentitySearchResult } from '../directory/publicSearch.records.ts';
import { ConnectButton } from './ConnectButton.tsx';
import type { NetworkRuntime } from './networkPage.records.ts';
import { NetworkAvatar } from './NetworkPieces.tsx';
import type { NetworkStore } from './networkStore.controller.ts';

/** Null when a name is missing or could pass for another: nobody is asked blindly. */
export function namedResults({ workers, companies }: PublicIdentitySearchResult) {
  // Workers and companies name their fields differently, so both are brought to one shape, workers
  // first. A missing name becomes an empty string, which the check below refuses.
  const all = [
    ...workers.map((row) => ({ ...row, name: row.full_name, asset: row.profile_image_asset_id })),
    ...companies.map((row) => ({ ...row, asset: row.logo_asset_id })),
  ].map(({ context_type, context_id, name, asset }) => ({
    context_type,
    context_id,
    name: name?.trim() ?? '',
    avatar_asset_id: asset,
  }));
  // One unfit name withholds the whole answer: if one of ten names is blank or has a line break
  // inside, the result is null and the search shows its error. Two empty lists give an empty array
  // instead, which reads as nobody found.
  return all.every(({ name }) => name && !/\p{Cc}/u.test(name)) ? all : null;
}

/**
 * The keys are the ways a request can end; asked.end picks the sentence.
 */
const ends = {
  sent: (name: string) => `Richiesta inviata a ${name}.`,
  /** It was answered, but the two stand in another way than when they were found. */
  unfit: (name: string) =>
    `Richiesta non inviata. Controlla se ${name} è già tra i tuoi collegamenti o le tue richieste.`,
  failed: (name: string) => `Richiesta a ${name} non inviata. Cerca di nuovo e riprova.`,
};

interface PublicProfileSearchProps {
  runtime: NetworkRuntime;
  network: NetworkStore;
  /** False without the right, and while another command is open. */
  canAct: boolean;
  /** What was looked for among the own connections, in vain. */
  missed: string;
}

export function PublicProfileSearch(props: PublicProfileSearchProps) {
  const { runtime, network, canAct, missed } = props;
  // Null means the field is untouched and shows what was missed. A field emptied by hand holds an
  // empty string, which ?? keeps, so the missed text does not come back.
  const [typed, setQuery] = useState<string | null>(null);
  const query = typed ?? missed;
  // The name is kept here because the results it came from are cleared before the request is sent.
  const [asked, setAsked] = useState<{ name: string; end: keyof typeof ends } | null>(null);
  const [{ status, data }, store] = useController<DirectorySearchSnapshot, DirectorySearchStore>(
    () => createDirectorySearchStore({ ...runtime, service: runtime.networkService }),
    '',
  );
  // Null while there is data means unfit names; the markup tells this apart from a search that has
  // not answered yet.
  const results = data && namedResults(data);
  // If either kind has more, an empty result says only that this page has nobody to show.
  const hasMore = data?.has_more.workers || data?.has_more.companies;

  function clear(): void {
    store.clear();
    setAsked(null);
  }

  async function ask({ context_type, context_id, name }: ProfileTarget & { name: string }) {
    // Comes before clear, so whoever is offline keeps the results on screen.
    if (tellOffline()) return;
    // Taking the rows away before the request also takes away the button, so it cannot be pressed
    // a second time meanwhile.
    clear();
    const isSent = await network.requestTarget({ context_type, context_id });
    // Read from the store after the await, since values from the render that started the request
    // would be out of date.
    const { mutation_status, error } = network.getSnapshot();
    // Not sent and with an error is 'failed'; not sent and without one is 'unfit'.
    const end = isSent ? 'sent' : error ? 'failed' : 'unfit';
    // Of any other end the page itself tells.
    if (mutation_status === 'idle') setAsked({ name, end });
  }

  return (
    <section aria-label="Nuovo collegamento" className="flex flex-col gap-3">
      <h2 className="text-muted">Trova profili pubblici</h2>
      <form
        className="flex flex-col gap-2 sm:flex-row"
        onSubmit={(event) => {
          // Otherwise the browser would submit the form itself and load the page anew.
          event.preventDefault();
          setAsked(null);
          void store.search({ ...initialFilters, query });
        }}
      >
        <SearchField
          label="Cerca profili pubblici"
          placeholder="Nome di un profilo pubblico"
          maxLength={120}
          countOf={characterCount}
          value={query}
          disabled={!canAct}
          onValueChange={(text) => {
            // The results belong to the old text, so they go with the first edit.
            clear();
            setQuery(text);
          }}
          className="grow"
        />
        <Button
          type="submit"
          variant="filled"
          busy={status === 'loading'}
          disabled={!canAct || !query.trim()}
        >
          Cerca profili
        </Button>
      </form>

      {status === 'loading' && <output className="text-muted">Ricerca in corso…</output>}
      {(status === 'error' || (data && !results)) && (
        <ErrorBox>Ricerca temporaneamente non disponibile. Riprova manualmente.</ErrorBox>
      )}
      {results?.length === 0 && (
        <output className="text-muted">
          {hasMore
            ? 'Nessun altro profilo da mostrare in questa pagina.'
            : 'Nessun profilo pubblico trovato.'}
        </output>
      )}
      {results && results.length > 0 && (
        <ul className="flex flex-col gap-3">
          {results.map((result) => (
            <li key={result.context_id} className="flex flex-wrap items-center gap-3">
              <NetworkAvatar identity={result} />
              <span className="min-w-20 grow basis-0 font-semibold wrap-anywhere">
                {result.name}
              </span>
              <ConnectButton
                runtime={runtime}
                target={result}
                disabled={!canAct}
                onClick={() => void ask(result)}
              />
            </li>
          ))}
        </ul>
      )}
      {results && hasMore && (
        <p className="text-xs text-muted">
          La ricerca è limitata ai primi risultati. Affina la ricerca.
        </p>
      )}
      {asked && (
        <RetryNote role="status" tone={asked.end === 'sent' ? 'green' : 'grey'}>
          {ends[asked.end](asked.name)}
        </RetryNote>
      )}
    </section>
  );
}
