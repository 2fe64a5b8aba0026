/*
 * Holds the directory search form and joins it to the search store, the saved copy of earlier
 * results and the list of cards. Edits change only the form and empty the store; a submit fixes
 * the filters as applied and starts the search. The store's snapshot then feeds the tab counts,
 * the result list and the saved copy, which is named by the applied filters, the tab and the
 * viewer's identities. When the screen becomes live again, the last successful search is repeated
 * quietly.
 */
import { useState } from 'react';
import { characterCount } from '#core/data/guards.ts';
import { useController } from '#core/hooks/useController.ts';
import { useOnChange } from '#core/hooks/useOnChange.ts';
import { useParkable } from '#core/hooks/useParkable.ts';
import type { ParkRef, ScreenRuntime } from '#core/identity/screenRuntime.ts';
import { profilePath, type ProfileTarget } from '#core/routing/paths.ts';
import { PreviousResultsPanel } from '#storage/presentation/PreviousResultsPanel.tsx';
import { useSecondaryPresentation } from '#storage/presentation/useSecondaryPresentation.ts';
import { Segmented } from '#ui/choices/Segmented.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { SearchField } from '#ui/forms/SearchField.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { Page } from '#ui/surfaces/Page.tsx';
import { PageHeader } from '#ui/surfaces/PageHeader.tsx';
import type { NetworkService } from '../connections/networkStore.records.ts';
import {
  directoryCategories,
  type DirectoryFilters,
  directoryIndustries,
  directoryScopes,
  type DirectoryTab,
  initialFilters,
} from './directory.records.ts';
import { DirectoryResults, SearchFailure } from './DirectoryResults.tsx';
import { selfIdentityKey } from './directoryRow.records.ts';
import {
  createDirectorySearchStore,
  type DirectorySearchSnapshot,
  type DirectorySearchStore,
} from './directorySearch.controller.ts';
import { parsePublicIdentitySearch } from './publicSearch.records.ts';
import { savedDirectory } from './savedDirectory.records.ts';

/**
 * What the surrounding application supplies. The same object is passed whole to the store, which
 * takes its service, scope and identities from it.
 */
export interface DirectoryRuntime extends ScreenRuntime {
  service: NetworkService;
  selfIdentities: readonly ProfileTarget[];
  foreground: boolean;
  routeActive: boolean;
  canParkRef: ParkRef;
  onProfile(path: string): void;
}

/**
 * Each `name` has to be a key of the filters, since it both reads `form[name]` and names the
 * changed member in `edit`. `as const` keeps the names literal, so the compiler can check that
 * lookup.
 */
const selects = [
  { name: 'category', label: 'Categoria', choices: directoryCategories },
  { name: 'industry', label: 'Settore', choices: directoryIndustries },
  { name: 'opportunity_scope', label: 'Opportunità', choices: directoryScopes },
] as const;

