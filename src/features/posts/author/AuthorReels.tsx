/*
 * Draws the Reels shortcut of an author and, once pressed, the viewer that plays them. Two queries
 * work together: a small one says whether there are Reels, and the viewer loads the pages
 * themselves. They meet in the cached availability: an empty first page writes false there, and a
 * false found by a later reading closes a viewer that has Reels on show. Likes and comment counts
 * are written into the cached pages, from which the viewer draws its list.
 */
import { type InfiniteData, useQuery, useQueryClient } from '@tanstack/react-query';
import { Suspense, useEffect, useRef, useState } from 'react';
import type { IsCurrent } from '#core/data/currency.ts';
import { isCount } from '#core/data/guards.ts';
import { changeAllRows, rowsOf } from '#core/data/pagedQuery.ts';
import { useFailedRead } from '#core/hooks/useFailedRead.ts';
import { useLongList } from '#core/hooks/useLongList.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type { FlashReelRecord } from '#features/ephemeral/runtime/ephemeralRuntime.records.ts';
import { cx } from '#ui/cx.ts';
import { ReelIcon } from '#ui/icons.ts';
import { OverlayHeader, OverlayPanel } from '#ui/overlays/OverlayPanel.tsx';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { authorQueryKey } from './authorConnection.adapter.ts';
import {
  type AuthorReelPage,
  authorReelAvailabilityQuery,
  loadAuthorReels,
  type ReelRuntime,
  toggleReelLike,
} from './authorReels.adapter.ts';
import type { AuthorOverlayControl } from './useAuthorOverlay.ts';

interface AuthorReelsProps {
  runtime: ReelRuntime;
  target: ProfileTarget;
  authorName?: string | null;
  isSeen: boolean;
  isCurrent: IsCurrent;
  overlay: AuthorOverlayControl;
}

/** Opens the author's Reels, if there are any to watch. */
export default function AuthorReels(props: AuthorReelsProps) {
  const { runtime, target, authorName, isSeen, isCurrent, overlay } = props;
  const client = useQueryClient();
  const query = authorReelAvailabilityQuery(runtime, target);
  // Nothing is read while the card is off screen, and `hasReels` stays undefined until a first
  // answer.
  const availability = useQuery({ ...query, enabled: isSeen });
  const { data: hasReels, refetch } = availability;
  const { hasFailed, busy } = useFailedRead(availability);
  // The order matters. Reels known to exist keep the button usable even if a later reading fails,
  // while a failure is told before an earlier no. Undefined falls through to the last label.
  const label = hasReels
    ? 'Apri Reel dell’autore'
    : hasFailed
      ? 'Reel non disponibili'
      : hasReels === false
        ? 'Nessun Reel visibile dell’autore'
        : 'Verifica disponibilità Reel';
  return (
    <>
      <button
        type="button"
        aria-label={label}
        title={label}
        aria-disabled={!hasReels}
        className={cx('ql-press ql-post-shortcut', !hasReels && 'cursor-default opacity-45')}
        onClick={() => {
          // The button is only marked as disabled and still receives clicks, so the condition is
          // repeated here.
          if (hasReels && isCurrent()) overlay.start({ kind: 'reels' });
        }}
      >
        <ReelIcon />
      </button>
      {hasFailed && (
        <button
          type="button"
          data-retry
          aria-label="Riprova disponibilità Reel"
          aria-busy={busy}
          className={cx('ql-press ql-post-shortcut-feedback tap', busy && 'text-muted')}
          onClick={() => busy || void refetch()}
        >
          Riprova
        </button>
      )}
      {overlay.view?.kind === 'reels' && (
        <AuthorReelViewer
          {...{ runtime, target, authorName }}
          hasReels={hasReels}
          onEmpty={() => client.setQueryData(query.queryKey, false)}
          onClose={overlay.close}
        />
      )}
    </>
  );
}

interface AuthorReelViewerProps
  extends Pick<AuthorReelsProps, 'runtime' | 'target' | 'authorName'> {
  /** Unknown while it is read again, which must not end what somebody is watching. */
  hasReels: boolean | undefined;
  onEmpty(): void;
  onClose(): void;
}

type Pages = InfiniteData<AuthorReelPage, string | null>;

