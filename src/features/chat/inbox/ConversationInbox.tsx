/*
 * Renders the inbox: a header with counts, and below it placeholders, an empty state or the
 * conversations. A search text replaces the filter and adds matching connections beneath the
 * conversations found. Data flows down from the props, and choices go back up through `onSelect`
 * and `onAction`. The state kept here is for the view: the scroll position and the row that is
 * swiped open.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { useOnline } from '#core/hooks/useOnline.ts';
import { useStable } from '#core/hooks/useStable.ts';
import { useToday } from '#core/hooks/useToday.ts';
import type { ConversationSummary } from '#features/chat/sync/chat.records.ts';
import type { PreferenceAction } from '#features/chat/sync/replies.records.ts';
import { ArchiveIcon, MessagesIcon, SearchIcon } from '#ui/icons.ts';
import { Empty } from '#ui/states/Empty.tsx';
import { ConnectionResults, ConversationSectionHeader, LoadingRows } from './ConnectionResults.tsx';
import { ConversationRow } from './ConversationRow.tsx';
import {
  type ConversationFilter,
  countUnread,
  filterConversations,
  hasNewsInArchive,
  isOwnLast,
  searchConnections,
  searchConversations,
} from './inbox.records.ts';
import { InboxHeader, type InboxHeaderProps } from './InboxHeader.tsx';
import type { ConnectionSearch } from './useConnectionSearch.ts';

export interface ConversationInboxProps extends InboxHeaderProps {
  conversations: readonly ConversationSummary[];
  status: 'loading' | 'unavailable' | 'ready';
  selectedId?: string | null;
  busyConversationId?: string | null;
  /**
   * Actions and selection are blocked separately. `selectionDisabled` also reaches the connection
   * rows, so it stops new conversations from being started.
   */
  actionsDisabled?: boolean;
  selectionDisabled?: boolean;
  /** What a row says of a message that has yet to go out, by conversation. */
  unsent?: ReadonlyMap<string, string>;
  /** Without it the search covers conversations only. */
  connectionSearch?: ConnectionSearch;
  onSelect(conversationId: string): void;
  onAction(chat: ConversationSummary, action: PreferenceAction): void;
}

export function ConversationInbox(props: ConversationInboxProps) {
  const { conversations, status } = props;
  const isOnline = useOnline();
  const isReady = status === 'ready';
  const box = useRef<HTMLDivElement>(null);
  // A ref, because a scroll must not render the list again. It is written only while the rows are
  // there; otherwise the scroll event of the emptied box would replace the place with 0.
  const top = useRef(0);
  // A hidden page gives up its rows, and the box its place.
  useLayoutEffect(() => {
    // Runs after the rows are in the DOM and before the browser paints. Left at 840 and emptied,
    // the box is put back to 840 without a visible jump; 0 needs no restoring.
    if (isReady && top.current) box.current!.scrollTop = top.current;
  }, [isReady]);
  return (
    <section aria-label="Messaggi" className="flex h-full flex-col">
      <InboxHeader
        {...props}
        unread={countUnread(conversations)}
        hasNewsInArchive={hasNewsInArchive(conversations)}
        findsConnections={props.connectionSearch !== undefined}
      />
      <div
        ref={box}
        className="min-h-0 grow overflow-y-auto overscroll-contain py-1"
        onScroll={({ currentTarget }) => isReady && (top.current = currentTarget.scrollTop)}
      >
        {status === 'loading' && <LoadingRows count={7} />}
        {status === 'unavailable' && (
          <Empty
            icon={MessagesIcon}
            title={isOnline ? 'Contesto non disponibile' : 'Conversazioni non caricate'}
          />
        )}
        {isReady && <InboxBody {...props} />}
      </div>
    </section>
  );
}

/** The rows keep their place when a search begins: hundreds of them are slow to make anew. */
function InboxBody(props: ConversationInboxProps) {
  const { conversations, activeFilter } = props;
  // A text of spaces trims to an empty string and counts as no search, so the filter stays in
  // force.
  const query = props.searchQuery?.trim();
  // A search looks through the conversations regardless of the active filter.
  const shown = query
    ? searchConversations(conversations, query)
    : filterConversations(conversations, activeFilter);
  // The heading's slot exists even when it is empty, so `Rows` keeps its position and React keeps
  // its elements when a search begins. A new filter changes the key and builds the rows afresh,
  // which also forgets the swiped one.
  return (
    <>
      {query && shown.length > 0 && (
        <ConversationSectionHeader>Conversazioni</ConversationSectionHeader>
      )}
      {shown.length > 0 && <Rows key={activeFilter} {...props} conversations={shown} />}
      {query && <OtherResults {...props} query={query} hasFound={shown.length > 0} />}
      {!query && !shown.length && <NoConversations filter={activeFilter} />}
    </>
  );
}

