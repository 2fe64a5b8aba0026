/*
 * Shows one story and runs the clock that decides when it is over. Once the picture or video has
 * loaded, a frame loop adds the elapsed time to `progress` and reports it; at 1 the story counts
 * as ended, and `onEnd` follows after a short delay. A video that stalls stops the clock, and one
 * that is loaded anew is moved to where the clock stands. Neither the progress nor the ended state
 * is ever reset, so each story needs its own mounted slide.
 */
import { type CSSProperties, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useMediaSource } from '#core/hooks/useMediaSource.ts';
import { isPageSeen } from '#core/page/windowEvents.ts';
import type { Story } from '../adapter/content.records.ts';
import { PublishedStoryOverlays } from '../presentation/PublishedStoryOverlays.tsx';
import { StoryCaption } from '../presentation/StoryCaption.tsx';
import { storyMediaStyle } from '../presentation/storyFilters.records.ts';
import { MediaFailure, MediaWaiting } from '../presentation/ViewerPanel.tsx';
import { useEphemeralMediaUrl } from '../runtime/useEphemeralMediaUrl.ts';
import { storyDisplayMs } from './storyPlayback.records.ts';

interface StorySlideProps {
  story: Story;
  isPlaying: boolean;
  /** From 0 to 1, at every animation frame. */
  onProgress(progress: number): void;
  /** Its picture is there, or its video moves: music keeps time with it. */
  onShown(isShown: boolean): void;
  /** It has been on screen long enough to count as viewed. */
  onSeen(): void;
  onEnd(): void;
}

const viewDelayMs = 700;
const endDelayMs = 120;

/** One story with its clock, which runs only while its file can be shown. */
export function StorySlide(props: StorySlideProps) {
  const { story, isPlaying } = props;
  const { url, type, failed, isGone, renew, onError } = useEphemeralMediaUrl(story);
  const [videoSeconds, setVideoSeconds] = useState<number | null>(null);
  const [hasEnded, setEnded] = useState(false);
  const [hasLoaded, setLoaded] = useState(false);
  // Without an address there is no file on screen, so the next one has to prove again that it has
  // loaded before the clock goes on.
  if (!url && hasLoaded) setLoaded(false);
  const [isStalled, setStalled] = useState(false);
  const isShown = hasLoaded && !isStalled;
  // A ref, because it changes at every frame and must not cause a render; it also outlives the
  // effect below, so a pause does not lose the place.
  const progress = useRef(0);
  // As effect events the callbacks are always the newest ones without being dependencies, so a
  // parent that renders with new functions restarts neither the clock nor the timers.
  const onProgress = useEffectEvent(props.onProgress);
  const onShown = useEffectEvent(props.onShown);
  const onSeen = useEffectEvent(props.onSeen);
  const onEnd = useEffectEvent(props.onEnd);
  // A new length, such as the one a video reports, changes only the pace: the fraction already
  // played is kept.
  const displayMs = storyDisplayMs(story, videoSeconds);

  useEffect(() => {
    onShown(isShown);
  }, [isShown]);

  useEffect(() => {
    if (!isPlaying || !isShown || hasEnded) return undefined;
    let last = performance.now();
    let frame = requestAnimationFrame(function advance() {
      const now = performance.now();
      // Each frame adds its share of the whole: 16 ms of 5000 add 0.0032. While the page is not
      // seen nothing is added, yet `last` still moves on, so the hidden time is not made up in one
      // leap.
      if (isPageSeen()) progress.current = Math.min(1, progress.current + (now - last) / displayMs);
      last = now;
      onProgress(progress.current);
      if (progress.current < 1) frame = requestAnimationFrame(advance);
      else setEnded(true);
    });
    return () => cancelAnimationFrame(frame);
  }, [isPlaying, isShown, hasEnded, displayMs]);

  useEffect(() => {
    if (!hasEnded || !isPlaying) return undefined;
    // A video can end before the clock reaches 1, so the bar is filled here. A hold during the
    // delay clears the timer, and release starts it again.
    onProgress(1);
    const timer = setTimeout(() => onEnd(), endDelayMs);
    return () => clearTimeout(timer);
  }, [hasEnded, isPlaying]);

  // This timer runs from loading and not from the clock, so holding the story does not stop it.
  // Leaving or losing the address within 700 ms cancels it, and a file that loads again starts it
  // again, so `onSeen` can come more than once.
  useEffect(() => {
    if (!hasLoaded) return undefined;
    const timer = setTimeout(() => onSeen(), viewDelayMs);
    return () => clearTimeout(timer);
  }, [hasLoaded]);

  const style = storyMediaStyle(story.filter_id, story.media_transform.scale);
  return (
    <div className="ql-ephemeral-slide" data-type={type}>
      <div className="relative min-h-0 grow overflow-hidden">
        {url &&
          (type === 'video' ? (
            <StoryVideo
              {...{ url, renew, style, isStalled }}
              getSecondsPlayed={() => (progress.current * displayMs) / 1000}
              onStalled={setStalled}
              onLoaded={setLoaded}
              onMeasured={setVideoSeconds}
              onEnded={() => isPlaying && setEnded(true)}
            />
          ) : (
            <img
              src={url}
              alt="Story"
              draggable={false}
              className="size-full object-cover"
              style={style}
              onLoad={() => setLoaded(true)}
              onError={onError}
            />
          ))}
        <div className="ql-ephemeral-shade" />
        {hasLoaded && <PublishedStoryOverlays overlays={story.overlays} />}
        {failed ? (
          <MediaFailure isGone={isGone} onRetry={() => void renew()} />
        ) : (
          !hasLoaded && !(url && type === 'video') && <MediaWaiting />
        )}
      </div>
      <StoryCaption>{story.caption}</StoryCaption>
    </div>
  );
}