function AuthorReelViewer(props: AuthorReelViewerProps) {
  const { runtime, target, authorName, hasReels, onEmpty, onClose } = props;
  const { FlashReelViewer } = runtime.media;
  const client = useQueryClient();
  // Ids of the Reels whose like is under way. A ref shows a new id at once to a second press,
  // where state would wait for the next render.
  const liking = useRef(new Set<string>());
  // Set by a failed like and not set back while the viewer lives. It empties the list and shows
  // the message that asks to close and try again, and reopening starts afresh.
  const [hasFailed, setFailed] = useState(false);
  const queryKey = [
    'post-author-reels',
    ...authorQueryKey('post-author-connection-v1', runtime, target),
  ];
  // The pages never go stale, so the list is not read again by itself while somebody watches. With
  // no time in the cache after use, they are dropped on closing and the next opening loads them
  // anew.
  const { pages, isAwaited, more, ...list } = useLongList({
    queryKey,
    queryFn: async ({ pageParam, signal }) => {
      const page = await loadAuthorReels(runtime, target, pageParam, () => !signal.aborted);
      // Only the first page, which has a null cursor, can show that there are no Reels. An empty
      // later page just ends the list.
      if (!pageParam && !page.items.length) onEmpty();
      return page;
    },
    initialPageParam: null as string | null,
    // A null cursor means that no further page exists.
    getNextPageParam: ({ next_cursor }) => next_cursor,
    staleTime: Infinity,
    gcTime: 0,
  });
  // A failed list breaks the viewer only if no page has arrived. If a later page fails, the Reels
  // already loaded stay and the failure is passed on as `pageError`.
  const isBroken = hasFailed || (list.hasFailed && !pages);
  const reels = isBroken ? [] : rowsOf(pages ?? []);
  // Compared with false, so an unknown answer ends nothing. The length matters as well: after an
  // empty first page availability is false too, but with no Reels the viewer stays open and shows
  // its empty message.
  const hasEnded = reels.length > 0 && hasReels === false;
  // Closing changes the state of the parent, which must not happen during a render.
  useEffect(() => {
    if (hasEnded) onClose();
  }, [hasEnded, onClose]);

  // Goes through all loaded pages, since a Reel is known by its id and not by its page. Without
  // cached pages the updater returns undefined, which leaves the cache as it is.
  function patchReel(id: string, change: Partial<FlashReelRecord>): void {
    client.setQueryData<Pages>(
      queryKey,
      (data) =>
        data && changeAllRows(data, (reel) => [reel.id === id ? { ...reel, ...change } : reel]),
    );
  }

  // Nothing changes on screen before the reply, so there is nothing to take back on failure. State
  // and count both come from the backend.
  async function toggleLike({ id }: FlashReelRecord): Promise<void> {
    // A press on a Reel that is still being handled is dropped first, so it does not bring up the
    // offline notice.
    if (liking.current.has(id) || tellOffline()) return;
    liking.current.add(id);
    try {
      const { liked, likes_count } = await toggleReelLike(runtime, id);
      // The record holds the viewer's like under two names, which are kept equal.
      patchReel(id, { viewer_has_liked: liked, liked_by_current_viewer: liked, likes_count });
    } catch {
      setFailed(true);
    } finally {
      // Runs after a failure too, or that Reel could not be pressed again.
      liking.current.delete(id);
    }
  }

  return (
    <Suspense
      fallback={
        <OverlayPanel onClose={onClose} className="ql-viewer dark inset-0 text-text">
          <OverlayHeader title="Reel dell’autore" hideTitle />
          <p role="status" className="m-auto">
            Apertura Reel…
          </p>
        </OverlayPanel>
      }
    >
      <FlashReelViewer
        open
        reels={reels}
        loading={isAwaited}
        emptyMessage={
          isBroken
            ? 'Reel non disponibili. Chiudi e riprova.'
            : 'Questi Reel non sono più disponibili.'
        }
        authorName={authorName}
        hasMore={more !== null}
        loadingMore={more?.busy}
        pageError={more?.failed}
        onLoadMore={more?.onLoad}
        startId={reels[0]?.id}
        onToggleLike={(reel) => void toggleLike(reel)}
        onCommentCountChange={(id, comments_count) => {
          // A value that is not a count is ignored, so the cached number stays.
          if (isCount(comments_count)) patchReel(id, { comments_count });
        }}
        onClose={onClose}
      />
    </Suspense>
  );
}
