/*
 * Lays out the notification centre: header, focus box, source chips, filters, the caller's
 * controls and the timeline grouped by day. It owns the filters and nothing else of the data;
 * items, counts and the card to draw come from the caller, which lets inbox and history share it.
 * Chips and filter bar get the full list, while the timeline gets the filtered groups. A null
 * unread count takes away whatever depends on counting.
 */
import { type ReactNode, useDeferredValue, useState } from 'react';
import { counted } from '#core/display/format.ts';
import type { InboxItem } from '#core/routing/notificationLinks.ts';
import { Button } from '#ui/commands/Button.tsx';
import { CheckIcon, FilterIcon, NotificationsIcon } from '#ui/icons.ts';
import { CountBadge } from '#ui/marks/CountBadge.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { Page } from '#ui/surfaces/Page.tsx';
import { PageHeader } from '#ui/surfaces/PageHeader.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { groupNotificationsByDay, noFilters, type NotificationFilters } from './filters.records.ts';
import { notificationNeedsAction } from './model.records.ts';
import { NotificationFilterBar, SourceChips } from './NotificationFilterBar.tsx';

interface LayoutProps {
  /** Null where nothing can be counted. */
  unreadCount: number | null;
  items: readonly InboxItem[];
  /**
   * Disables the button that marks everything as read.
   */
  paused: boolean;
  /** Nothing is known of the list, so it cannot be called empty. */
  loading: boolean;
  /** The first read has ended, also with an error. */
  isReady: true | undefined;
  /**
   * Placed between the filters and the timeline, so errors and loading marks from the caller stand
   * right above the list they concern.
   */
  controls: ReactNode;
  renderItem(item: InboxItem): ReactNode;
  onMarkAll(): unknown;
}

/**
 * Items in the first render. Of 100, 8 are grouped at first and all 100 in the deferred render
 * that follows.
 */
const firstScreen = 8;

/**
 * Picks one sentence by urgency. With 5 unread and 2 that need action it speaks of the 2; with
 * none to act on, of the 5; with neither, it says that all is up to date. Null comes first, since
 * without a count none of this can be claimed.
 */
function focusHeading(unreadCount: number | null, items: readonly InboxItem[]): string {
  if (unreadCount === null) return 'I tuoi aggiornamenti';
  const waiting = items.filter(notificationNeedsAction).length;
  if (waiting > 0) return counted(waiting, 'segnale da gestire', 'segnali da gestire');
  return unreadCount === 0 ? 'Sei al passo con la tua rete' : `${unreadCount} novità da leggere`;
}

export function NotificationCentreLayout(props: LayoutProps) {
  const { unreadCount, items, paused, loading, isReady, controls, renderItem, onMarkAll } = props;
  const [filters, setFilters] = useState(noFilters);
  // Merges into the filters of the current render, so fields that change together must come in one
  // call, as the chips do with sourceId and type. Two calls in the same event would keep only the
  // second.
  const onChange = (change: Partial<NotificationFilters>) => setFilters({ ...filters, ...change });
  // The page stands with what fits on a screen; the rest follows without holding it up.
  const isWhole = useDeferredValue(true, false);
  // The cut is made before filtering and grouping, which spares that work for the rest of the list
  // in the first render. Day headings may therefore gain items, or appear, once the whole list is
  // in.
  const groups = groupNotificationsByDay(isWhole ? items : items.slice(0, firstScreen), filters);

  // The navigation mark waits for both the full list and the first read; until then the attribute
  // is absent. When no group is left, the two empty states differ by whether there were items at
  // all: filters hid them, or there are none. Neither is shown while loading.
  return (
    <Page
      aria-label="Notifiche"
      isReady={isReady ?? false}
      data-ui-navigation-ready={isWhole ? isReady : undefined}
    >
      <PageHeader
        title="Segnali"
        mark={<CountBadge count={unreadCount ?? 0} label="da leggere" />}
        text="Cosa sta cambiando intorno a te."
        actions={
          Boolean(unreadCount) && (
            <Button size="sm" icon={CheckIcon} disabled={paused} onClick={onMarkAll}>
              Letti
            </Button>
          )
        }
      />

      <section
        aria-label="Riepilogo notifiche"
        className="rounded-lg bg-sky-tint px-4 py-3 text-sky-ink"
      >
        <p className="text-xs font-semibold">Il tuo focus</p>
        <h2 className="text-lg font-bold">{focusHeading(unreadCount, items)}</h2>
        <p className="text-xs text-pretty">
          Richieste, opportunità e aggiornamenti della tua rete professionale.
        </p>
      </section>

      <SourceChips {...{ items, filters, onChange }} isCounted={unreadCount !== null} />
      <NotificationFilterBar {...{ items, filters, onChange }} />

      <SectionHeading eyebrow="Timeline">Tutto ciò che conta, nel momento giusto</SectionHeading>
      {controls}

      {!loading &&
        groups.length === 0 &&
        (items.length > 0 ? (
          <Empty
            icon={FilterIcon}
            title="Nessun segnale con questi filtri"
            text="Modifica la metrica o azzera i filtri per tornare alla Timeline completa."
          />
        ) : (
          <Empty
            icon={NotificationsIcon}
            title="Nessun segnale disponibile"
            text="Le novità della tua rete compariranno qui."
          />
        ))}
      {groups.map((group) => (
        <section key={group.label} aria-label={group.label} className="flex flex-col gap-2">
          <h3 className="text-xs font-semibold text-muted">{group.label}</h3>
          <ul className="flex flex-col gap-2">
            {group.items.map((item) => (
              <li key={item.id}>{renderItem(item)}</li>
            ))}
          </ul>
        </section>
      ))}
    </Page>
  );
}
