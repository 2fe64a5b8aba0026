/*
 * Draws one notification of the inbox, and a plainer read-only card for the history. The inbox
 * card offers the same read and archive actions twice, by swiping and in a panel that opens below,
 * and both ways go through one function that reports to the parent. It changes no item itself: the
 * read state shown is the one in the item it is given. The card opens something only when the item
 * has a target; otherwise the same content stands in a plain block with a note.
 */
import { memo, useEffect, useRef, useState } from 'react';
import { formatDate } from '#core/display/format.ts';
import {
  type InboxItem,
  type NotificationTarget,
  notificationTarget,
} from '#core/routing/notificationLinks.ts';
import { thingNamed } from '#core/routing/noticeThings.ts';
import { Button } from '#ui/commands/Button.tsx';
import { cx } from '#ui/cx.ts';
import { ArchiveIcon, CheckIcon, MailIcon, MoreIcon, NextIcon } from '#ui/icons.ts';
import { SwipeRow } from '#ui/lists/SwipeRow.tsx';
import { Dot } from '#ui/marks/Dot.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { tinted } from '#ui/tones.ts';
import type { InboxAction } from '../inbox/inbox.records.ts';
import { categoryIcons, notificationCategoryTint } from './CategoryLook.tsx';
import {
  categoryOf,
  notificationNeedsAction,
  notificationSummaryLine,
  shortLabel,
} from './model.records.ts';

interface NotificationCardProps {
  item: InboxItem;
  /** Such as "circa 2 ore fa". It changes while the item does not. */
  age: string;
  /**
   * Blocks swiping and opening. Unlike pressed, it does not say that this card has something under
   * way.
   */
  disabled: boolean;
  /** Waits for its confirmation, with others that were pressed. */
  pressed: boolean;
  /**
   * Gets the action with the id, so the parent can hand the same function to all cards and leave
   * their memo intact.
   */
  onAction(action: InboxAction, id: string): unknown;
}

const actionWidth = 80;
/** Of a hundred cards, only those near the viewport are laid out. */
const lazily = '[contain-intrinsic-size:auto_160px] [content-visibility:auto]';

/**
 * Words for the link, chosen by which key the target has. The checks narrow a union, so the last
 * line is left with the practical test and the signal.
 */
function actionLabel(target: NotificationTarget): string {
  if ('thing' in target) return thingNamed(target.thing).label;
  if ('view' in target) {
    // Received requests and the radar ask for an answer; other views are named as connections.
    const isRequest = target.view === 'received' || target.view === 'radar';
    return isRequest ? 'Apri richiesta' : 'Apri collegamenti';
  }
  return 'practicalTestId' in target ? 'Apri prova pratica' : 'Apri segnale';
}

/**
 * Memoised because the list is drawn again every minute: a card whose item, age text, flags and
 * handler are unchanged is skipped. This works as long as the parent passes the same onAction and
 * does not rebuild items that did not change.
 */
