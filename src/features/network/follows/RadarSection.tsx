/*
 * Shows the Radar views and carries out the changes made in them. RadarSection picks the view and
 * waits for the page's list; RadarTab then reads that view and owns the one command that may be
 * under way. The tab reports its lock upwards, which disables the view chips until the command is
 * settled. After a change the lists are read again, and a refusal hides them until the user
 * reloads.
 */
import { useEffect, useState } from 'react';
import { useHeldCommand } from '#core/hooks/useHeldCommand.ts';
import { useParkable } from '#core/hooks/useParkable.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type { ParkRef } from '#core/identity/screenRuntime.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { LoadMore } from '#ui/lists/LoadMore.tsx';
import { Chip } from '#ui/marks/Chip.tsx';
import { confirm } from '#ui/overlays/Confirm.tsx';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { CommandNotice } from '#ui/states/CommandNotice.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import type { RetryProps } from '#ui/states/RetryNote.tsx';
import { asTarget, isRefusedOnNetwork } from '../connections/connection.records.ts';
import type { NetworkRuntime } from '../connections/networkPage.records.ts';
import { NetworkListSkeleton } from '../connections/NetworkPieces.tsx';
import { mayReadAgain } from '../connections/networkStore.records.ts';
import type { NetworkPageState } from '../connections/useNetworkPage.ts';
import type { FollowCommand, RadarView, VisibilityCommand } from './follows.records.ts';
import { RadarEntries } from './RadarEntries.tsx';
import { useRadarLists } from './useRadarLists.ts';

const viewLabels = {
  inbound: 'Chi ti osserva',
  talents: 'Talenti',
  companies: 'Aziende',
  peers: 'Professionisti',
};
/**
 * Indexed by the acting context's type, in the order the chips appear. Both begin with 'inbound',
 * the view RadarSection starts from, so the selected chip exists for either type.
 */
const views = {
  company: ['inbound', 'talents', 'companies'],
  worker: ['inbound', 'companies', 'peers'],
} as const;

/**
 * Both kinds go through one held command, so a removal and a visibility change share a single
 * lock. No VisibilityAction is called 'remove', which lets that word alone tell them apart when
 * sending.
 */
type RadarCommand = VisibilityCommand | (FollowCommand & { action: 'remove' });

interface RadarSectionProps {
  runtime: NetworkRuntime;
  acting: Acting;
  page: NetworkPageState;
  compact: boolean;
  canParkRef: ParkRef;
}

/** The Radar waits for the page's own list, which says whether this context may change anything. */
export function RadarSection(props: RadarSectionProps) {
  const { acting, page, compact } = props;
  const { status, search } = page.list;
  const [view, setView] = useState<RadarView>('inbound');
  // Set by the tab, read by the chips. Choosing another view changes the tab's key and unmounts
  // it, and an unsettled command would lose its state along with it.
  const [isLocked, setLocked] = useState(false);
  const retry = mayReadAgain(page.list) ? () => void page.store.refresh() : undefined;
  return (
    <div className="flex flex-col gap-3">
      {!compact && (
        <nav aria-label="Viste Radar" className="flex flex-wrap gap-2">
          {views[acting.context_type].map((one) => (
            <Chip
              key={one}
              selected={one === view}
              disabled={isLocked}
              onClick={() => setView(one)}
            >
              {viewLabels[one]}
            </Chip>
          ))}
        </nav>
      )}
      {(status === 'idle' || status === 'loading') && (
        <NetworkListSkeleton label="Caricamento Radar" />
      )}
      {status === 'error' && <RadarError onRetry={retry} />}
      {(status === 'ready' || status === 'refreshing') && (
        <RadarTab key={`${view} ${search}`} {...props} view={view} onLocked={setLocked} />
      )}
    </div>
  );
}

/**
 * Keyed by view and search, so a change of either starts with a fresh query and a fresh command
 * instead of carrying over a refusal from another list.
 */
