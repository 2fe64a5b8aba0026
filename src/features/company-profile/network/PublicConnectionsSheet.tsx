/*
 * Lists the connections a profile makes public, in a sheet, and opens the profile of the one
 * pressed. The sheet gives the list a key made of the viewer and the target; the list reads its
 * pages through `usePublicConnections`, merges them on each render and shows loading, failure, an
 * empty state or rows. A press on a row goes back through the runtime, which has the last word on
 * whether it may act.
 */
import { counted } from '#core/display/format.ts';
import { useLongList } from '#core/hooks/useLongList.ts';
import type { NetworkService } from '#features/network/connections/networkStore.records.ts';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { NextIcon, PeopleIcon } from '#ui/icons.ts';
import { ListRow } from '#ui/lists/ListRow.tsx';
import { LoadMore } from '#ui/lists/LoadMore.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { ProfileNetworkSheet } from '#features/profile/network/ProfileNetworkSheet.tsx';
import { pageSize, publicConnectionsOf, withNextPage } from './publicConnections.records.ts';
import type { VisitorRuntime } from '#features/profile/network/visitorActions.records.ts';

interface ConnectionsRuntime extends Pick<VisitorRuntime, 'authGeneration' | 'scope' | 'target'> {
  accountId: string;
  service: Pick<NetworkService, 'getPublicConnections'>;
  /**
   * Asked at the moment of a press, not while rendering, so that the answer is current.
   */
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
  // Any change in these values gives another key, and React then mounts a new list instead of
  // carrying the old one's state over. `JSON.stringify` compares the target by its content, so an
  // equal target in a new object keeps the list mounted.
  const key = JSON.stringify([accountId, authGeneration, scope.context_id, target]);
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
  const { query, pages, hasFailed, busy, more } = usePublicConnections(runtime);
  // Only a failure with nothing read yet takes the whole list's place. When a later page fails,
  // `pages` is still there, the rows stay, and the retry is left to `LoadMore`.
  if (!pages && hasFailed) {
    return (
      <ErrorBox className="m-4" busy={busy} onRetry={() => void query.refetch()}>
        Collegamenti non disponibili al momento.
      </ErrorBox>
    );
  }
  if (!pages) {
    return (
      <Loading label="Caricamento collegamenti" className="flex flex-col gap-3 p-4">
        {[1, 2, 3].map((row) => (
          <Skeleton key={row} className="h-12" />
        ))}
      </Loading>
    );
  }

  // `reduce` has no starting value, so it needs at least one page; one page alone is returned
  // unchanged. The merge runs from the oldest page to the newest, and the total is that of the
  // newest.
  const { rows, total } = pages.reduce(withNextPage);
  // Closes the sheet before going to the profile. When the runtime is not interactive the press
  // does nothing, and the sheet stays open.
  function openProfile(path: string): void {
    if (!runtime.isInteractive()) return;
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
      {more && (
        <div className="p-4">
          <LoadMore {...more} />
        </div>
      )}
    </>
  );
}

function usePublicConnections({ service, accountId, target }: ConnectionsRuntime) {
  // `gcTime: 0` drops the pages from the cache once nothing uses them, so they are not kept for a
  // later visit.
  return useLongList({
    queryKey: ['public-connections', accountId, target],
    async queryFn({ pageParam: offset }) {
      // The limit must be `pageSize`, as `publicConnectionsOf` refuses an answer with another one.
      const page = { include_list: true, limit: pageSize, offset } as const;
      const request = { ...target, ...page, expected_account_id: accountId };
      return publicConnectionsOf(await service.getPublicConnections(request));
    },
    initialPageParam: 0,
    // Null tells the query that there is no further page.
    getNextPageParam: ({ nextOffset }) => nextOffset,
    gcTime: 0,
  });
}
