/*
 * Draws one conversation as a list item that can be swiped, pressed or acted on through a menu.
 * The swipe trays and the menu share the same onAction callback. Selection and swipe state belong
 * to the parent and come in as props, while the menu's open state is kept in the row. The exported
 * component is memoised, so a row draws again on a changed prop, a changed record or its own
 * state.
 */
import { memo, Suspense, useId, useState } from 'react';
import { withoutAddress } from '#features/chat/actions/sharedJob.records.ts';
import { type ConversationSummary, isSameRecord } from '#features/chat/sync/chat.records.ts';
import type { PreferenceAction } from '#features/chat/sync/replies.records.ts';
import { IdentityAvatar } from '#storage/images/IdentityAvatar.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { cx } from '#ui/cx.ts';
import {
  ArchiveIcon,
  DeleteIcon,
  DeliveredIcon,
  MailIcon,
  MoreIcon,
  MutedIcon,
  PinIcon,
  TimeIcon,
} from '#ui/icons.ts';
import { lazyOverlay } from '#ui/lazyView.tsx';
import { type SwipeAction, SwipeRow } from '#ui/lists/SwipeRow.tsx';
import { CountBadge } from '#ui/marks/CountBadge.tsx';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import {
  CONVERSATION_SWIPE_WIDTH,
  conversationIdentity,
  conversationTimeLabel,
  isDisconnected,
  isUnread,
} from './inbox.records.ts';
import { MessageStatusIcon } from './MessageStatusIcon.tsx';
import { PartyLine } from './PartyLine.tsx';

/**
 * Goes through a dynamic import, which keeps the menu's code apart from the row's; the Suspense
 * around its use covers the wait.
 */
const ConversationActionsMenu = lazyOverlay(() => import('./ConversationActionsMenu.tsx'));

interface ConversationRowProps {
  chat: ConversationSummary;
  /** The last midnight. */
  today: number;
  /** Whoever acts now wrote last. */
  isOwnLast: boolean;
  isSelected: boolean;
  /**
   * Whether a tray of this row is open. The parent holds it, and onSwipe asks for a change.
   */
  isSwiped: boolean;
  /** Its own command is on its way. */
  isBusy: boolean;
  /** What it has yet to send, in place of the last message. */
  unsent: string | undefined;
  /**
   * Disables the commands in the trays, and reaches the menu as its busy flag.
   */
  actionsDisabled: boolean;
  /**
   * Stops the conversation from being opened. It also disables the menu button, unless the row is
   * busy.
   */
  selectionDisabled: boolean;
  onSelect(conversationId: string): void;
  onAction(chat: ConversationSummary, action: PreferenceAction): void;
  onSwipe(conversationId: string, isOpen: boolean): void;
}

/**
 * Builds the swipe buttons from the chat's present state, so that a command offers the opposite of
 * what holds: an unread chat gets mark_read, an archived one restore. The start tray has one
 * button as wide as CONVERSATION_SWIPE_WIDTH; the end tray has two of 72, 144 together.
 */
function traysOf({ chat, onAction, actionsDisabled }: ConversationRowProps) {
  // The look is spread after the default width, so a look with its own width replaces 72. What
  // follows the spread, disabled and onPress, cannot be replaced by a look.
  const command = (action: PreferenceAction, look: Omit<SwipeAction, 'onPress'>): SwipeAction => ({
    width: 72,
    ...look,
    disabled: actionsDisabled,
    onPress: () => onAction(chat, action),
  });
  const width = CONVERSATION_SWIPE_WIDTH;
  const read = { icon: DeliveredIcon, label: 'Letta', name: 'Segna conversazione come letta' };
  const unread = { icon: MailIcon, label: 'Non letta', name: 'Segna conversazione come non letta' };
  return {
    start: [
      isUnread(chat)
        ? command('mark_read', { ...read, width })
        : command('mark_unread', { ...unread, width }),
    ],
    end: [
      chat.isArchived
        ? command('restore', { icon: ArchiveIcon, label: 'Ripristina' })
        : command('archive', { icon: ArchiveIcon, label: 'Archivia' }),
      command('delete_for_me', { icon: DeleteIcon, label: 'Elimina', tone: 'red' }),
    ],
  };
}

const markLook = 'size-3.5 shrink-0 text-muted';

/**
 * The button that opens the conversation is an empty layer stretched over the row. The visible
 * content lies above it with pointer events off, so a press on the text falls through to the
 * button. The menu button sits in a positioned box after that layer and keeps its own presses.
 * This avoids a button inside a button, which HTML does not allow.
 */