function RadarTab(
  props: RadarSectionProps & { view: RadarView; onLocked(isLocked: boolean): void },
) {
  const { runtime, acting, page, view, onLocked } = props;
  const service = runtime.networkService;
  const { search } = page.list;
  const reading = useRadarLists({ service, acting, view, search });
  const { query, lists, hasFailed, busy, isAwaited, more } = reading;
  const { refetch } = query;
  // The status decides what is drawn: 'refused' replaces the lists with the error box, while
  // 'unknown' leaves them in place and offers the very same command again through write.repeat.
  const write = useHeldCommand<RadarCommand, void>({
    async send(command) {
      await (command.action === 'remove'
        ? service.manageFollowRadar(command)
        : service.manageRadarVisibility(command));
      // Read back before the buttons work again, or the same one could be pressed twice.
      await refetch();
    },
    isRefusal: isRefusedOnNetwork,
  });
  const { isLocked } = write;
  const isRefused = write.status === 'refused';

  const { onStale } = page;
  // The arrow returns whatever onStale returns, so React uses that as the effect's cleanup. Adding
  // braces without a return would drop it.
  useEffect(() => onStale(() => void refetch()), [onStale, refetch]);
  useEffect(() => {
    onLocked(isLocked);
    // The flag lives in RadarSection and outlives this tab. Without the reset, a tab unmounted
    // while locked, say because the page's list turned to 'error', would leave the chips disabled.
    return () => onLocked(false);
  }, [onLocked, isLocked]);
  // Holds only once the list has been read and no command is locked or refused.
  useParkable(props.canParkRef, query.isSuccess && !isLocked && !isRefused);

  async function remove(target: ProfileTarget): Promise<void> {
    const title = 'Rimuovere questo profilo dal Radar?';
    // The order matters: a cancelled dialog short-circuits the test, so the offline notice is
    // raised only for someone who confirmed.
    if (!(await confirm({ title, confirm: 'Rimuovi', tone: 'red' })) || tellOffline()) return;
    const { context_type, context_id, ...account } = acting;
    // The acting context is the follower here. Its type and id are taken out of the rest of acting
    // and passed under the follower names, leaving the target to come from the chosen profile.
    const follower = { follower_context_type: context_type, follower_context_id: context_id };
    const command = { ...account, ...follower, ...asTarget(target) };
    await write.give({ action: 'remove', ...command });
  }

  function reload(): void {
    // Clears the refusal first, since the lists stay hidden for as long as the status is
    // 'refused'.
    write.dismiss();
    void refetch();
  }

  // These blocks are independent of each other: rows already loaded stay visible beside a failed
  // read or a running command. Visibility changes go out without a dialog, unlike removal, and are
  // dropped when tellOffline returns true. The inbound view passes no onRemove, which leaves its
  // rows without that button.
  return (
    <>
      {isAwaited && <NetworkListSkeleton label="Caricamento Radar" />}
      {lists && !isRefused && (
        <>
          <RadarEntries
            lists={lists}
            disabled={isLocked || !page.canManage}
            onProfile={runtime.onProfile}
            onVisibility={(action, radar_id) =>
              tellOffline() || void write.give({ ...acting, action, radar_id })
            }
            onRemove={view === 'inbound' ? undefined : (target) => void remove(target)}
          />
          {more && (
            <LoadMore {...more} disabled={isLocked}>
              Altre voci Radar
            </LoadMore>
          )}
        </>
      )}
      {(hasFailed || isRefused) && <RadarError busy={busy} onRetry={reload} />}
      {write.status === 'sending' && (
        <output className="text-center text-muted">Aggiornamento Radar…</output>
      )}
      {write.status === 'unknown' && (
        <CommandNotice retryLabel="Riprova la stessa operazione Radar" onRetry={write.repeat}>
          Operazione Radar non confermata.
        </CommandNotice>
      )}
    </>
  );
}

/**
 * Serves both the page's own list and the tab's reads. The section passes no onRetry when
 * mayReadAgain says no.
 */
function RadarError(props: Pick<RetryProps, 'busy' | 'onRetry'>) {
  return (
    <ErrorBox unasked retryLabel="Riprova Radar" {...props}>
      Radar temporaneamente non disponibile.
    </ErrorBox>
  );
}
