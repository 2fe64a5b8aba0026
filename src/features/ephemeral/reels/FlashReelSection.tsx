/*
 * Shows a strip of Reel cards, for everybody or for one profile, and opens the page's viewer
 * through a window event. The list reader supplies the query and whether opening is allowed; the
 * optional ids from Home then narrow what is shown. Before any card appears, the render passes
 * through failure, waiting, an empty list and an empty selection, in that order. A profile's
 * activity gets a plain row with a button above it, other places a carousel.
 */
import { useNavigate } from 'react-router';
import { useFailedRead } from '#core/hooks/useFailedRead.ts';
import { useJustMoved } from '#core/hooks/useJustMoved.ts';
import { sendWindowEvent } from '#core/page/windowEvents.ts';
import { pagePath, type ProfileTarget } from '#core/routing/paths.ts';
import {
  ReelCard,
  ReelCarousel,
  reelSectionEdgeClass,
  ReelsEmptyBanner,
  SeeAllButton,
} from '#features/posts/home/strips.tsx';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { reelPosterName } from '#storage/snapshots/home.records.ts';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import type { FlashReel } from '../adapter/content.records.ts';
import { useActivityListReader } from '../lists/useActivityListReader.ts';
import { useContentRuntime } from '../runtime/useEphemeralRuntime.ts';
import { StoryMedia } from '../stories/StoryMedia.tsx';

interface FlashReelSectionProps {
  /** One profile's Reels; everybody's unless given. */
  targetContext?: ProfileTarget | null;
  /**
   * Changes only the layout; `targetContext` decides whose Reels are read.
   */
  profileActivity?: boolean;
  /** Only these are shown. */
  homePreviewIds?: readonly string[] | null;
}

/** A strip of Reels. They play in the one viewer of the page. */
export function FlashReelSection(props: FlashReelSectionProps) {
  const { targetContext: target = null, profileActivity, homePreviewIds } = props;
  const runtime = useContentRuntime();
  const navigate = useNavigate();
  const { query, enabled, ready, vetoViewer } = useActivityListReader({
    runtime,
    kind: 'reel',
    target,
  });
  const { hasFailed, busy } = useFailedRead(query);
  const reels = query.data ?? [];
  // Without `homePreviewIds` the test gives undefined and `?? true` keeps the Reel. An empty array
  // is different: it keeps none.
  const shown = reels.filter(({ id }) => homePreviewIds?.includes(id) ?? true);
  // The ids are joined into one string, so the hook compares content and order; the filtered array
  // itself is new at each render.
  const hasMoved = useJustMoved(shown.map(({ id }) => id).join());

  // With a Reel id the viewer gets the list already read here, unfiltered, so it can swipe beyond
  // the cards on show. Without one it gets just the author, null meaning everybody.
  function open(startId?: string): void {
    if (!enabled) return;
    vetoViewer();
    // The strip holds only the newest, so to see all of them the viewer reads its own list.
    sendWindowEvent('openFlashReelViewer', startId ? { startId, reels } : { author: target });
  }

  // Comes before the waiting and empty cases, so a failed read is not shown as having no Reels.
  if (hasFailed) {
    return (
      <section>
        <ErrorBox unasked busy={!enabled || busy} onRetry={() => void query.refetch()}>
          Impossibile verificare i Flash Reel.
        </ErrorBox>
      </section>
    );
  }
  // Home chooses its Reels one render after they arrive; the posts must not jump meanwhile.
  const isChoosing = reels.length > 0 && homePreviewIds?.length === 0;
  // With Reels `a` and `b` read and `homePreviewIds` still `[]`, the skeleton stays. Once the ids
  // are `[a]`, one card replaces it.
  if (query.isPending || !ready || isChoosing) return <ReelSectionSkeleton />;
  // Tests the unfiltered list: the invitation to create a Reel is for when none exist, not for
  // when Home's selection hides them.
  if (!reels.length) {
    return <ReelsEmptyBanner onCreate={() => void navigate(pagePath('CreaReel'))} />;
  }
  // Home has chosen ids, but none of them is in this list; the strip then takes no space.
  if (!shown.length) return null;

  const cards = shown.map((reel) => <FlashReelCard key={reel.id} reel={reel} onClick={open} />);
  // `open` is wrapped in an arrow function in both branches, so that a click event can never
  // arrive as `startId`.
  return profileActivity ? (
    <section className="flex flex-col gap-2">
      <SeeAllButton onClick={() => open()} />
      <div className={reelSectionEdgeClass}>
        <div data-swipe-ignore className="ql-reel-carousel">
          {cards}
        </div>
      </div>
    </section>
  ) : (
    <section className={reelSectionEdgeClass}>
      <ReelCarousel disabled={!enabled} hasMoved={hasMoved} onViewAll={() => open()}>
        {cards}
      </ReelCarousel>
    </section>
  );
}

/**
 * Passes the Reel's id up on a click, so the strip can share one `open` among its cards.
 */
function FlashReelCard({ reel, onClick }: { reel: FlashReel; onClick(id: string): void }) {
  const { author, title } = reel;
  return (
    <ReelCard
      reel={reel}
      media={
        <StoryMedia
          story={reel}
          kind="reel"
          thumbnail
          asLeft={reelPosterName(reel.id)}
          alt={title || 'Flash Reel'}
        />
      }
      authorAvatar={
        <AvatarImage
          identity={author}
          src={author?.avatar || author?.avatar_url}
          name={author?.name}
          label=""
          size={24}
        />
      }
      onClick={() => onClick(reel.id)}
    />
  );
}

/**
 * Uses the section and card classes of the real strip, so that the cards can replace it with
 * little movement. Three places stand in whatever the final number.
 */
function ReelSectionSkeleton() {
  return (
    <section aria-busy className={reelSectionEdgeClass}>
      <div className="ql-reel-carousel overflow-hidden">
        {[1, 2, 3].map((place) => (
          <span key={place} data-post-media-ready={false} className="ql-reel-card bg-transparent">
            <Skeleton className="size-full" />
          </span>
        ))}
      </div>
    </section>
  );
}
