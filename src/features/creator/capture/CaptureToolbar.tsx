/*
 * Draws the bar at the bottom of the capture screen: the gallery button with a preview, the switch
 * between photo and video, and the button that flips the camera. It holds no capture state: mode
 * and preview come in as props, and presses go back through callbacks. One fieldset surrounds it
 * all, so `isRecording` disables the controls inside in a single place.
 */
import { type ChangeEvent, useRef, useState } from 'react';
import { ViewerButton } from '#features/ephemeral/presentation/ViewerPanel.tsx';
import { cx } from '#ui/cx.ts';
import { FlipCameraIcon, ImageIcon } from '#ui/icons.ts';
import { StillVideo } from '#ui/surfaces/StillVideo.tsx';
import type { CaptureMode } from './capture.records.ts';

export interface CaptureToolbarProps {
  /**
   * A URL; when it is missing, null or empty, the button shows an icon instead.
   */
  lastPickedThumb?: string | null;
  onPickFile(change: ChangeEvent<HTMLInputElement>): void;
  /** For a phone's own gallery, in the place of the browser's file picker. */
  onOpenGallery?(): void;
  onFlip(): void;
  captureMode: CaptureMode;
  setCaptureMode(mode: CaptureMode): void;
  /** Each of these controls would cut a recording short. */
  isRecording: boolean;
}

const modes = [
  { mode: 'photo', label: 'Foto', chosen: 'bg-white text-black' },
  { mode: 'video', label: 'Video', chosen: 'bg-danger-fill' },
] as const;

export function CaptureToolbar(props: CaptureToolbarProps) {
  const { lastPickedThumb: thumb, onOpenGallery, captureMode } = props;
  // The hidden file input, clicked from code by the gallery button when there is no
  // `onOpenGallery`.
  const input = useRef<HTMLInputElement>(null);
  return (
    <fieldset
      disabled={props.isRecording}
      className="absolute inset-x-0 bottom-0 flex min-w-0 items-center justify-between rounded-t-xl bg-black/55 px-6 pt-5 pb-[calc(var(--quillorant-safe-bottom)+18px)] backdrop-blur-glass transition-opacity disabled:opacity-40"
    >
      <input
        ref={input}
        type="file"
        accept="image/*,video/*"
        hidden
        onChange={(change) => {
          // The receiver must take the files out during this call, since clearing the value below
          // also empties the input's file list.
          props.onPickFile(change);
          // Or the same file could not be chosen twice.
          change.target.value = '';
        }}
      />
      <button
        type="button"
        aria-label="Apri galleria"
        className="ql-press relative grid size-11 place-items-center overflow-hidden rounded-md bg-white/15"
        onClick={() => (onOpenGallery ? onOpenGallery() : input.current?.click())}
      >
        {thumb ? <Thumbnail key={thumb} url={thumb} /> : <ImageIcon />}
      </button>
      <div className="flex rounded-full bg-white/15 p-1">
        {modes.map(({ mode, label, chosen }) => (
          <button
            key={mode}
            type="button"
            aria-pressed={mode === captureMode}
            className={cx(
              'ql-reach h-9 rounded-full px-5 font-semibold transition-colors',
              mode === captureMode && chosen,
            )}
            onClick={() => props.setCaptureMode(mode)}
          >
            {label}
          </button>
        ))}
      </div>
      <ViewerButton
        icon={FlipCameraIcon}
        label="Cambia fotocamera"
        className="bg-white/15"
        onClick={props.onFlip}
      />
    </fieldset>
  );
}

/** An object URL does not say what it holds: what is no picture is a video. */
function Thumbnail({ url }: { url: string }) {
  // The toolbar uses the URL as key, so a new preview starts again as a picture. Without that key,
  // a picture picked after a video would still be drawn as a video.
  const [isVideo, setVideo] = useState(false);
  const look = 'absolute inset-0 size-full object-cover brightness-85';
  if (isVideo) return <StillVideo src={url} className={look} />;
  // The failed load is the test itself: it switches to the video once, and nothing switches back
  // for this URL. The empty `alt` is enough, as the button has its own label.
  return <img src={url} alt="" className={look} onError={() => setVideo(true)} />;
}
