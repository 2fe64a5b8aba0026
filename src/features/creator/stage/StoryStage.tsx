/*
 * Renders the media, a layer for texts, a layer for stickers, the sound button, the bin and the
 * caption. Selection, overlays and playback come from the parent through props; only the muted
 * flag lives here. A primary press that reaches the stage clears the selection, so overlays and
 * the sound button stop their own presses from bubbling.
 */
import { type RefObject, useEffect, useRef, useState } from 'react';
import { StoryCaption } from '#features/ephemeral/presentation/StoryCaption.tsx';
import { storyMediaStyle } from '#features/ephemeral/presentation/storyFilters.records.ts';
import { ViewerButton } from '#features/ephemeral/presentation/ViewerPanel.tsx';
import { SoundOffIcon, SoundOnIcon } from '#ui/icons.ts';
import type { BinState, OverlayActions } from './overlayGesture.controller.ts';
import type { EditorOverlay } from './overlays.records.ts';
import { OverlayTrashZone, OverlayView } from './OverlayView.tsx';
import type { StageMediaElement } from './StoryFilterPanel.tsx';

interface StoryStageProps {
  media: { url: string; mediaType: 'image' | 'video' };
  /**
   * Owned by the parent and filled here with whichever element is rendered, the image or the
   * video.
   */
  mediaRef: RefObject<StageMediaElement | null>;
  filterId: string;
  scale: number;
  caption: string;
  overlays: readonly EditorOverlay[];
  /**
   * Null when nothing is selected; otherwise compared with each overlay's id.
   */
  selectedId: string | null;
  bin: BinState;
  /** A video rests while this is false. */
  playing: boolean;
  actions: OverlayActions;
  onMediaError(): void;
}

/** The photo or video with its texts and stickers. Keyed by the media, so a new video is silent. */
export function StoryStage(props: StoryStageProps) {
  const { media, mediaRef, overlays, selectedId, playing, actions } = props;
  const stage = useRef<HTMLDivElement>(null);
  // Browsers commonly let a video start without a press only if it is silent.
  const [muted, setMuted] = useState(true);
  const isVideo = media.mediaType === 'video';

  useEffect(() => {
    const element = stage.current!;
    // React's touch listeners are passive, and could stop neither zoom nor pull-to-refresh.
    const hold = (event: TouchEvent) => {
      // Keeps the move from listeners on ancestors. Overlay dragging uses pointer events and is
      // not affected by this.
      event.stopPropagation();
      // Once the browser has begun a scroll the event can no longer be cancelled, and trying would
      // only log a warning.
      if (event.cancelable) event.preventDefault();
    };
    element.addEventListener('touchmove', hold, { passive: false });
    // Removal needs the same function object, which is why hold is a constant inside the effect.
    return () => element.removeEventListener('touchmove', hold);
  }, []);

  useEffect(() => {
    const video = mediaRef.current;
    // The ref is filled before effects run, but for a photo it holds an image, which has no play
    // or pause.
    if (!isVideo || !video) return;
    // play() rejects when the browser refuses it or when a pause interrupts it. Neither is an
    // error for the user, and without the catch it would be an unhandled rejection.
    if (playing) video.play().catch(() => {});
    else video.pause();
  }, [isVideo, mediaRef, playing]);

  // Shared by both branches, so filter, scale and error handling are the same for a photo and a
  // video.
  const picture = {
    ref: mediaRef,
    src: media.url,
    className: 'size-full object-cover',
    style: storyMediaStyle(props.filterId, props.scale),
    onError: props.onMediaError,
  };
  return (
    <div className="absolute inset-0 flex flex-col">
      <div
        ref={stage}
        data-story-stage
        className="ql-creator-stage"
        onPointerDown={({ isPrimary }) => isPrimary && actions.select(null)}
      >
        {isVideo ? (
          // oxlint-disable-next-line jsx-a11y/media-has-caption
          <video
            {...picture}
            muted={muted}
            loop
            playsInline
            preload="auto"
            disablePictureInPicture
          />
        ) : (
          <img {...picture} alt="story" draggable={false} />
        )}
        <div className="ql-creator-stage-shade" />
        {(['text', 'sticker'] as const).map((type) => (
          <div key={type} className="ql-creator-layer">
            {overlays
              .filter((overlay) => overlay.type === type)
              .map((overlay) => (
                <OverlayView
                  key={overlay.id}
                  {...{ overlay, actions }}
                  selected={overlay.id === selectedId}
                />
              ))}
          </div>
        ))}
        {isVideo && (
          <ViewerButton
            icon={muted ? SoundOffIcon : SoundOnIcon}
            label={muted ? 'Attiva audio video' : 'Disattiva audio video'}
            className="ql-creator-sound"
            onPointerDown={(event) => event.stopPropagation()}
            onClick={() => {
              setMuted(!muted);
              // Here muted is still the value from before the press, so true means that sound is
              // being turned on. Calling play inside the press gives the browser the user gesture
              // it may ask for with sound, and starts a video whose earlier play was refused.
              if (muted) mediaRef.current?.play().catch(() => {});
            }}
          />
        )}
        <OverlayTrashZone bin={props.bin} />
      </div>
      <StoryCaption>{props.caption}</StoryCaption>
    </div>
  );
}
