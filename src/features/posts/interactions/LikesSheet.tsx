/*
 * Lists the people who like a post, in pages fetched through useLongList while the sheet is open.
 * The pages are joined into one list, and the header takes its total from the first of them.
 * Loading, failure, an empty list and the rows are drawn by separate conditions, so rows already
 * there can stand beside an error.
 */
import { counted } from '#core/display/format.ts';
import { useLongList } from '#core/hooks/useLongList.ts';
import { buildPostScope, scopedQueryKey, viewingAs } from '#core/identity/actingScope.ts';
import { profilePath } from '#core/routing/paths.ts';
import { useUserContext } from '#core/identity/userContext.ts';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { Chip } from '#ui/marks/Chip.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { CloseIcon, LikeIcon } from '#ui/icons.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { ListRow } from '#ui/lists/ListRow.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { LoadMore } from '#ui/lists/LoadMore.tsx';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import type { PostService } from '../adapter/postService.records.ts';
import type { LikesPage } from '../adapter/replies.records.ts';

interface LikesSheetProps {
  postId: string;
  service: PostService;
  open: boolean;
  onClose(): void;
}

const title = 'Persone a cui piace';

/** Who likes a post. It is read anew whenever it opens. */
export default function LikesSheet({ postId, service, open, onClose }: LikesSheetProps) {
  const { user, activeContext } = useUserContext();
  const scope = buildPostScope(user, activeContext);
  // The key holds the post and the parts of the acting scope, without the first element that
  // scopedQueryKey puts in front. Each account or context thus has its own list of the same post.
  const { query, pages, hasFailed, busy, isAwaited, more } = useLongList({
    queryKey: ['post-likes', postId, ...scopedQueryKey('', scope).slice(1)],
    // The assertion on scope leans on enabled below, which keeps the query from starting by itself
    // while there is none. The cursor is null for the first page, then what the page before gave
    // as next_cursor.
    queryFn: ({ pageParam: cursor }) =>
      service.getLikes({ ...viewingAs(scope!), post_id: postId, limit: 80, cursor }),
    initialPageParam: null as unknown,
    // Undefined tells the query that there are no more pages, even if the last one still carries a
    // cursor.
    getNextPageParam: (page) => (page.has_more ? page.next_cursor : undefined),
    enabled: open && scope !== null,
    staleTime: 0,
    refetchOnMount: true,
  });
  // Empty also before the first page has come, which is why the empty state below asks for pages
  // as well.
  const people = pages?.flatMap(({ items }) => items) ?? [];
  // The number the backend gives goes before the rows at hand: with a likes_count of 120 and 80
  // rows loaded, the header says 120. Without likes_count and count it would say 80, and grow with
  // each further page. A count of 0 is kept, as only null and undefined fall through.
  const total = pages?.[0]?.likes_count ?? pages?.[0]?.count ?? people.length;
  const count = counted(total, 'identità', 'identità');

  const header = (
    <header className="flex shrink-0 items-center gap-3 border-b border-line py-1.5 pr-1.5 pl-4">
      <LikeIcon className="shrink-0 fill-current text-accent" />
      <div aria-hidden className="min-w-0 grow">
        <p className="truncate text-base font-semibold">{title}</p>
        <p className="text-xs text-muted">{pages ? count : ' '}</p>
      </div>
      <IconButton icon={CloseIcon} label="Chiudi elenco like" onClick={onClose} />
    </header>
  );
  // A row's key joins the type and id of its context, so that a company and a worker with the same
  // id stay apart. Without an id the position in the list has to do.
  return (
    <Sheet
      open={open}
      onClose={onClose}
      title={title}
      description={pages ? count : undefined}
      header={header}
      flush
      style={{ minHeight: '50dvh', maxHeight: 'calc(100dvh - 24px)' }}
    >
      {isAwaited && <PeopleSkeleton />}
      {hasFailed && (
        <ErrorBox className="m-4" busy={busy} onRetry={() => void query.refetch()}>
          Impossibile caricare i like
        </ErrorBox>
      )}
      {pages && people.length === 0 && (
        <Empty
          icon={LikeIcon}
          title="Ancora nessun like recente"
          text="Qui compariranno i profili visibili che mettono like."
        />
      )}
      {people.map((person, index) => (
        <Liker
          key={person.context_id ? `${person.context_type}:${person.context_id}` : index}
          person={person}
        />
      ))}
      {more && (
        <div className="p-4">
          <LoadMore {...more} />
        </div>
      )}
    </Sheet>
  );
}

function Liker({ person }: { person: LikesPage['items'][number] }) {
  const isCompany = person.context_type === 'company';
  const name = person.name || 'Utente';
  // Without a path the row gets no target at all and is no link.
  const path = profilePath(person);
  return (
    <ListRow
      {...(path && { to: path })}
      start={<AvatarImage identity={person} src={person.avatar} name={name} initialsLimit={1} />}
      title={name}
      text={
        person.alias ? `@${person.alias}` : isCompany ? 'Profilo azienda' : 'Profilo lavoratore'
      }
      end={<Chip>{person.label || (isCompany ? 'Azienda' : 'Lavoratore')}</Chip>}
    />
  );
}

function PeopleSkeleton() {
  // The widths serve as keys too, so they must differ from each other.
  return (
    <Loading label="Caricamento">
      {['w-32', 'w-40', 'w-28'].map((width) => (
        <div key={width} className="flex min-h-14 items-center gap-3 px-4 py-2.5">
          <Skeleton round className="size-10" />
          <div className="flex grow flex-col gap-2">
            <Skeleton className={`h-3.5 ${width}`} />
            <Skeleton className="h-3 w-24" />
          </div>
        </div>
      ))}
    </Loading>
  );
}
