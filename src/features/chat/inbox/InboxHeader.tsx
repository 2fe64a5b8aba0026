/*
 * Draws the top of the inbox: the title with its unread count, the filter tabs, the archive toggle
 * and the search field. Filter and query come in as props and go out through their setters, so
 * nothing is stored here. A null query means a closed search, an empty one an open but blank
 * field. While the search is open, neither a tab nor the archive toggle looks active, though
 * activeFilter keeps its value.
 */
import { useEffect, useRef } from 'react';
import { characterCount } from '#core/data/guards.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { cx } from '#ui/cx.ts';
import { SearchField } from '#ui/forms/SearchField.tsx';
import { ArchiveIcon, CloseIcon, SearchIcon } from '#ui/icons.ts';
import { CountBadge } from '#ui/marks/CountBadge.tsx';
import { Dot } from '#ui/marks/Dot.tsx';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { type ChatParty, CONVERSATION_FILTERS, type ConversationFilter } from './inbox.records.ts';

/**
 * The same 80 stands in connectionQuery, which cuts the typed text. Raising this one alone would
 * let people type more than that function keeps.
 */
const longestSearch = 80;

export interface InboxHeaderProps {
  /** Whoever acts now. */
  activeIdentity: ChatParty;
  /**
   * Besides the tab values, the archive button sets 'archived', and 'all' when it is pressed
   * again.
   */
  activeFilter: ConversationFilter;
  /** Also closes the search. */
  setActiveFilter(filter: ConversationFilter): void;
  /** Null while the search is closed. */
  searchQuery: string | null;
  setSearchQuery(query: string | null): void;
}

export function InboxHeader(
  props: InboxHeaderProps & {
    unread: number;
    hasNewsInArchive: boolean;
    /**
     * Changes the wording of the search here, not what is searched.
     */
    findsConnections: boolean;
  },
) {
  const { setActiveFilter, searchQuery, setSearchQuery, findsConnections } = props;
  // Compares with null because an empty string is an open search; a truthiness test would close
  // the field as soon as it was cleared.
  const isSearchOpen = searchQuery !== null;
  // Null matches no tab value. It also makes isArchive false, so during a search the archive
  // button asks for 'archived' even if that is the filter underneath.
  const current = isSearchOpen ? null : props.activeFilter;
  const isArchive = current === 'archived';
  const searchName = findsConnections ? 'Cerca conversazioni e connessioni' : 'Cerca conversazioni';
  const field = useRef<HTMLInputElement>(null);
  // The field exists only after the render that opens the search, so it is focused in an effect.
  // Depending on isSearchOpen rather than the query keeps typing from focusing it again.
  useEffect(() => {
    if (isSearchOpen) field.current?.focus({ preventScroll: true });
  }, [isSearchOpen]);

  return (
    <header className="border-b border-line">
      <div className="flex flex-wrap items-center gap-2 px-4 pt-4">
        <h1 className="text-xl font-bold">Messaggi</h1>
        <CountBadge count={props.unread} label="da leggere" />
        <StatusPill className="ml-auto">
          {props.activeIdentity.context_type === 'company' ? 'Azienda' : 'Lavoratore'}
        </StatusPill>
      </div>
      <div className="flex flex-wrap items-center justify-end pr-1 pl-2">
        <div
          role="tablist"
          aria-label="Filtra le conversazioni"
          className="flex min-w-0 grow basis-52"
        >
          {CONVERSATION_FILTERS.map(({ value, label }) => (
            <button
              key={value}
              type="button"
              role="tab"
              aria-selected={value === current}
              data-state={value === current ? 'active' : 'inactive'}
              className="ql-tab min-h-11 truncate px-1.5 font-semibold min-[360px]:px-2"
              onClick={() => setActiveFilter(value)}
            >
              {label}
            </button>
          ))}
        </div>
        <IconButton
          icon={ArchiveIcon}
          label="Conversazioni archiviate"
          aria-pressed={isArchive}
          className={cx(isArchive && 'text-accent')}
          badge={
            props.hasNewsInArchive && (
              <Dot
                color="var(--color-danger-fill)"
                label="Nuovi messaggi archiviati"
                className="mt-1 mr-1 ring-2 ring-page"
              />
            )
          }
          onClick={() => setActiveFilter(isArchive ? 'all' : 'archived')}
        />
        <IconButton
          icon={isSearchOpen ? CloseIcon : SearchIcon}
          label={isSearchOpen ? 'Chiudi ricerca' : searchName}
          aria-expanded={isSearchOpen}
          onClick={() => setSearchQuery(isSearchOpen ? null : '')}
        />
      </div>
      {isSearchOpen && (
        <SearchField
          ref={field}
          label={searchName}
          placeholder={
            findsConnections ? 'Cerca persone, aziende o messaggi' : 'Cerca nelle conversazioni'
          }
          maxLength={longestSearch}
          countOf={characterCount}
          value={searchQuery}
          onValueChange={setSearchQuery}
          className="px-3 pt-1 pb-3"
        />
      )}
    </header>
  );
}
