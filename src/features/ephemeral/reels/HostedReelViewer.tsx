/*
 * Feeds the viewer from a request: Reels sent along are shown at once, otherwise a page is read
 * from the service, narrowed to an author if the request names one. The list lives in local state
 * beside the cached lists, so likes, comment counts and new covers are written to both. Archiving
 * and deleting take a Reel out locally first and announce it by window event only once the service
 * has agreed.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useState } from 'react';
import { createLatest } from '#core/data/currency.ts';
import { errorStatus } from '#core/data/errors.ts';
import { onWindowEvent, sendWindowEvent, type WindowEvents } from '#core/page/windowEvents.ts';
import { useLazyStore } from '#core/page/lazyStore.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { type FlashReel, toReelCoverImageResource } from '../adapter/content.records.ts';
import { cachedRows, putBack } from '../lists/cachedRows.controller.ts';
import type { FlashReelRecord } from '../runtime/ephemeralRuntime.records.ts';
import { useContentRuntime } from '../runtime/useEphemeralRuntime.ts';
import { useLikeToggle } from '../runtime/useLikeToggle.ts';
import FlashReelViewer from './FlashReelViewer.tsx';
import { type ReelLifecycleAction, reelViewerPageSize } from './reel.records.ts';
import { ReelCoverDialog } from './ReelCoverDialog.tsx';

type Request = WindowEvents['openFlashReelViewer'];
type Reels = readonly FlashReelRecord[];

interface HostedReelViewerProps {
  open: boolean;
  request: Request | null;
  onClose(): void;
}

/** Owns the list that the viewer shows, and carries out what is done with its Reels. */
export default function HostedReelViewer({ open, request, onClose }: HostedReelViewerProps) {
  const runtime = useContentRuntime();
  const { reelUiService: service, creator, subscribeReelThumbnailChanges } = runtime;
  const lists = cachedRows(useQueryClient(), runtime, 'reel');
  const [reels, setReels] = useState<Reels>([]);
  const [loading, setLoading] = useState(false);
  const [taken, setTaken] = useState<Request | null>(null);
  // Adjusts state during render instead of in an effect, so the old request is not painted under
  // the new one. Setting taken ends the repeat. A request with reels missing or [] turns loading
  // on, which hides the list still held from before; a null request leaves that list alone.
  if (request !== taken) {
    const given = (request?.reels ?? []) as Reels;
    setTaken(request);
    setLoading(request !== null && !given.length);
    // A like may have been given elsewhere since the sender read its list.
    if (given.length) setReels(given.map((reel) => ({ ...reel, ...runtime.knownLike(reel.id) })));
  }

  useEffect(() => {
    if (!request) return undefined;
    const latest = createLatest();
    async function read(): Promise<void> {
      const isCurrent = latest.begin();
      const { author } = request ?? {};
      // Without an author this is undefined, and spreading it adds nothing to the query.
      const whose = author && {
        target_context_type: author.context_type,
        target_context_id: author.context_id,
      };
      const page = await service
        .getVisibleFlashReels({ limit: reelViewerPageSize, ...whose })
        .catch(() => null);
      // A reply that is no longer current must change neither the list nor the loading state,
      // since both may already belong to a later read or request.
      if (!isCurrent()) return;
      if (page) setReels(page.reels);
      else toast.error('Impossibile caricare i Flash Reel');
      setLoading(false);
    }
    if (!request.reels?.length) void read();
    const stop = onWindowEvent('flashReelLifecycleChanged', ({ action, reelId }) => {
      // The event brings only an id, so a published Reel has to be read; a withdrawn one can
      // simply be dropped.
      if (action === 'published') void read();
      else setReels((all) => all.filter(({ id }) => id !== reelId));
    });
    return () => {
      latest.retire();
      stop();
    };
  }, [request, service]);

  // Local state is a copy of its own, so a change made only there would be missing from the cached
  // lists, and the other way round.
  function change(id: string, members: Partial<FlashReel>): void {
    setReels((all) => all.map((reel) => (reel.id === id ? { ...reel, ...members } : reel)));
    lists.change(id, (reel) => ({ ...reel, ...members }));
  }

  const likes = useLikeToggle({
    send: (flashReelId, liked) => service.toggleFlashReelLike({ flashReelId, liked }),
    show: change,
  });

  async function withdraw(reel: FlashReelRecord, action: ReelLifecycleAction): Promise<void> {
    // Taken before the Reel leaves the list. Withdrawing b from [a, b, c] keeps index 1, which
    // putBack receives if the service fails.
    const index = reels.findIndex(({ id }) => id === reel.id);
    setReels((all) => all.filter(({ id }) => id !== reel.id));
    try {
      await service.manageFlashReelLifecycle({ flashReelId: reel.id, action });
      // Sent after success only. The host answers it by removing the Reel from the cached lists,
      // which is why a failure has just the local list to restore.
      sendWindowEvent('flashReelLifecycleChanged', { action, reelId: reel.id });
    } catch (error) {
      setReels((all) => putBack(all, reel, index));
      toast.error((errorStatus(error) && (error as Error).message) || 'Azione non riuscita');
    }
  }

  // An effect event sees the latest lists and runtime without being a dependency, so the
  // subscription below is not renewed on each render.
  const showCover = useEffectEvent(async (previous: FlashReel, reel: FlashReel) => {
    // Replaces a row only if it is not newer than the change: a row at revision 3 survives a Reel
    // at revision 2, while an equal or missing revision gives way.
    const newer = <Row extends FlashReelRecord>(row: Row) =>
      row.id === reel.id && (row.revision ?? 0) <= reel.revision ? reel : row;
    setReels((all) => all.map(newer));
    // Reads under way are cancelled before the cached rows change, because a reply begun earlier
    // could put the old cover back. If anything from here on throws, the empty catch in the
    // subscription ends the sequence without a success message.
    await lists.cancelReads();
    creator.assertCurrent();
    lists.change(reel.id, newer);
    // The image to invalidate belongs to the previous cover, so it is derived from the Reel as it
    // was.
    const resource = toReelCoverImageResource(previous);
    if (resource) await runtime.localImages?.invalidateImage(resource);
    toast.success('Copertina aggiornata.');
  });
  useEffect(
    () =>
      subscribeReelThumbnailChanges(({ previous, reel }) => {
        showCover(previous, reel).catch(() => {});
      }),
    [subscribeReelThumbnailChanges],
  );

  const covers = useLazyStore(creator.reelCovers);
  return (
    <>
      <FlashReelViewer
        open={open}
        reels={loading ? [] : reels}
        startId={request?.startId}
        loading={loading}
        pendingLikeIds={likes.pendingIds}
        onToggleLike={(reel) => void likes.toggle(reel)}
        onCommentCountChange={(id, comments_count) => change(id, { comments_count })}
        onArchiveReel={(reel) => void withdraw(reel, 'archive')}
        onDeleteReel={(reel) => void withdraw(reel, 'delete')}
        {...(runtime.binding.scope.role === 'owner' &&
          covers?.available() && {
            onRegenerateCover: ({ id, can_edit }) => void (can_edit && covers.prepare(id)),
          })}
        onClose={onClose}
      />
      {covers && <ReelCoverDialog controller={covers} active={open && runtime.foreground} />}
    </>
  );
}
