/*
 * Shows a profile's reels as a strip of tall tiles that scrolls sideways. While they load, three
 * placeholders take their place; if there are none, an owner gets a card saying so and other
 * viewers get nothing. A press on a tile goes back to the caller with the id of the reel.
 */
import type { ContextType } from '#core/identity/scope.ts';
import { Pressable } from '#ui/commands/Pressable.tsx';
import { PlayIcon } from '#ui/icons.ts';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { StillVideo } from '#ui/surfaces/StillVideo.tsx';
import { SectionEmptyState } from './kit.tsx';

/**
 * Only the id is certain. The other fields may be missing or null, so a tile tests each one or has
 * a fallback for it.
 */
type Reel = { id: string } & Partial<
  Record<'thumbnail_url' | 'video_url' | 'title' | 'main_skill' | 'price_label', string | null>
>;

export interface FlashReelStripProps {
  reels?: readonly Reel[];
  reelsLoading?: boolean;
  isOwner?: boolean;
  contextType?: ContextType;
  onOpenReel?(id: string): void;
}

/**
 * Shared by placeholders and real tiles, so the strip keeps its height when the reels arrive.
 */
const tile = 'aspect-9/16 w-32 shrink-0';
const fill = 'size-full object-cover';

export function FlashReelStrip(props: FlashReelStripProps) {
  const { reels = [], reelsLoading, isOwner } = props;
  // An empty list proves nothing while loading, so the empty state waits for the end of it.
  if (!reelsLoading && reels.length === 0) {
    const text =
      props.contextType === 'company'
        ? 'L’azienda non ha ancora pubblicato Flash Reel.'
        : 'Non hai ancora pubblicato Flash Reel professionali.';
    return (
      isOwner && (
        <Card>
          <SectionEmptyState isOwner ownerText={text} />
        </Card>
      )
    );
  }
  return (
    <Card className="flex snap-x scroll-px-4 gap-2 overflow-x-auto">
      {reelsLoading
        ? [0, 1, 2].map((place) => <Skeleton key={place} className={tile} />)
        : reels.map((reel) => (
            <ReelTile key={reel.id} reel={reel} onOpen={() => props.onOpenReel?.(reel.id)} />
          ))}
    </Card>
  );
}

function ReelTile({ reel, onOpen }: { reel: Reel; onOpen(): void }) {
  // A tile works without a picture: the thumbnail comes first, then a still of the video, then the
  // plain background.
  const { thumbnail_url, video_url, title, main_skill, price_label } = reel;
  return (
    <Pressable
      data-public-browse-control="true"
      className={`${tile} ql-press relative snap-start overflow-hidden rounded-md bg-sunken`}
      onClick={onOpen}
    >
      {thumbnail_url ? (
        <img src={thumbnail_url} alt={title || 'Flash Reel'} loading="lazy" className={fill} />
      ) : (
        video_url && <StillVideo src={video_url} className={fill} />
      )}
      <span className="ql-glass absolute top-2 right-2 rounded-full p-1.5">
        <PlayIcon className="size-4" />
      </span>
      <span className="ql-glass absolute inset-x-1.5 bottom-1.5 rounded-sm p-1.5 text-left text-xs">
        <span className="line-clamp-2 font-semibold">{title || main_skill || 'Flash Reel'}</span>
        {price_label}
      </span>
    </Pressable>
  );
}
