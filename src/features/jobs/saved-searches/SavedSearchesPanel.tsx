/*
 * Lists the saved searches of the acting profile and hosts whatever is done with them: applying,
 * saving the current filters, editing and archiving. The outer component waits for a ready scope
 * and a fitting profile, then mounts a view that belongs to exactly that identity and search type.
 * The view draws its state from `useSavedSearches` and hands the same object to the rows, the
 * editor and the archive dialog, so they all act on one draft and one command. Filters leave
 * through `onApply` in the form the search screen uses.
 */
import { useLinked } from '#core/hooks/useLinked.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type { ActiveContext } from '#core/identity/scope.ts';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { RetryIcon, SaveIcon } from '#ui/icons.ts';
import { Dialog } from '#ui/overlays/Dialog.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import { CommandNotice } from '#ui/states/CommandNotice.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import {
  type CurrentSearch,
  type SavedSearchesService,
  savedSearchFilters,
  type SearchType,
  usableFilters,
} from './savedSearch.records.ts';
import { SavedSearchDraftEditor } from './SavedSearchDraftEditor.tsx';
import { SavedSearchRow } from './SavedSearchRow.tsx';
import { type SavedSearches, useSavedSearches } from './useSavedSearches.ts';

interface SavedSearchesPanelProps {
  acting: Acting;
  /**
   * Used only in the key of the view: a new value discards the view's state even if the profile is
   * the same.
   */
  authGeneration: number;
  scope: ActiveContext;
  service: SavedSearchesService;
  searchType: SearchType;
  /**
   * What the button below the list turns into a new draft.
   */
  currentFilters: CurrentSearch;
  onApply(filters: CurrentSearch): void;
  /**
   * While false, the hook's resource is inactive and the reload button is disabled.
   */
  foreground?: boolean;
  /** The address may name the one to apply. */
  isLinked?: boolean;
}

/** The named searches of the acting profile. */
export function SavedSearchesPanel(props: SavedSearchesPanelProps) {
  const { acting, authGeneration, scope, searchType } = props;
  // Worker searches belong to companies, so for another kind of profile nothing is read and the
  // loading state stays.
  if (!scope.isReady || (searchType === 'workers' && acting.context_type !== 'company'))
    return <Loading label="Verifica del profilo per le ricerche salvate…" />;
  // A change of profile, sign-in or search type mounts a new view, so no local state passes from
  // one owner to the next. Serialising compares by content: a new `acting` object with equal
  // fields in the same order keeps the view.
  return (
    <SavedSearchesView key={JSON.stringify([acting, authGeneration, searchType])} {...props} />
  );
}