export const NotificationCard = memo(function NotificationCard({
  item,
  age,
  disabled,
  pressed,
  onAction,
}: NotificationCardProps) {
  const { id, is_read } = item;
  const target = notificationTarget(item);
  const card = useRef<HTMLDivElement>(null);
  const [isManaged, setManaged] = useState(false);
  const [isSwiped, setSwiped] = useState(false);
  // Set while rendering, not in an effect, so React starts over before a disabled row is shown
  // open. The test on isSwiped ends it, as the next pass finds it false.
  if (isSwiped && disabled) setSwiped(false);
  // Listens on the document only while this row is open, so a long list does not hold a listener
  // per card. Closing or unmounting removes it.
  useEffect(() => {
    if (!isSwiped) return;
    const close = (event: Event) => {
      // A press inside the card is left alone; closing on it could take away the action button
      // before its click arrives.
      if (!card.current?.contains(event.target as Node)) setSwiped(false);
    };
    document.addEventListener('pointerdown', close);
    return () => document.removeEventListener('pointerdown', close);
  }, [isSwiped]);

  // Closes the row first, so it does not stay open over an item that is about to change or leave
  // the list.
  function act(action: InboxAction): void {
    setSwiped(false);
    onAction(action, id);
  }
  const toggleRead = () => act(is_read ? 'mark_unread' : 'mark_read');
  const archive = () => act('archive');
  // Shows what a press will do, not the present state: a read item gets the envelope to mark it
  // unread.
  const ReadIcon = is_read ? MailIcon : CheckIcon;
  // Shared by the button and the plain block, so a card keeps its layout whether or not it can be
  // opened.
  const main = 'flex w-full gap-3 px-4 pt-4 pb-2 text-left select-none';

  return (
    <Card
      as="article"
      flush
      ref={card}
      aria-busy={pressed}
      className={cx(lazily, pressed && 'opacity-60')}
    >
      <SwipeRow
        firm
        open={isSwiped}
        onOpenChange={setSwiped}
        disabled={disabled}
        start={[
          {
            icon: ReadIcon,
            label: is_read ? 'Non letto' : 'Letto',
            width: actionWidth,
            onPress: toggleRead,
          },
        ]}
        end={[{ icon: ArchiveIcon, label: 'Archivia', width: actionWidth, onPress: archive }]}
      >
        {target ? (
          <button
            type="button"
            aria-disabled={disabled}
            className={cx(main, 'ql-row')}
            onClick={() => !disabled && onAction('clicked', id)}
          >
            <Content item={item} age={age} action={actionLabel(target)} />
          </button>
        ) : (
          <div className={main}>
            <Content item={item} age={age} />
          </div>
        )}
      </SwipeRow>
      {!target && (
        <p className="pr-4 pl-17 text-2xs text-muted">
          Notifica informativa · nessun contenuto da aprire.
        </p>
      )}
      <div className="flex flex-wrap items-center gap-x-2 pr-4 pl-17">
        <button
          type="button"
          aria-expanded={isManaged}
          className="flex min-h-11 items-center gap-1.5 pr-2 text-xs font-semibold text-muted"
          onClick={() => setManaged(!isManaged)}
        >
          <MoreIcon className="size-4" />
          Gestisci notifica
        </button>
        {isManaged && (
          <div className="flex flex-wrap gap-2 pt-1 pb-3 sm:pb-1">
            <Button size="sm" aria-disabled={disabled} onClick={toggleRead}>
              {is_read ? 'Segna da leggere' : 'Segna letta'}
            </Button>
            <Button size="sm" aria-disabled={disabled} onClick={archive}>
              Archivia notifica
            </Button>
          </div>
        )}
      </div>
    </Card>
  );
});

const pill = 'rounded-full px-2 py-0.5 text-2xs font-semibold whitespace-nowrap';

/**
 * A missing action means that nothing can be opened, and the line that invites to open is then
 * left out.
 */
interface ContentProps extends Pick<NotificationCardProps, 'item' | 'age'> {
  action?: string;
}

/**
 * Memoised apart from the card, since its props are the item and two strings. Swiping, opening the
 * panel or a change of disabled redraws the card but not this part. It uses spans throughout
 * because it may stand inside a button, where block elements such as p are not valid.
 */
const Content = memo(function Content({ item, age, action }: ContentProps) {
  const { title, message, is_read, created_date } = item;
  const category = categoryOf(item);
  const Sign = categoryIcons[category.id];
  const tint = notificationCategoryTint(category);
  return (
    <>
      <span className={cx('flex size-10 shrink-0 items-center justify-center rounded-full', tint)}>
        <Sign />
      </span>
      <span className="min-w-0 grow">
        <span className="mb-1 flex items-center gap-1.5">
          <span className={cx(pill, tint)}>{shortLabel(category)}</span>
          {notificationNeedsAction(item) && (
            <span className={cx(pill, tinted.amber)}>Da gestire</span>
          )}
          <time
            dateTime={created_date}
            title={formatDate(created_date, 'dateTime')}
            className="ml-auto truncate text-2xs text-muted"
          >
            {age}
          </time>
          {!is_read && <Dot label="Da leggere" />}
        </span>
        <span
          className={cx('block wrap-anywhere', is_read ? 'font-semibold text-muted' : 'font-bold')}
        >
          {title || 'Nuovo segnale'}
        </span>
        <span className={cx('block text-pretty wrap-anywhere', is_read && 'text-muted')}>
          {message || 'Apri per vedere i dettagli.'}
        </span>
        <span className="mt-1 flex flex-wrap items-center justify-between gap-x-3 text-xs">
          <span className="text-muted">{notificationSummaryLine(item)}</span>
          {action && (
            <span className="flex items-center font-semibold text-accent">
              {action}
              <NextIcon className="size-4" />
            </span>
          )}
        </span>
      </span>
    </>
  );
});

/**
 * Takes no handler and shows no read state, so nothing can be done to an item from the history.
 */
export function HistoryCard({ item }: { item: InboxItem }) {
  return (
    <Card as="article" className="wrap-anywhere">
      <p className="font-semibold">{item.title}</p>
      <p className="text-pretty">{item.message}</p>
      <p className="mt-1 text-xs text-muted">Cronologia · sola lettura</p>
    </Card>
  );
}