interface StoryVideoProps {
  url: string;
  renew(): Promise<unknown>;
  style: CSSProperties;
  isStalled: boolean;
  /** A page that was hidden gets the file anew, and it goes on where its clock stands. */
  getSecondsPlayed(): number;
  /** It waits for data, or was interrupted: a clock that went on would cut off its end. */
  onStalled(isStalled: boolean): void;
  onLoaded(isLoaded: boolean): void;
  onMeasured(seconds: number): void;
  onEnded(): void;
}

/** A browser that refuses sound before a touch still plays the picture. */
function playAloud(video: HTMLVideoElement | null): void {
  // `play` on a video that has ended would start it from the beginning.
  if (!video || video.ended) return;
  video.muted = false;
  video.play().catch(() => {
    video.muted = true;
    // The refusal arrives later, when the element may already have left the page.
    if (video.isConnected) video.play().catch(() => {});
  });
}

function StoryVideo(props: StoryVideoProps) {
  const { url, renew, style, isStalled, onStalled, onLoaded, onMeasured, onEnded } = props;
  const video = useRef<HTMLVideoElement>(null);
  const [hasData, setHasData] = useState(false);
  const { source, hasFailed } = useMediaSource(url, renew);
  // A touch anywhere is the chance to turn on sound that was refused at the start. Capturing hears
  // it even if a handler further in stops the event, and one signal removes the listeners
  // together.
  useEffect(() => {
    const listening = new AbortController();
    for (const press of ['pointerdown', 'touchend']) {
      const options = { capture: true, signal: listening.signal };
      document.addEventListener(press, () => playAloud(video.current), options);
    }
    return () => listening.abort();
  }, []);

  // Loading is kept in two places: here for the waiting sign, and in the slide for its clock.
  function tellLoaded(isLoaded: boolean): void {
    setHasData(isLoaded);
    onLoaded(isLoaded);
  }

  // Browsers also fire `pause` when a video ends, so `onPause` looks at `ended` first; taken for a
  // stall, the end would bring up the waiting sign.
  return (
    <>
      {/* oxlint-disable-next-line jsx-a11y/media-has-caption */}
      <video
        {...source}
        ref={video}
        autoPlay
        playsInline
        disablePictureInPicture
        preload="auto"
        className="size-full object-cover"
        style={style}
        onDurationChange={({ currentTarget }) => onMeasured(currentTarget.duration)}
        onLoadedMetadata={(event) => {
          const video = event.currentTarget;
          source.onLoadedMetadata(event);
          // Only a video still at 0 is moved, which respects a position set by the handler just
          // called. A clock at 0.5 of 8000 ms asks for second 4; in a video of 3 seconds the
          // remainder makes that 1. `|| 0` catches NaN, which `currentTime` refuses with an
          // exception.
          if (!video.currentTime)
            video.currentTime = props.getSecondsPlayed() % video.duration || 0;
          playAloud(video);
        }}
        onLoadedData={() => tellLoaded(true)}
        onWaiting={() => onStalled(true)}
        onPause={({ currentTarget }) => currentTarget.ended || onStalled(true)}
        onCanPlay={() => onStalled(false)}
        onPlaying={() => onStalled(false)}
        onError={(event) => {
          // The clock has to stop before the new file is sought, or the story would run on without
          // a picture.
          tellLoaded(false);
          void source.onError(event);
        }}
        onEnded={onEnded}
      />
      {hasFailed ? (
        <MediaFailure onRetry={() => void renew()} />
      ) : (
        (!hasData || isStalled) && <MediaWaiting />
      )}
    </>
  );
}
