/*
 * Renders the connections of the current view with the notices that belong to them: skeleton,
 * empty text, rows, paging and the ways to retry. Everything comes from the page state, which
 * brings the list snapshot, the store that reloads or repeats, and the block in progress. The
 * parts are separate conditions and not exclusive branches, so rows stay on screen beside an error
 * or an unconfirmed operation as long as the snapshot holds them.
 */
import { BlockIcon, ConnectIcon, PeopleIcon, SearchIcon, TimeIcon } from '#ui/icons.ts';
import { LoadMore } from '#ui/lists/LoadMore.tsx';
import { CommandNotice } from '#ui/states/CommandNotice.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { ConnectionRow } from './ConnectionRow.tsx';
import type { NetworkConnection } from './networkList.records.ts';
import { NetworkListSkeleton, NetworkRows } from './NetworkPieces.tsx';
import { mayReadAgain, type NetworkStoreSnapshot } from './networkStore.records.ts';
import type { NetworkPageState } from './useNetworkPage.ts';

/**
 * Keyed by view, with one more key for a search. A new view needs an entry here, or its empty list
 * has no text.
 */
const emptyStates = {
  search: {
    icon: SearchIcon,
    title: 'Nessun profilo corrisponde alla ricerca.',
    text: 'Prova con un nome o alias diverso nella rete selezionata.',
  },
  received: {
    icon: ConnectIcon,
    title: 'Non hai richieste di collegamento da valutare.',
    text: 'Le nuove richieste ricevute compariranno qui.',
  },
  sent: {
    icon: TimeIcon,
    title: 'Non hai richieste in attesa.',
    text: 'Le richieste inviate restano qui fino alla risposta.',
  },
  blocked: {
    icon: BlockIcon,
    title: 'Non hai profili bloccati.',
    text: 'Qui puoi gestire i profili che hai bloccato.',
  },
  accepted: {
    icon: PeopleIcon,
    title: 'Non hai ancora collegamenti in questa rete.',
    text: 'Quando una richiesta viene accettata, il collegamento apparirà qui.',
  },
};

function NetworkEmptyState({ search, view }: Pick<NetworkStoreSnapshot, 'search' | 'view'>) {
  // A search wins over the view: a search without a hit among blocked profiles says that nothing
  // matches, not that nobody is blocked.
  return <Empty {...emptyStates[search ? 'search' : view]} />;
}

export function ConnectionList({ page, compact }: { page: NetworkPageState; compact: boolean }) {
  const { list, store, block } = page;
  const { status, items, mutation_status } = list;
  // During 'refreshing' the rows stay visible but locked, so no command starts from a row that is
  // about to be replaced.
  const busy = page.isLocked || status !== 'ready';
  const reload = () => void store.refresh({ retainPresentation: true });

  // Names the command that runs on this row, or gives null; ConnectionRow turns it into the busy
  // mark of the matching button. The order decides when several could match: first a pending
  // mutation, then a block being sent, then a chat being opened.
  function workOn({ id, other_context_id }: NetworkConnection): string | null {
    if (mutation_status === 'pending' && list.mutation_connection_id === id)
      return list.mutation_action;
    // A block holds a target and no connection id, so the row is found by the id of the other
    // party. If the held command has no action, the row gets null at once and the chat is not
    // looked at.
    if (block.status === 'sending' && block.held?.target_context_id === other_context_id) {
      return block.held.action ?? null;
    }
    return page.openingChat === id ? 'chat' : null;
  }

  return (
    <div className="flex flex-col gap-3">
      {(status === 'idle' || status === 'loading') && <NetworkListSkeleton />}
      {(status === 'ready' || status === 'refreshing') && items.length === 0 && (
        <NetworkEmptyState search={list.search} view={list.view} />
      )}
      {items.length > 0 && (
        <NetworkRows>
          {items.map((row) => (
            <ConnectionRow
              key={row.id}
              row={row}
              busy={busy}
              working={workOn(row)}
              canManage={page.canManage}
              compact={compact}
              actions={page.rowActions}
            />
          ))}
        </NetworkRows>
      )}
      {list.has_more && (
        <LoadMore busy={list.loadingMore} disabled={busy} onLoad={() => void store.loadMore()}>
          Altri collegamenti
        </LoadMore>
      )}

      {(status === 'error' || list.error === 'NETWORK_UNAVAILABLE') && (
        <ErrorBox
          unasked
          retryLabel="Riprova Network"
          onRetry={mayReadAgain(list) ? reload : undefined}
        >
          Network temporaneamente non disponibile.
        </ErrorBox>
      )}
      {mutation_status === 'uncertain' && (
        <CommandNotice retryLabel="Riprova la stessa operazione" onRetry={() => void store.retry()}>
          Operazione non confermata.
        </CommandNotice>
      )}
      {mutation_status === 'conflict' && (
        <ErrorBox retryLabel="Ricarica Network" busy={status === 'refreshing'} onRetry={reload}>
          Il Network è cambiato.
        </ErrorBox>
      )}
      {mutation_status === 'pending' && (
        <output className="text-center text-muted">Aggiornamento in corso…</output>
      )}
      {block.status === 'unknown' && (
        <CommandNotice retryLabel="Riprova lo stesso blocco" onRetry={block.repeat}>
          Blocco non confermato.
        </CommandNotice>
      )}
    </div>
  );
}
