/*
 * Lays out a conversation: header, search, banners, message log and the foot that holds the
 * composer. Loaded messages and those still waiting to go out are merged into one list, which
 * drives both scrolling and display. `showMessage` from the scroll hook is shared by quoted
 * messages and search, so both jump in the same way. A single `panel` state decides whether search
 * or options is open, and losing the right to act closes the options.
 */
import { type ReactNode, useMemo, useRef, useState } from 'react';
import { profilePath } from '#core/routing/paths.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import {
  CompanyIcon,
  DisconnectIcon,
  ExpandIcon,
  JobsIcon,
  PersonIcon,
  SearchIcon,
} from '#ui/icons.ts';
import { CountBadge } from '#ui/marks/CountBadge.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { withWaiting } from '../outbox/outbox.records.ts';
import type { ChatIdentity, ChatMessage, ChatParticipant } from '../sync/chat.records.ts';
import type { ChatWindowProps } from '../sync/chatWindow.records.ts';
import { ComposerSurface } from './ComposerSurface.tsx';
import { ConversationHeader, OtherParty } from './ConversationHeader.tsx';
import { ConversationOptionsMenu } from './ConversationOptionsMenu.tsx';
import { ConversationSearch } from './ConversationSearch.tsx';
import { MessageList } from './MessageList.tsx';
import { unreadSince } from './messageList.records.ts';
import type { Conversation } from './useConversation.ts';
import { useOtherTyping } from './useLiveSignals.ts';
import { useMessageScroll } from './useMessageScroll.ts';
import { useQuotedMessage } from './useQuotedMessage.ts';
import type { MessageTools } from './useMessageTools.tsx';

interface ViewProps extends Omit<ChatWindowProps, 'runtime'> {
  conversation: Conversation;
  tools: MessageTools;
  party: ChatIdentity | null | undefined;
  /** Feedback and composer. */
  children: ReactNode;
}

/**
 * One shared array, so that the list keeps its identity while nothing is shown; a new `[]` would
 * look like a change to whatever depends on it.
 */
const noMessages: readonly ChatMessage[] = [];

/**
 * Where the line above the new messages belongs. It stays until one leaves: the messages count as read
 * before anybody could scroll to it. What arrives meanwhile moves it only after an absence.
 */
function useLastVisit(me: ChatParticipant | null | undefined): number {
  const [lastVisit, setLastVisit] = useState(0);
  // Remembers the presence of the last render, so that only a change between absent and present
  // counts. A new `me` object while the person stays does not move the line.
  const [wasHere, setHere] = useState(false);
  const isHere = Boolean(me);
  if (isHere !== wasHere) {
    setHere(isHere);
    // On arrival a result of 0 from `unreadSince` keeps the former line: with 0 after 40 it
    // remains 40. On leaving, the line is not touched either.
    if (me) setLastVisit(unreadSince(me) || lastVisit);
  }
  return lastVisit;
}

