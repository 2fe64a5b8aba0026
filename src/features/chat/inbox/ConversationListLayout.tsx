import type { ReactNode } from 'react';
import { CountBadge } from '#ui/marks/CountBadge.tsx';
import { cx } from '#ui/cx.ts';
import { Empty } from '#ui/states/Empty.tsx';
import { ArchiveIcon, MessagesIcon, SearchIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { ConversationRow, type ConversationRowProps } from './ConversationRow.tsx';
import {
  CONVERSATION_FILTERS,
  type ConversationFilter,
  type ConversationSummary,
  countUnread,
  filterConversations,
} from './inbox.records.ts';

interface ConversationInboxProps
  extends Pick<ConversationRowProps, 'activeIdentity' | 'onSelect' | 'selectionDisabled'> {
  conversations: readonly ConversationSummary[];
  selectedId?: string | null;
  activeFilter: ConversationFilter;
  setActiveFilter(filter: ConversationFilter): void;
}

interface ConversationListLayoutProps {
  listProps: ConversationInboxProps;
  showConversation: boolean;
  /** The open conversation. */
  children?: ReactNode;
}

const nothing = {
  all: 'Nessuna conversazione',
  unread: 'Nessun messaggio da leggere',
  pinned: 'Nessuna conversazione in evidenza',
  archived: 'Nessuna conversazione archiviata',
};
const toolLook = 'ql-press grid size-11 shrink-0 place-items-center rounded-full';

/** The list, and beside it, on wide screens, the open conversation. */
export function ConversationListLayout(props: ConversationListLayoutProps) {
  const { listProps, showConversation, children } = props;
  return (
    <div className="flex h-full min-h-0">
      <div
        className={cx('min-h-0 w-full md:w-96 md:shrink-0', showConversation && 'max-md:hidden')}
      >
        <ConversationInbox {...listProps} />
      </div>
      <div
        className={cx('min-w-0 grow border-l border-line', !showConversation && 'max-md:hidden')}
      >
        {showConversation ? children : <ConversationEmptyPane />}
      </div>
    </div>
  );
}

function ConversationInbox(props: ConversationInboxProps) {
  const { conversations, selectedId, activeFilter, setActiveFilter, ...row } = props;
  const shown = filterConversations(conversations, activeFilter);
  const isArchive = activeFilter === 'archived';
  return (
    <section aria-label="Messaggi" className="flex h-full flex-col">
      <header className="flex items-center gap-2 px-4 pt-4">
        <h1 className="text-xl font-bold">Messaggi</h1>
        <CountBadge count={countUnread(conversations)} label="messaggi da leggere" />
        <StatusPill className="ml-auto">
          {row.activeIdentity.context_type === 'company' ? 'Azienda' : 'Lavoratore'}
        </StatusPill>
      </header>
      <div className="flex items-center border-b border-line px-2">
        <div role="tablist" aria-label="Conversazioni" className="flex min-w-0 grow">
          {CONVERSATION_FILTERS.map(({ value, label }) => (
            <button
              key={value}
              type="button"
              role="tab"
              aria-selected={value === activeFilter}
              data-state={value === activeFilter ? 'active' : 'inactive'}
              className="ql-tab min-h-11 truncate px-2 font-semibold"
              onClick={() => setActiveFilter(value)}
            >
              {label}
            </button>
          ))}
        </div>
        <button
          type="button"
          aria-label="Conversazioni archiviate"
          aria-pressed={isArchive}
          className={cx(toolLook, isArchive && 'text-accent')}
          onClick={() => setActiveFilter(isArchive ? 'all' : 'archived')}
        >
          <ArchiveIcon />
        </button>
        <span aria-hidden className={toolLook}>
          <SearchIcon />
        </span>
      </div>
      <ul className="min-h-0 grow overflow-y-auto overscroll-contain">
        {shown.map((chat) => (
          <ConversationRow key={chat.id} chat={chat} selected={chat.id === selectedId} {...row} />
        ))}
        {!shown.length && (
          <li>
            <Empty
              icon={MessagesIcon}
              title={nothing[activeFilter]}
              text={
                isArchive
                  ? 'Le conversazioni archiviate potranno essere ripristinate da questa sezione.'
                  : 'Le conversazioni con lavoratori e aziende appariranno qui.'
              }
            />
          </li>
        )}
      </ul>
    </section>
  );
}

function ConversationEmptyPane() {
  return (
    <div className="grid h-full place-items-center">
      <Empty
        icon={MessagesIcon}
        title="Le conversazioni di Vesk"
        text="Seleziona una conversazione. Messaggi, candidature e opportunità restano collegati al tuo profilo attivo."
      />
    </div>
  );
}
