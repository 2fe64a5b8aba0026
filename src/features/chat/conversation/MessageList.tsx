/*
 * Lays out the messages by day, with a separator before the first unread one and a sentinel after
 * the last incoming one. Grouping and both positions are computed by helpers from the same
 * messages array, so they agree with each other. Pins and important marks are looked up by message
 * id and passed to the bubbles. ListTop stands above it all and loads older messages through the
 * history.
 */
import { Fragment, type Ref, useMemo } from 'react';
import { useToday } from '#core/hooks/useToday.ts';
import { Button } from '#ui/commands/Button.tsx';
import type { MessageMarks } from '../actions/messageActions.records.ts';
import { cx } from '#ui/cx.ts';
import { type ChatMessage, messageClientKey } from '../sync/chat.records.ts';
import { MessageBubble } from './MessageBubble.tsx';
import { firstUnreadId, groupByDay, lastIncomingId } from './messageList.records.ts';
import type { MessageHistory } from './useMessageHistory.ts';

interface MessageListProps {
  /**
   * Used for loading older messages only; what is drawn comes from messages.
   */
  history: MessageHistory;
  /** Also those that have yet to go out. */
  messages: readonly ChatMessage[];
  /**
   * While false the button for older messages stays in place, but a press does nothing.
   */
  canLoad: boolean;
  /** When this side had last read before it came; 0 where there was nothing new. */
  lastVisit: number;
  /**
   * Null while there are none to show. A mark that is false is passed on as undefined, the same as
   * a missing one, so the bubble sees no difference between the two.
   */
  marks: ReadonlyMap<string, MessageMarks> | null;
  searchTerm: string;
  onQuoted(message: ChatMessage): Promise<void>;
  /** Gets what stands after the last incoming message: on screen, that message is being read. */
  sentinel: Ref<HTMLDivElement>;
}

export function MessageList(props: MessageListProps) {
  const { history, messages, marks, searchTerm } = props;
  const today = useToday();
  // Depends on today as well as on the messages, so the days are grouped anew when the date
  // changes even if no message arrives. Typing in the search field does not repeat the work.
  const days = useMemo(() => groupByDay(messages, today), [messages, today]);
  // The sentinel follows this message directly, so own messages sent later stand below it. Where
  // no message has this id, no sentinel is drawn.
  const lastIncoming = lastIncomingId(messages);
  // The separator is drawn inside the day group, just before the message with this id. Where none
  // matches, it is left out.
  const firstUnread = firstUnreadId(messages, props.lastVisit);

  return (
    <>
      <ListTop history={history} canLoad={props.canLoad} />
      {days.map(({ key, label, entries }) => (
        <div key={key}>
          {label && (
            <h3 className="ql-chat-day">
              <span className="ql-chat-pill">{label}</span>
            </h3>
          )}
          {entries.map(({ message, ...position }) => (
            <Fragment key={messageClientKey(message) ?? message.id}>
              {message.id === firstUnread && (
                // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role
                <div role="separator" aria-label="Messaggi non letti" className="ql-chat-unread">
                  Nuovi messaggi
                </div>
              )}
              <MessageBubble
                message={message}
                {...position}
                isPinned={marks?.get(message.id)?.pin?.value || undefined}
                isImportant={marks?.get(message.id)?.important?.value || undefined}
                searchTerm={searchTerm}
                onQuoted={props.onQuoted}
              />
              {message.id === lastIncoming && (
                <div ref={props.sentinel} aria-hidden className="chat-read-sentinel" />
              )}
            </Fragment>
          ))}
        </div>
      ))}
    </>
  );
}

/**
 * Shows the button while there is more to read and a note on the start of the conversation once
 * there is not. After a failure the alert appears below, and the same button serves to try again.
 */
function ListTop({ history, canLoad }: Pick<MessageListProps, 'history' | 'canLoad'>) {
  const { hasMore, status } = history;
  // Changes the button's text and its busy look together, so both end when the history leaves this
  // status.
  const isBusy = status === 'busy';
  return (
    <div
      className={cx(
        'flex min-h-14 flex-col items-center justify-center gap-2 text-center',
        // Room for a failure, which would else push the button out of sight.
        hasMore && 'min-h-22',
      )}
    >
      {hasMore ? (
        <Button size="sm" busy={isBusy} onClick={() => canLoad && void history.loadOlder()}>
          {isBusy ? 'Caricamento messaggi' : 'Carica messaggi precedenti'}
        </Button>
      ) : (
        <p className="ql-chat-pill">Inizio della conversazione</p>
      )}
      {status === 'error' && (
        <p role="alert" className="text-xs text-danger">
          Caricamento non riuscito. Premi Carica messaggi precedenti per riprovare.
        </p>
      )}
    </div>
  );
}
