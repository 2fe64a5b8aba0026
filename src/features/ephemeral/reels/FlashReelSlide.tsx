/*
 * Draws one page of the Reel viewer: cover, media, author details and the column of actions passed
 * in as children. The distance from the Reel in view decides how much is rendered, down to an
 * empty page. For the current Reel a media address is fetched, then shown as an image or handed to
 * a looping video, with waiting and failure panels in between. The video plays and pauses through
 * an effect that follows the address, the sound setting and whether media is enabled.
 */
import { type ReactNode, type RefObject, useEffect, useRef, useState } from 'react';
import { useMediaSource } from '#core/hooks/useMediaSource.ts';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { PlaceIcon } from '#ui/icons.ts';
import { MediaFailure, MediaWaiting } from '../presentation/ViewerPanel.tsx';
import type { FlashReelRecord } from '../runtime/ephemeralRuntime.records.ts';
import { useEphemeralMediaUrl } from '../runtime/useEphemeralMediaUrl.ts';
import { useContentRuntime } from '../runtime/useEphemeralRuntime.ts';
import { StoryMedia } from '../stories/StoryMedia.tsx';
import { isOwnReel, reelAuthorContext, reelAuthorLine, reelTitle } from './reel.records.ts';
import { ReelContactButton } from './ReelContactButton.tsx';

interface FlashReelSlideProps {
  reel: FlashReelRecord;
  /** How many screens it is away from the one in view. */
  distance: number;
  muted: boolean;
  /** The column of actions. */
  children: ReactNode;
}

/**
 * The full height matters even for an empty page, because the viewer finds a Reel by multiplying
 * its index by the height of the scroller.
 */
const page = 'relative h-full snap-start snap-always overflow-hidden';

/** Only the Reel in view loads its video; its neighbours show their covers, the rest nothing. */
export function FlashReelSlide({ reel, distance, muted, children }: FlashReelSlideProps) {
  // Must stay above the early return: the same slide changes distance as the user swipes, and
  // React needs the same hooks at each render.
  const { binding, canCreate } = useContentRuntime();
  if (distance > 1) return <article aria-hidden className={page} />;
  const isCurrent = distance === 0;
  const { author } = reel;
  const name = author?.name || reel.creator_name || 'Profilo';
  // Contact is offered to someone who may create and is not the Reel's owner; even then
  // `reelAuthorContext` can yield nothing, and the button is left out.
  const isStranger = canCreate && !isOwnReel(reel, binding.scope);
  const contact = isStranger ? reelAuthorContext(reel) : null;
  // The cover comes first in the markup, so the current media is laid over it. Neighbours are
  // hidden from assistive technology, and their details are `inert`, so focus cannot enter a page
  // off screen.
  return (
    <article aria-label={reelTitle(reel)} aria-hidden={!isCurrent} className={page}>
      {reel.media_ids?.[1] && <StoryMedia story={reel} kind="reel" thumbnail />}
      {isCurrent && <ReelMedia reel={reel} muted={muted} />}
      <div className="ql-ephemeral-shade" />
      <div
        inert={!isCurrent}
        className="ql-safe-bottom pointer-events-none absolute inset-x-0 bottom-2 flex items-end gap-3 pr-3 pl-4"
      >
        <div className="flex min-w-0 grow flex-col items-start gap-2.5">
          <div className="flex max-w-full items-center gap-2.5">
            <AvatarImage
              identity={author}
              src={author?.avatar || author?.avatar_url}
              name={name}
              type={reel.author_context_type}
            />
            <p className="min-w-0">
              <span className="block truncate font-semibold">{name}</span>
              <span className="block truncate text-xs opacity-85">{reelAuthorLine(reel)}</span>
            </p>
          </div>
          <h3 className="line-clamp-3 text-lg font-bold wrap-anywhere">{reelTitle(reel)}</h3>
          {author?.location && (
            <p className="-mt-1 flex items-center gap-1 text-xs opacity-85">
              <PlaceIcon className="size-3.5" /> {author.location}
            </p>
          )}
          {contact && <ReelContactButton author={contact} isCurrent={isCurrent} />}
        </div>
        {children}
      </div>
    </article>
  );
}

const fill = 'absolute inset-0 size-full object-cover';

function ReelMedia({ reel, muted }: { reel: FlashReelRecord; muted: boolean }) {
  const { url, type, failed, isGone, renew, onError } = useEphemeralMediaUrl(reel, {
    kind: 'reel',
  });
  // Lives here and not in `ReelVideo`, so its value outlasts the player when that is unmounted,
  // for example while no address is at hand.
  const placeRef = useRef(0);
  // The creator's preview has no files yet, and brings its own address.
  const address = url ?? reel.media?.src;
  // An address wins over a failure: the failure panel appears only when there is nothing to show.
  // With neither, the slide waits.
  if (!address && !failed) return <MediaWaiting />;
  if (!address) return <MediaFailure isGone={isGone} onRetry={() => void renew()} />;
  return type === 'image' ? (
    <img src={address} alt={reelTitle(reel)} className={fill} onError={onError} />
  ) : (
    <ReelVideo url={address} renew={renew} muted={muted} placeRef={placeRef} />
  );
}

interface ReelVideoProps {
  url: string;
  renew(): Promise<unknown>;
  muted: boolean;
  placeRef: RefObject<number>;
}

function ReelVideo({ url, renew, muted, placeRef }: ReelVideoProps) {
  const { mediaEnabled } = useContentRuntime();
  const video = useRef<HTMLVideoElement>(null);
  // Governs the waiting panel. A `waiting` event during a seek leaves it as it is; otherwise the
  // panel shows until the video can play again.
  const [isReady, setReady] = useState(false);
  // `source` is spread onto the video element, and its `src` may be missing, so the effect below
  // checks it before playing.
  const { source, hasFailed } = useMediaSource(url, renew, placeRef);
  // Toggling the sound or receiving another address runs the cleanup first, so the video pauses
  // and is then started again with the new values.
  useEffect(() => {
    // The video element is rendered in every state of this component, so the ref is set by the
    // time an effect runs.
    const player = video.current!;
    if (!mediaEnabled || !source.src) return undefined;
    // Set before `play()`, because browsers commonly refuse to start a video with sound without a
    // user gesture.
    player.muted = muted;
    // `play()` rejects when the browser refuses or when a pause interrupts it, as the cleanup can.
    // Without the catch that would be an unhandled rejection.
    player.play().catch(() => {});
    return () => player.pause();
  }, [mediaEnabled, muted, source.src]);
  return (
    <>
      {/* oxlint-disable-next-line jsx-a11y/media-has-caption */}
      <video
        {...source}
        ref={video}
        loop
        playsInline
        disablePictureInPicture
        preload="auto"
        className={fill}
        // At the end of every round it waits a moment for its beginning.
        onWaiting={({ currentTarget }) => currentTarget.seeking || setReady(false)}
        onCanPlay={() => setReady(true)}
        onPlaying={() => setReady(true)}
      />
      {hasFailed ? <MediaFailure onRetry={() => void renew()} /> : !isReady && <MediaWaiting />}
    </>
  );
}
