/*
 * Shows Reels as a column of full-height pages and keeps track of which one is in view. The scroll
 * position leads: keys, wheel and buttons only scroll, and the scroll handler then records the new
 * page. `place` remembers both the id and the index, so that a changing list can be matched to it
 * during render, after which a layout effect scrolls to the right page. The current Reel also
 * decides which view is counted and which slides hold media, while the comments sheet follows an
 * id of its own.
 */
import { type UIEvent, useEffect, useEffectEvent, useLayoutEffect, useState } from 'react';
import { CloseIcon, ExpandIcon, ReelIcon } from '#ui/icons.ts';
import { MediaWaiting, ViewerButton, ViewerPanel } from '../presentation/ViewerPanel.tsx';
import type { FlashReelViewerProps } from '../runtime/ephemeralRuntime.records.ts';
import { useContentRuntime } from '../runtime/useEphemeralRuntime.ts';
import { FlashReelCommentsSheet } from './FlashReelCommentsSheet.tsx';
import { FlashReelSlide } from './FlashReelSlide.tsx';
import { isOwnReel } from './reel.records.ts';
import { ReelActionBar } from './ReelActionBar.tsx';
import { useWheelSteps } from './useWheelSteps.ts';

/**
 * How long a Reel must stay in view before it counts as seen.
 */
const viewDelayMs = 2000;
const keySteps: Record<string, number> = { ArrowDown: 1, PageDown: 1, ArrowUp: -1, PageUp: -1 };