function Row(props: ConversationRowProps) {
  // An unsent text takes the place of the last message and also hides the status icon. That icon
  // appears just when the actor wrote last and unreadCount is zero or missing.
  const { chat, isOwnLast, isSelected, isBusy, actionsDisabled, selectionDisabled } = props;
  const [isMenuOpen, setMenuOpen] = useState(false);
  // Ties the opening button to the content it covers: its label names the other party, and the
  // description adds the time, the message and the marks.
  const summaryId = useId();
  const party = conversationIdentity(chat);
  const unread = isUnread(chat);
  // A disconnected chat gets a pill, leaves the party's kind to screen readers, and does not show
  // the party as online even if is_online is set.
  const isCut = isDisconnected(chat);
  return (
    <li className="[contain-intrinsic-size:auto_74px] [content-visibility:auto]">
      <SwipeRow
        {...traysOf(props)}
        open={props.isSwiped}
        onOpenChange={(isOpen) => props.onSwipe(chat.id, isOpen)}
      >
        <div className={cx('relative flex items-center pr-1', isSelected && 'md:bg-sky-tint')}>
          <button
            type="button"
            aria-label={`Apri conversazione con ${party.name}`}
            aria-describedby={summaryId}
            aria-pressed={isSelected}
            disabled={selectionDisabled}
            className="ql-row absolute inset-0 -outline-offset-2"
            onClick={() => props.onSelect(chat.id)}
          />
          <div
            id={summaryId}
            className="pointer-events-none relative flex min-w-0 grow items-center gap-3 py-2.5 pl-4"
          >
            <IdentityAvatar identity={party} size={54} isOnline={party.is_online && !isCut} />
            <div className="grid min-w-0 grow grid-cols-[minmax(0,1fr)_auto] items-center gap-x-2 gap-y-0.5">
              <PartyLine party={party} isStrong={unread} isCrowded={isCut}>
                {isCut && <StatusPill className="shrink-0">Scollegato</StatusPill>}
                {chat.isArchived && (
                  <ArchiveIcon aria-label="Conversazione archiviata" className={markLook} />
                )}
                {chat.isPinned && <PinIcon aria-label="In evidenza" className={markLook} />}
                {chat.isMuted && <MutedIcon aria-label="Silenziata" className={markLook} />}
              </PartyLine>
              <span
                className={cx(
                  'text-right text-xs',
                  unread ? 'font-semibold text-accent' : 'text-muted',
                )}
              >
                {conversationTimeLabel(chat.last_message_date, props.today)}
              </span>
              {props.unsent ? (
                <p className="flex min-w-0 items-center gap-1 text-amber-ink">
                  <TimeIcon aria-hidden className="size-3.5 shrink-0" />
                  <span className="truncate">{withoutAddress(props.unsent)}</span>
                </p>
              ) : (
                <p className={cx('truncate', unread ? 'font-semibold' : 'text-muted')}>
                  {isOwnLast && 'Tu: '}
                  {withoutAddress(chat.last_message || 'Nessun messaggio')}
                </p>
              )}
              <span className="flex justify-end">
                <CountBadge count={chat.unreadCount ?? 0} label="da leggere" />
                {isOwnLast && !chat.unreadCount && !props.unsent && (
                  <MessageStatusIcon status={chat.last_message_status} />
                )}
              </span>
            </div>
          </div>
          <div className="relative flex text-muted">
            <IconButton
              icon={MoreIcon}
              label="Azioni conversazione"
              aria-haspopup="menu"
              aria-expanded={isMenuOpen}
              busy={isBusy}
              disabled={!isBusy && (actionsDisabled || selectionDisabled)}
              onClick={() => setMenuOpen(!isMenuOpen)}
            />
            {isMenuOpen && (
              <Suspense>
                <ConversationActionsMenu
                  open
                  chat={chat}
                  busy={actionsDisabled}
                  onAction={props.onAction}
                  onClose={() => setMenuOpen(false)}
                />
              </Suspense>
            )}
          </div>
        </div>
      </SwipeRow>
    </li>
  );
}

/**
 * The callbacks are compared by identity, so the parent must pass stable ones or every row draws
 * again. The chat is left to isSameRecord instead. Names come from the next props alone: a key
 * that disappeared would not count as a change, which is why unsent must be passed even when it is
 * undefined.
 */
export const ConversationRow = memo(Row, ({ chat: before, ...last }, { chat, ...now }) => {
  const names = Object.keys(now) as (keyof typeof now)[];
  return names.every((name) => last[name] === now[name]) && isSameRecord(before, chat);
});