function SavedSearchesView(props: SavedSearchesPanelProps) {
  const { service, acting, searchType, foreground = true, isLinked = false } = props;
  const searches = useSavedSearches({ service, acting, searchType, foreground });
  const { inventory, draft, status } = searches;
  // Waits for the inventory, because before the list is read an existing search cannot be told
  // from one that is gone.
  useLinked('search_id', isLinked && inventory !== null, (id) => {
    const linked = inventory!.searches.find((search) => search.id === id);
    // Undefined if the id is not in the list, null if its filters are no longer usable; both end
    // in the same message.
    const filters = linked && usableFilters(linked.filters, searchType);
    if (filters) props.onApply(savedSearchFilters(filters, searchType));
    else toast.error('Questa ricerca non è più tra quelle salvate.');
  });
  const isShared = acting.context_type === 'company';
  const sharing = isShared ? ', condivisi con i membri autorizzati dell’azienda' : '';
  // The inventory is null before the first read and also when access was refused, so a refusal
  // hides the list at once. An inventory still held while an error is reported stays visible
  // beneath it. The editor needs a draft with content, which an archive draft lacks, so editor and
  // dialog exclude each other.
  return (
    <section aria-label="Ricerche salvate" className="flex flex-col gap-3">
      <SectionHeading
        text={`Filtri salvati per il profilo attivo${sharing}.`}
        action={
          <IconButton
            icon={RetryIcon}
            label="Ricarica ricerche"
            busy={searches.isReading}
            disabled={!foreground || status === 'pending'}
            onClick={searches.reload}
          />
        }
      >
        {isShared ? 'Ricerche dell’azienda' : 'Ricerche del profilo'}
      </SectionHeading>
      {searches.hasFailed && (
        <ErrorBox unasked>Ricerche non disponibili. Verifica il profilo e ricarica.</ErrorBox>
      )}
      {!inventory && !foreground && (
        <output className="text-muted">Ricerche sospese mentre l’app non è attiva.</output>
      )}
      {!inventory && foreground && !searches.hasFailed && (
        <Loading label="Lettura delle ricerche…">
          <Skeleton className="h-17" />
        </Loading>
      )}
      {searches.isDraftLost && (
        <ErrorBox retryLabel="Ricarica ricerche" onRetry={searches.reload}>
          Questa ricerca non è più disponibile: le modifiche non sono state salvate.
        </ErrorBox>
      )}
      {inventory?.searches.length === 0 && <p className="text-muted">Nessuna ricerca salvata.</p>}
      <ul className="divide-y divide-line overflow-hidden rounded-lg border border-line bg-surface empty:hidden">
        {inventory?.searches.map((search) => (
          <SavedSearchRow
            key={search.id}
            search={search}
            searches={searches}
            onApply={(filters) => props.onApply(savedSearchFilters(filters, searchType))}
          />
        ))}
      </ul>
      {searches.canManage && (
        <Button
          size="sm"
          icon={SaveIcon}
          disabled={searches.isLocked || draft !== null}
          className="self-start"
          onClick={() => searches.create(props.currentFilters)}
        >
          Salva i filtri correnti
        </Button>
      )}
      {draft?.content && (
        <SavedSearchDraftEditor
          key={draft.search_id}
          searches={searches}
          initial={draft.content}
          searchType={searchType}
        >
          <Refusal
            searches={searches}
            conflict="La ricerca è cambiata. Ricarica e verifica la bozza prima di usare lo stato aggiornato."
          />
        </SavedSearchDraftEditor>
      )}
      {/* The dialog gives way: while the outcome is unknown it could not be closed. */}
      {draft?.action === 'archive' && status !== 'uncertain' && (
        <ArchiveDialog searches={searches} />
      )}
      {status === 'uncertain' && (
        <section aria-label="Comando ricerca non confermato">
          <CommandNotice onRetry={searches.retryMutation}>
            Operazione non confermata. Le nuove modifiche restano sospese.
          </CommandNotice>
        </section>
      )}
    </section>
  );
}

/** A refusal starts a read by itself; the draft takes its result only when the person says so. */
function Refusal({ searches, conflict }: { searches: SavedSearches; conflict: string }) {
  const { status, hasFailed, isReading, reload, rebase } = searches;
  // The other states are reported elsewhere: `uncertain` by the notice at the end of the panel,
  // `forbidden` by its error box.
  if (status !== 'conflict' && status !== 'invalid') return null;
  // If the read after the refusal failed too, there is nothing new to build on and the button
  // reads again. Otherwise it rebases the draft: begun at revision 2 while someone else saved
  // revision 3, it then expects 3 and keeps what was typed. After a conflict this step is
  // required, since `submit` does nothing while the status is `conflict`.
  return (
    <Note
      role="alert"
      tone="red"
      actions={
        <Button
          data-retry={hasFailed || undefined}
          size="sm"
          variant="outline"
          busy={isReading}
          onClick={hasFailed ? reload : rebase}
        >
          {hasFailed ? 'Ricarica ricerche' : 'Usa lo stato ricaricato'}
        </Button>
      }
    >
      {status === 'conflict' ? conflict : 'Salvataggio non riuscito. Ricarica e verifica la bozza.'}
    </Note>
  );
}

function ArchiveDialog({ searches }: { searches: SavedSearches }) {
  // `target` is the search as last read, so after a reload the dialog names its current state, not
  // the one it was opened with. If the search has left the list, the draft becomes null and the
  // dialog goes.
  const { status, target, isBusy, isLocked, close } = searches;
  // The confirm button stays enabled while busy, to show progress, and is disabled by a lock or a
  // conflict. It submits without content, as archiving needs just the id and the expected
  // revisions.
  return (
    <Dialog
      title="Archiviare questa ricerca?"
      onClose={close}
      footer={
        <>
          <Button disabled={isBusy} onClick={close}>
            Annulla
          </Button>
          <Button
            variant="filled"
            tone="red"
            busy={isBusy}
            disabled={!isBusy && (isLocked || status === 'conflict')}
            onClick={() => searches.submit()}
          >
            Conferma archiviazione
          </Button>
        </>
      }
    >
      <section aria-label="Conferma archiviazione ricerca" className="flex flex-col gap-2">
        <p className="font-semibold wrap-anywhere">{target?.name}</p>
        <p className="text-muted">La ricerca non comparirà più nell’elenco attivo.</p>
        <Refusal
          searches={searches}
          conflict="La ricerca è cambiata. Ricarica e verifica prima di confermare."
        />
      </section>
    </Dialog>
  );
}