/** One Reel to a screen, swiped up and down. Whoever opens it owns the list and the likes. */
export default function FlashReelViewer(props: FlashReelViewerProps) {
  const { open, reels, startId, loading, authorName, onClose } = props;
  const { reelUiService, binding, foreground } = useContentRuntime();
  // State and not a ref: the element exists only while the viewer is open, and its arrival must
  // cause a render so that the layout effect and the wheel hook receive it.
  const [scroller, setScroller] = useState<HTMLDivElement | null>(null);
  const [muted, setMuted] = useState(true);
  const [commentsId, setCommentsId] = useState<string | null>(null);
  // `startId` and `open` are copies of the props last handled, used below to notice a change.
  const [place, setPlace] = useState({ id: startId, index: 0, startId, open });
  // Setting state during render makes React render again at once, before the children, so no frame
  // shows the old Reel. The copies stored here make the condition false next time, which prevents
  // a loop. Closing also turns the sound off again.
  if (place.open !== open || place.startId !== startId) {
    setPlace({ id: open ? startId : undefined, index: place.index, startId, open });
    setCommentsId(null);
    if (!open) setMuted(true);
  }
  // When the list changes the same Reel stays in view; when that one goes, the next takes its place.
  const found = reels.findIndex(({ id }) => id === place.id);
  // With the Reel at index 3 gone and three left, the result is `min(3, 2)`, so 2. For an empty
  // list `max` lifts -1 to 0, and `current` is undefined.
  const index = found < 0 ? Math.max(0, Math.min(place.index, reels.length - 1)) : found;
  const current = reels[index];
  // Skipped while `place` still reflects the old props. Otherwise it stores the Reel actually
  // found, so that a later change of the list is compared with that one; the inner check ends the
  // repeated renders.
  if (open && place.open && place.startId === startId && current) {
    if (place.id !== current.id || place.index !== index)
      setPlace({ ...place, id: current.id, index });
  }

  // Not at every change of the index: that follows the scroll, which must not be pulled back.
  const listKey = `${startId} ${reels.map(({ id }) => id).join()}`;
  // An effect event reads the latest `index` and `scroller` without making the index a dependency
  // of the effect.
  const position = useEffectEvent((_list: string) => {
    scroller?.scrollTo?.({ top: index * scroller.clientHeight, behavior: 'instant' });
  });
  // A layout effect, so the jump happens before the browser paints and the wrong Reel does not
  // flash by.
  useLayoutEffect(() => {
    if (scroller) position(listKey);
  }, [scroller, listKey]);

  const countsView =
    open && foreground && current && !current.can_edit && !isOwnReel(current, binding.scope);
  // An id and not the Reel object, so a like or a new comment count does not restart the timer.
  const viewedId = countsView ? current.id : null;
  useEffect(() => {
    if (!viewedId) return undefined;
    const timer = setTimeout(() => {
      reelUiService.registerFlashReelView({ flashReelId: viewedId }).catch(() => {});
    }, viewDelayMs);
    // Moving on, closing or losing the foreground before the delay ends cancels the count.
    return () => clearTimeout(timer);
  }, [viewedId, reelUiService]);

  // Needs no bounds, since the browser limits a scroll to the content. The index changes later,
  // through `onScroll`.
  const step = (by: number) =>
    scroller?.scrollTo({ top: (index + by) * scroller.clientHeight, behavior: 'smooth' });
  useWheelSteps(scroller, step);

  // Has to follow the hooks above, which must run in the same order whether the viewer is open or
  // closed.
  if (!open) return null;

  function onScroll({ currentTarget }: UIEvent<HTMLElement>): void {
    // Clamped because elastic scrolling can go past either end.
    const page = Math.max(0, Math.min(pageOf(currentTarget), reels.length - 1));
    // Scroll events come many per swipe; state is set only when another page becomes the nearest.
    if (page !== index) setPlace({ ...place, id: reels[page]?.id, index: page });
  }

  function onKey(event: KeyboardEvent): void {
    const by = keySteps[event.key];
    // Other keys have no entry and pass through. While comments are open, the arrows must not move
    // the Reels behind them.
    if (!by || commentsId) return;
    event.preventDefault();
    step(by);
  }

  // Looked up at each render, so the sheet gets the current record and disappears if the Reel
  // leaves the list.
  const commented = reels.find(({ id }) => id === commentsId);
  const isLast = index === reels.length - 1;
  return (
    <ViewerPanel
      label={authorName ? `Reel di ${authorName}` : 'Flash Reel'}
      onClose={onClose}
      onKey={onKey}
    >
      <div className="ql-ephemeral-frame">
        <div
          ref={setScroller}
          className="size-full snap-y snap-mandatory overflow-y-auto overscroll-contain [overflow-anchor:none] [scrollbar-width:none]"
          onScroll={onScroll}
        >
          {reels.map((reel, at) => (
            <FlashReelSlide key={reel.id} reel={reel} distance={Math.abs(at - index)} muted={muted}>
              <ReelActionBar
                {...props}
                reel={reel}
                muted={muted}
                onToggleAudio={() => setMuted(!muted)}
                onOpenComments={() => setCommentsId(reel.id)}
              />
            </FlashReelSlide>
          ))}
        </div>
        {loading && <MediaWaiting />}
        {!loading && !current && (
          <p
            role="status"
            className="absolute inset-0 flex flex-col items-center justify-center gap-3 px-10 text-center font-semibold"
          >
            <ReelIcon className="size-8" />
            {props.emptyMessage ?? 'Nessun Reel disponibile.'}
          </p>
        )}
        <header className="ql-safe-top pointer-events-none absolute inset-x-3 top-3 flex justify-between">
          <ViewerButton icon={CloseIcon} label="Chiudi" onClick={onClose} />
          {props.hasMore && isLast && props.onLoadMore && <MoreButton {...props} />}
        </header>
      </div>
      {reels.length > 1 && (
        <div className="absolute top-1/2 left-[calc(50%+28.125dvh+1.5rem)] flex -translate-y-1/2 flex-col gap-3 max-md:sr-only">
          <ViewerButton
            icon={ExpandIcon}
            label="Reel precedente"
            aria-disabled={index === 0}
            className="rotate-180 bg-white/15 aria-disabled:opacity-40"
            onClick={() => step(-1)}
          />
          <ViewerButton
            icon={ExpandIcon}
            label="Reel successivo"
            aria-disabled={isLast}
            className="bg-white/15 aria-disabled:opacity-40"
            onClick={() => step(1)}
          />
        </div>
      )}
      {commented && (
        <FlashReelCommentsSheet
          reel={commented}
          onCountChange={(count) => props.onCommentCountChange?.(commented.id, count)}
          onClose={() => setCommentsId(null)}
        />
      )}
    </ViewerPanel>
  );
}

/**
 * Rounds to the nearest page: at 1300 with a height of 800 the ratio is 1.625, so page 2. The
 * window's height stands in when the scroller measures 0, which would otherwise divide by zero.
 */
const pageOf = ({ scrollTop, clientHeight }: HTMLElement) =>
  Math.round(scrollTop / (clientHeight || window.innerHeight));

/**
 * One button for loading and for retrying: after a page error only its texts and `data-retry`
 * change, and both cases call `onLoadMore`. It is disabled while loading, so a second press cannot
 * ask twice.
 */
function MoreButton({ loadingMore, pageError, onLoadMore }: FlashReelViewerProps) {
  const text = pageError ? 'Riprova' : 'Altri Reel';
  return (
    <button
      type="button"
      data-retry={pageError || undefined}
      aria-label={pageError ? 'Riprova altri Reel dell’autore' : 'Carica altri Reel dell’autore'}
      disabled={loadingMore}
      className="ql-press ql-ephemeral-control px-4"
      onClick={onLoadMore}
    >
      {loadingMore ? 'Caricamento…' : text}
    </button>
  );
}