export default function DirectorySearchScreen({ runtime }: { runtime: DirectoryRuntime }) {
  const { accountId, authGeneration, scope, foreground } = runtime;
  // Used twice below: in the key of the store and in the name of the saved copy, so that both
  // depend on who the viewer is.
  const selfKey = selfIdentityKey(scope, runtime.selfIdentities);
  // What the controls show now. It can differ from the applied filters from the first edit until
  // the next submit.
  const [form, setForm] = useState(initialFilters);
  /** The filters of the last search: they name the saved copy. */
  const [applied, setApplied] = useState(initialFilters);
  // Not sent with a search: one reply carries both workers and companies, so changing the tab
  // needs no request.
  const [tab, setTab] = useState<DirectoryTab>('workers');
  // The store works out the viewer's identities once, when it is created, and filters every reply
  // by them. The text below therefore has to contain everything that would make an existing store
  // wrong: account, sign-in generation, context and identities.
  const [found, store] = useController<DirectorySearchSnapshot, DirectorySearchStore>(
    () => createDirectorySearchStore(runtime),
    JSON.stringify([accountId, authGeneration, scope.context_id, selfKey]),
  );
  const { status, data } = found;
  // All three are needed: an identity that is ready, the app in the foreground and this route
  // being the active one.
  const isLive = scope.isReady && foreground && runtime.routeActive;

  // The copy goes by `applied` and not by `form`; otherwise a half-typed query would name results
  // that it never produced.
  const saved = useSecondaryPresentation({
    lease: runtime.presentationCache,
    results: savedDirectory,
    accountId,
    authGeneration,
    scope,
    foreground,
    filters: { ...applied, tab, selfKey },
    response: data,
    ready: status === 'ready',
    denied: found.cacheDenied,
    // A saved answer passes the same check as a fresh reply, including the scope: one kept for
    // `flash` throws when `career` was applied.
    validateCanonical: (answer) => parsePublicIdentitySearch(answer, applied.opportunity_scope),
  });
  // Below the earlier results, which can be several screens long, nobody would see the failure.
  const isFailureFirst = saved !== null && status === 'error';
  // Without results there is nothing to keep, so the screen offers itself for parking only while
  // `data` is held.
  useParkable(runtime.canParkRef, () => data !== null && (isLive || runtime.keepSessionView()));

  // Whoever was blocked from the profile that was opened must not be found any more.
  useOnChange(isLive, () => {
    // The condition keeps the turn away from live from asking anything. `sync` itself does nothing
    // unless a search has already succeeded, so a first visit sends no request.
    if (isLive) void store.sync();
  });

  function edit(change: Partial<DirectoryFilters>): void {
    // Clearing also retires a running request, so its late answer cannot appear under filters that
    // did not ask for it. For the same reason no count or card of the old search outlives the
    // first keystroke.
    store.clear();
    setForm({ ...form, ...change });
  }

  // The number is the rows on display after the viewer's own are removed, not a total: seven
  // workers give `Lavoratori (7)`. Before a search the label stands alone.
  const counted = (label: string, kind: DirectoryTab) =>
    data ? `${label} (${data.counts[kind]})` : label;

  // With a saved copy and an error, the failure goes above the panel and `DirectoryResults` is
  // left out, so the notice is drawn once. Without a copy, `DirectoryResults` draws it in its
  // usual place.
  return (
    <Page>
      <PageHeader eyebrow="Persone e aziende" title="Cerca" />
      <form
        aria-label="Ricerca profili"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and reload the page, losing the
          // store.
          event.preventDefault();
          setApplied(form);
          // Passes `form` and not `applied`, because the state set just above is not visible until
          // the next render.
          void store.search(form);
        }}
      >
        <fieldset
          disabled={!scope.isReady}
          className="grid min-w-0 grid-cols-2 items-end gap-3 md:grid-cols-[1.35fr_1.1fr_1fr_auto]"
        >
          <SearchField
            label="Ricerca"
            placeholder="Nome, competenza, settore o città"
            maxLength={120}
            countOf={characterCount}
            value={form.query}
            onValueChange={(query) => edit({ query })}
            className="col-span-full"
          />
          {selects.map(({ name, label, choices }) => (
            <Select
              key={name}
              label={label}
              value={form[name]}
              onChange={({ target }) => edit({ [name]: target.value })}
              className={name === 'opportunity_scope' ? undefined : 'max-sm:col-span-full'}
            >
              {Object.entries(choices).map(([value, text]) => (
                <option key={value} value={value}>
                  {text}
                </option>
              ))}
            </Select>
          ))}
          <Button type="submit" variant="filled" busy={status === 'loading'}>
            Cerca
          </Button>
        </fieldset>
      </form>

      {isFailureFirst && <SearchFailure />}
      <PreviousResultsPanel value={saved} busy={isLive && status === 'loading'} />
      <Segmented
        label="Risultati della ricerca"
        value={tab}
        onValueChange={setTab}
        disabled={!scope.isReady}
        items={[
          { value: 'workers', label: counted('Lavoratori', 'workers') },
          { value: 'companies', label: counted('Aziende', 'companies') },
        ]}
      />
      {!isFailureFirst && (
        <DirectoryResults
          found={found}
          tab={tab}
          onOpen={(identity) => runtime.onProfile(profilePath(identity) ?? '')}
        />
      )}
    </Page>
  );
}