export function ChatWindowView(props: ViewProps) {
  const { conversation, tools, party, onProfile } = props;
  const { history, commands, live, shown, canAct } = conversation;
  // Null until the conversation is shown, so the banners, preferences and presence below cannot
  // come from a snapshot that is not to be seen yet.
  const snapshot = shown ? conversation.runtime.snapshot : null;
  const { waiting } = conversation.state.send;
  const { chat } = conversation.binding;
  // Memoized because the scroll hook receives this list: a keystroke in the search field renders
  // the view but leaves the list the same object.
  const messages = useMemo(
    () => (shown ? withWaiting(history.messages, waiting, chat) : noMessages),
    [shown, history.messages, waiting, chat],
  );
  const scroll = useMessageScroll(messages);
  const { area, isAway, unseen, onScroll, scrollToEnd, showMessage } = scroll;
  const onQuoted = useQuotedMessage(history, showMessage);
  const isTyping = useOtherTyping(conversation);
  // The participant is missing while the snapshot is null, and `useLastVisit` takes that as an
  // absence. The conversation coming back into view therefore counts as a new arrival.
  const lastVisit = useLastVisit(snapshot?.currentParticipant);
  const searchButton = useRef<HTMLButtonElement>(null);
  // One value for both panels, so opening one closes the other. The options menu may report its
  // closing after search has opened; its handler then ignores the report, as `panel` is no longer
  // `options`.
  const [panel, setPanel] = useState<'search' | 'options' | null>(null);
  const [searchTerm, setSearchTerm] = useState('');
  // Set during render, so the menu never appears open without the right to act. Search is left
  // open, because it does not depend on that right here.
  if (panel === 'options' && !canAct) setPanel(null);

  // The term is cleared too, since the message list receives it as well and would keep using it
  // with the panel gone. Focus returns to the button because the field that had it disappears.
  function closeSearch(): void {
    setPanel(null);
    setSearchTerm('');
    searchButton.current?.focus();
  }

  // The header opens a profile only when there is a path, a handler and the right to act;
  // otherwise it gets no `onOpen` at all.
  const path = profilePath(party);
  // When the summary states `is_disconnected`, that decides for readers and writers alike. Without
  // it, only someone whose role may write, yet who cannot message, sees the banner.
  const { isReadOnly, conversationSummary } = conversation.runtime;
  // A role that only reads can never message, which says nothing about the connection.
  const isDisconnected =
    live && !conversation.canMessage && (conversationSummary?.is_disconnected ?? !isReadOnly);
  return (
    <section
      aria-label="Conversazione"
      hidden={conversation.unavailable}
      className="flex size-full min-h-0 min-w-0 flex-col bg-page"
    >
      <ConversationHeader backLabel={props.backLabel} onBack={props.onBack}>
        <OtherParty
          {...{ party, isDisconnected, isTyping }}
          isPending={!shown && !party}
          isReconnecting={conversation.runtime.isReconnecting}
          presence={live && snapshot?.presence_supported ? (snapshot.presence ?? {}) : null}
          onOpen={canAct && path && onProfile ? () => onProfile(path) : undefined}
        />
        <IconButton
          ref={searchButton}
          icon={SearchIcon}
          label="Cerca nella conversazione"
          aria-expanded={panel === 'search'}
          onClick={() => setPanel(panel === 'search' ? null : 'search')}
        />
        <ConversationOptionsMenu
          meta={snapshot?.preferences}
          open={panel === 'options'}
          disabled={!canAct}
          isReadOnly={isReadOnly}
          actor={conversation.runtime.scope}
          summary={conversationSummary}
          onOpenChange={(open) =>
            (open || panel === 'options') && setPanel(open ? 'options' : null)
          }
          onAction={commands.preference.run}
        >
          {tools.pinnedMessages}
        </ConversationOptionsMenu>
      </ConversationHeader>
      {panel === 'search' && (
        <ConversationSearch
          {...{ history, showMessage }}
          text={searchTerm}
          onChange={setSearchTerm}
          onClose={closeSearch}
        />
      )}
      {isDisconnected && (
        <p className="ql-chat-banner bg-amber-tint text-amber-ink">
          <DisconnectIcon />
          Collegamento rimosso · La cronologia resta disponibile
        </p>
      )}
      {snapshot?.preferences?.source_type === 'application' && (
        <p className="ql-chat-banner bg-sky-tint text-sky-ink">
          <JobsIcon />
          <b className="shrink-0 font-semibold">Opportunità collegata</b>
          <span className="truncate">{snapshot.preferences.title || 'Candidatura accettata'}</span>
        </p>
      )}

      <div className="relative min-h-0 grow">
        <div
          ref={area}
          role="log"
          aria-label="Messaggi"
          className="ql-chat-log"
          onScroll={onScroll}
        >
          <div className="mx-auto flex min-h-full max-w-3xl flex-col justify-end px-2.5 pb-3 sm:px-4">
            {!shown && <Loading className="my-auto" />}
            {shown && messages.length === 0 && (
              <FirstWords party={party} isCompany={conversation.scope.contextType === 'company'} />
            )}
            {messages.length > 0 && (
              <MessageList
                {...{ history, messages, searchTerm, onQuoted, lastVisit }}
                canLoad={canAct}
                marks={tools.marks}
                sentinel={conversation.sentinel}
              />
            )}
          </div>
        </div>
        {isAway && (
          <div className="absolute right-3 bottom-3">
            <IconButton
              icon={ExpandIcon}
              label="Vai agli ultimi messaggi"
              variant="disc"
              badge={<CountBadge count={unseen} className="translate-x-1.5 -translate-y-2" />}
              onClick={() => scrollToEnd()}
            />
          </div>
        )}
      </div>
      <ComposerSurface>{props.children}</ComposerSurface>
    </section>
  );
}

/**
 * Two contexts meet here: the icon follows the other party's type, while `isCompany` comes from
 * the scope of the person's own side and chooses the word in the text. An empty name falls back to
 * `questa persona`.
 */
function FirstWords({ party, isCompany }: Pick<ViewProps, 'party'> & { isCompany: boolean }) {
  const name = party?.name || 'questa persona';
  const context = isCompany ? 'azienda' : 'lavoratore';
  return (
    <Empty
      className="my-auto"
      icon={party?.context_type === 'company' ? CompanyIcon : PersonIcon}
      title="Inizia la conversazione"
      text={`Scrivi a ${name}. La conversazione resterà associata al contesto ${context} attivo.`}
    />
  );
}
