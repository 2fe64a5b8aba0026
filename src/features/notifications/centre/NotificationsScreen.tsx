/*
 * Connects the shell's inbox store to the centre's layout and switches between incoming
 * notifications and history. The store's archiveOpen decides which items, refresh function, errors
 * and card are used, so these change together. Actions on cards go straight to the store, and
 * their result returns through its data. Leaving the screen tells the store, and a timer redraws
 * it so that ages stay right.
 */
import { useEffect, useReducer } from 'react';
import { formatRelative } from '#core/display/relativeTime.ts';
import type { ScreenRuntime } from '#core/identity/screenRuntime.ts';
import { useManualRefreshTarget } from '#core/page/manualRefresh.ts';
import { Segmented } from '#ui/choices/Segmented.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { RetryIcon } from '#ui/icons.ts';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import type { NotificationInboxStore } from '../inbox/useNotificationInbox.ts';
import { HistoryCard, NotificationCard } from './NotificationCard.tsx';
import { NotificationCentreLayout } from './NotificationCentreLayout.tsx';

interface NotificationsScreenProps {
  inbox: NotificationInboxStore;
  runtime: Pick<ScreenRuntime, 'manualRefreshRef' | 'manualRefreshKey'>;
}

const views = [
  { value: 'inbox', label: 'In arrivo' },
  { value: 'history', label: 'Cronologia' },
] as const;

/** Ages and days are counted from now, also on a page that stays open for hours. */
function useEveryMinute(): void {
  // The count is never read; changing it is what makes the screen render again and format the ages
  // anew.
  const [, renew] = useReducer((minutes: number) => minutes + 1, 0);
  useEffect(() => {
    const timer = setInterval(renew, 60_000);
    return () => clearInterval(timer);
  }, []);
}

/** Holds no data of its own: the shell's inbox also lights the bell. */
export default function NotificationsScreen({ inbox, runtime }: NotificationsScreenProps) {
  const { data, busy, archiveOpen, archiveLoading, archiveError, setArchiveOpen, leaveCentre } =
    inbox;
  // Follows the view, so the button and the manual refresh both renew the list on show.
  const refresh = archiveOpen ? inbox.refreshArchive : inbox.refresh;
  useManualRefreshTarget({
    targetRef: runtime.manualRefreshRef,
    key: runtime.manualRefreshKey,
    isCurrent: () => true,
    refresh,
  });
  // Nothing runs on entry: the effect returns leaveCentre as its cleanup, called when the screen
  // unmounts. It would also be called if the store passed a new function, so its identity has to
  // be stable.
  useEffect(() => leaveCentre, [leaveCentre]);
  useEveryMinute();

  // Data is null until there is something to show, and an empty list stands in for it.
  const items = archiveOpen ? inbox.archiveItems : (data?.items ?? []);
  // Decides on the skeletons. The history shows them only with no items and no error, so a refresh
  // keeps the old rows in view.
  const isWaiting = archiveOpen
    ? archiveLoading && !archiveError && items.length === 0
    : inbox.loading;
  // Inbox errors and the connection note are hidden in the history, but an archive error is shown
  // in either view.
  const controls = (
    <>
      <div className="flex items-center gap-1">
        <Segmented
          label="Elenco notifiche"
          className="grow"
          items={views}
          value={archiveOpen ? 'history' : 'inbox'}
          onValueChange={(view) => setArchiveOpen(view === 'history')}
        />
        <IconButton
          icon={RetryIcon}
          label={archiveOpen ? 'Aggiorna cronologia' : 'Aggiorna notifiche'}
          busy={!archiveOpen && inbox.retrying}
          disabled={busy || archiveLoading}
          onClick={refresh}
        />
      </div>
      {archiveOpen && (
        <output className="text-xs text-pretty text-muted">
          Ultime 100 notifiche, incluse le archiviate e quelle ancora in arrivo. Il ripristino non è
          disponibile.
        </output>
      )}
      {archiveError && <ErrorBox unasked>Cronologia non disponibile. Riprova.</ErrorBox>}
      {!archiveOpen && inbox.error && (
        <ErrorBox unasked={!inbox.hasActionFailed}>
          Notifiche non disponibili. Verifica il profilo attivo e riprova.
        </ErrorBox>
      )}
      {!archiveOpen && inbox.connectionError && (
        <Note role="status">
          Aggiornamenti in tempo reale non disponibili. Puoi aggiornare la lista.
        </Note>
      )}
      {isWaiting && (
        <Loading
          aria-label="Caricamento segnali"
          label="Caricamento notifiche…"
          className="flex flex-col gap-2"
        >
          {[0, 1, 2].map((row) => (
            <Skeleton key={row} className="h-36" />
          ))}
        </Loading>
      )}
    </>
  );

  // In the history the unread count is null, which also removes the button that marks all as read
  // and disables the source chips. A failed archive read counts as loading, so the layout does not
  // call the history empty when it is merely unknown. The inbox does the same for as long as its
  // data is null.
  return (
    <NotificationCentreLayout
      unreadCount={archiveOpen ? null : (data?.unreadCount ?? null)}
      items={items}
      paused={inbox.paused}
      loading={archiveOpen ? archiveLoading || archiveError : data === null}
      isReady={!inbox.loading || undefined}
      controls={controls}
      onMarkAll={inbox.markAllRead}
      renderItem={(item) =>
        archiveOpen ? (
          <HistoryCard item={item} />
        ) : (
          <NotificationCard
            item={item}
            age={formatRelative(item.created_date)}
            disabled={inbox.paused}
            pressed={inbox.pressed.has(item.id)}
            onAction={inbox.mutate}
          />
        )
      }
    />
  );
}