interface OtherResultsProps extends ConversationInboxProps {
  query: string;
  /** Among the conversations. */
  hasFound: boolean;
}

/**
 * Reports that nothing was found once both searches have come up empty.
 */
function OtherResults(props: OtherResultsProps) {
  const { conversations, connectionSearch, selectionDisabled = false, query, hasFound } = props;
  // Without a connection search the phase is idle and nothing more is to come, so the
  // conversations alone decide.
  const { phase = 'idle', items = [], more = null } = connectionSearch ?? {};
  const connections = searchConnections(items, conversations, query);
  // While pages remain, a match may still be among them. With no rows yet but `more` set, the
  // button to load more appears instead of the empty state.
  const isComplete = phase !== 'loading' && phase !== 'error' && !more;
  return (
    <>
      {connectionSearch && (
        <ConnectionResults {...connectionSearch} items={connections} disabled={selectionDisabled} />
      )}
      {isComplete && !hasFound && !connections.length && (
        <Empty
          icon={SearchIcon}
          title="Nessun risultato"
          text={
            connectionSearch
              ? 'Nessuna conversazione o connessione corrisponde alla ricerca.'
              : 'Nessuna conversazione corrisponde alla ricerca.'
          }
        />
      )}
      {conversations.length > 0 && (
        <p className="px-6 py-4 text-center text-pretty text-xs text-muted">
          Dei messaggi è stato cercato l’ultimo di ogni conversazione. Per trovarne altri apri la
          conversazione e tocca la lente.
        </p>
      )}
    </>
  );
}

function Rows(props: ConversationInboxProps) {
  const { searchQuery, actionsDisabled = false, selectionDisabled = false } = props;
  // The search text is stored with the row, so typing closes it without an effect: a row swiped at
  // null no longer matches once the text is "an".
  const [swiped, setSwiped] = useState<{ id: string; searchQuery: string | null } | null>(null);
  const today = useToday();
  const handlers = useStable({
    onSelect: props.onSelect,
    onAction: props.onAction,
    // One row is open at a time. If c2 opens and the closing of c1 is reported afterwards, the ids
    // differ and c2 stays open.
    onSwipe: (id: string, isOpen: boolean) =>
      setSwiped((last) => (isOpen ? { id, searchQuery } : last?.id === id ? null : last)),
  });
  // Each row gets its own booleans rather than the selected, swiped or busy id, so a change of one
  // id alters the props of just the rows concerned.
  return (
    <ul>
      {props.conversations.map((chat) => (
        <ConversationRow
          key={chat.id}
          {...{ chat, today, actionsDisabled, selectionDisabled, ...handlers }}
          isOwnLast={isOwnLast(chat, props.activeIdentity)}
          isSelected={chat.id === props.selectedId}
          isSwiped={chat.id === swiped?.id && searchQuery === swiped.searchQuery}
          isBusy={chat.id === props.busyConversationId}
          unsent={props.unsent?.get(chat.id)}
        />
      ))}
    </ul>
  );
}

const emptyTitles = {
  all: 'Nessuna conversazione',
  unread: 'Nessun messaggio da leggere',
  pinned: 'Nessuna conversazione in evidenza',
  archived: 'Nessuna conversazione archiviata',
};

/**
 * The title follows the filter, while the text tells just the archive from the rest: an empty
 * unread or pinned list shares the general text.
 */
function NoConversations({ filter }: { filter: ConversationFilter }) {
  const isArchive = filter === 'archived';
  return (
    <Empty
      icon={isArchive ? ArchiveIcon : MessagesIcon}
      title={emptyTitles[filter]}
      text={
        isArchive
          ? 'Le conversazioni archiviate potranno essere ripristinate da questa sezione.'
          : 'Le conversazioni con lavoratori e aziende appariranno qui.'
      }
    />
  );
}
