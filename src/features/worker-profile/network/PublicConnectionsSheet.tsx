/*
 * Shows a sheet with the public connections of one profile, read page by page. The sheet gives its
 * list a key made of everything that decides whose data is shown, so a change of viewer or target
 * starts a new list. The hook reads the first page as a resource and merges later pages into it,
 * while a separate state tracks the loading of more. Choosing a row closes the sheet and hands the
 * row's path to the runtime.
 */
import { useState } from 'react';
import { isDefinitiveError } from '#core/data/refusals.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import { counted } from '#core/display/format.ts';
import { useResource } from '#core/hooks/useResource.ts';
import type { NetworkService } from '#features/network/connections/networkStore.records.ts';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { NextIcon, PeopleIcon } from '#ui/icons.ts';
import { ListRow } from '#ui/lists/ListRow.tsx';
import { LoadMore } from '#ui/lists/LoadMore.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { ProfileNetworkSheet } from './ProfileNetworkSheet.tsx';
import { pageSize, publicConnectionsOf, withNextPage } from './publicConnections.records.ts';
import type { VisitorRuntime } from './visitorActions.records.ts';

interface ConnectionsRuntime extends Pick<VisitorRuntime, 'authGeneration' | 'scope' | 'target'> {
  accountId: string;
  service: Pick<NetworkService, 'getPublicConnections'>;
  isInteractive(): boolean;
  onProfile(path: string): void;
}

interface ListProps {
  runtime: ConnectionsRuntime;
  onOpenChange: (open: boolean) => void;
}

/** The connections that a profile makes public. */
export function PublicConnectionsSheet(props: ListProps & { open: boolean }) {
  const { runtime, open, onOpenChange } = props;
  const { accountId, authGeneration, scope, target } = runtime;
  // A change in any of these values remounts the list, which drops its rows and its load-more
  // state. Without it, rows read for one account or role could stay on screen for another.
  const key = JSON.stringify([accountId, authGeneration, scope.context_id, scope.role, target]);
  return (
    <ProfileNetworkSheet
      open={open}
      onOpenChange={onOpenChange}
      description="I collegamenti che questo profilo rende pubblici."
    >
      <section aria-label="Collegamenti pubblici">
        <PublicConnectionsList key={key} runtime={runtime} onOpenChange={onOpenChange} />
      </section>
    </ProfileNetworkSheet>
  );
}

export function PublicConnectionsList({ runtime, onOpenChange }: ListProps) {
  const { status, value, refresh, more, readMore } = usePublicConnections(runtime);
  if (status === 'error') {
    return (
      <ErrorBox className="m-4" onRetry={() => void refresh()}>
        Collegamenti non disponibili al momento.
      </ErrorBox>
    );
  }
  if (!value) {
    return (
      <Loading label="Caricamento collegamenti" className="flex flex-col gap-3 p-4">
        {[1, 2, 3].map((row) => (
          <Skeleton key={row} className="h-12" />
        ))}
      </Loading>
    );
  }

  const { rows, total, nextOffset } = value;
  function openProfile(path: string): void {
    // Asked at the moment of the click, because the page may have stopped being interactive since
    // the rows were drawn.
    if (!runtime.isInteractive()) return;
    // The sheet is told to close before the profile opens, so it does not stay open over the next
    // page.
    onOpenChange(false);
    runtime.onProfile(path);
  }
  return (
    <>
      <p className="px-4 pt-3 pb-1 text-xs font-semibold text-muted">
        {counted(total, 'collegamento pubblico', 'collegamenti pubblici')}
      </p>
      {rows.length === 0 && (
        <Empty icon={PeopleIcon} title="Nessun collegamento pubblico da mostrare" />
      )}
      {rows.map((row) => (
        <ListRow
          key={row.path}
          start={
            <AvatarImage
              identity={row}
              name={row.name}
              label=""
              type={row.context_type ?? row.type}
              src={row.avatar}
              size={44}
            />
          }
          title={row.name}
          text={row.alias && `@${row.alias}`}
          end={<NextIcon />}
          onClick={() => openProfile(row.path)}
        />
      ))}
      {nextOffset !== null && (
        <div className="p-4">
          <LoadMore
            busy={more === 'reading'}
            failed={more === 'failed'}
            onLoad={() => void readMore(nextOffset)}
          />
        </div>
      )}
    </>
  );
}

function usePublicConnections({ service, accountId, target }: ConnectionsRuntime) {
  async function readPage(offset: number) {
    // The limit must be pageSize, since the reply check accepts no other limit in the pagination.
    const page = { include_list: true, limit: pageSize, offset } as const;
    // The account goes along with the request as the one it is expected to be made for.
    const request = { ...target, ...page, expected_account_id: accountId };
    return publicConnectionsOf(await service.getPublicConnections(request));
  }
  // The target's id is enough as a key here, because the account, role and context of the viewer
  // are part of the component key in PublicConnectionsSheet.
  const list = useResource({
    key: target.context_id,
    read: () => readPage(0),
    isPassing: () => false,
  });
  // Kept apart from the status of the list, so that a failed further page changes the button at
  // the end and not the rows above it.
  const [more, setMore] = useState<'idle' | 'reading' | 'failed'>('idle');

  async function readMore(offset: number): Promise<void> {
    // This also clears an earlier 'failed' when the visitor tries again.
    setMore('reading');
    try {
      const next = await withWriteTimeout(() => readPage(offset));
      // The page is merged into the value passed in at this moment rather than one captured when
      // loading began. The merged value also carries the new nextOffset for the next call.
      list.update((shown) => withNextPage(shown, next));
      setMore('idle');
    } catch (error) {
      // The rows stay through an outage; after a refusal the first page says what is left of them.
      if (isDefinitiveError(error)) void list.refresh();
      // After an outage nextOffset is unchanged, so the retry asks for the same page again.
      setMore('failed');
    }
  }
  return { ...list, more, readMore };
}
