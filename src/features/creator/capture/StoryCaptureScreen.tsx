/*
 * Lays the camera's controls over its live picture. It keeps no capture state of its own: what it
 * shows comes in as props, and each press goes back through a callback. The flip alone takes a
 * detour through useCameraFlip, which also gives the swipe handlers and tells when a flip is under
 * way. The layers are stacked by their order in the markup: picture, swipe area, camera message,
 * cover, then the controls.
 */
import type { Ref } from 'react';
import { ViewerButton } from '#features/ephemeral/presentation/ViewerPanel.tsx';
import { cx } from '#ui/cx.ts';
import { BusyIcon, CameraIcon, CloseIcon, FlashIcon } from '#ui/icons.ts';
import type { FlashMode } from './capture.records.ts';
import { DraftsButton } from './DraftsButton.tsx';
import { CaptureToolbar, type CaptureToolbarProps } from './CaptureToolbar.tsx';
import { ShutterButton } from './ShutterButton.tsx';
import { useCameraFlip } from './useCameraFlip.ts';

/**
 * One props object serves the whole screen: TopBar and CaptureToolbar get it spread whole, so a
 * field added here reaches both.
 */
export interface StoryCaptureScreenProps extends CaptureToolbarProps {
  videoRef: Ref<HTMLVideoElement>;
  /**
   * Covers the picture on its own account; a flip under way does so too, whatever this says.
   */
  showTransitionCover: boolean;
  /** Set while there is no live picture because the camera failed. */
  cameraError?: unknown;
  /**
   * Only its presence counts here: with a draft the drafts button takes the place of the title.
   */
  serverDraft?: object | null;
  onOpenDrafts(): void;
  onClose(): void;
  flashMode: FlashMode;
  setFlashMode(mode: FlashMode): void;
  progress: number;
  onCapturePhoto(): void;
  onStartRecording(): void;
  onStopRecording(): void;
}

/**
 * A press moves one step round the ring: off, auto, on, and off again. The const assertion keeps
 * each next a literal, which setFlashMode needs for its type.
 */
const flashModes = {
  off: { label: 'Off', next: 'auto' },
  auto: { label: 'Auto', next: 'on' },
  on: { label: 'On', next: 'off' },
} as const;

/**
 * Keyed by the looks of ShutterButton. The label is the button's accessible name, while the
 * caption under it is hidden from screen readers, so the two are not read out together.
 */
const shutters = {
  photo: { label: 'Scatta foto', caption: 'Foto' },
  video: { label: 'Registra video', caption: 'REC' },
  recording: { label: 'Stop', caption: 'Stop' },
} as const;

/** The first step of a story in a browser: the live picture and what takes it. */
export function StoryCaptureScreen(props: StoryCaptureScreenProps) {
  const { videoRef, showTransitionCover, cameraError, isRecording, captureMode, progress } = props;
  // This flip is handed to the toolbar after the spread props and so replaces their onFlip. Put
  // before the spread, it would be overwritten and the button would bypass the hook.
  const { isFlipping, flip, swipe } = useCameraFlip(props.onFlip, isRecording);
  const isCovered = showTransitionCover || isFlipping;
  // A running recording outranks the mode: with captureMode still 'video' the look is 'recording',
  // and the next press stops instead of starting.
  const look = isRecording ? 'recording' : captureMode;

  return (
    <div data-swipe-ignore className="ql-ephemeral-frame dark text-white">
      <video
        ref={videoRef}
        muted
        playsInline
        autoPlay
        className="pointer-events-none absolute inset-0 size-full object-cover"
      />
      <div {...swipe} className="absolute inset-0 touch-pan-y" />
      {Boolean(cameraError) && <NoCamera />}
      <div
        aria-hidden
        className={cx(
          'pointer-events-none absolute inset-0 grid place-items-center bg-black/55 backdrop-blur-scrim transition-all duration-200',
          !isCovered && 'invisible opacity-0',
        )}
      >
        <span className="grid size-16 place-items-center rounded-full bg-white/15">
          <BusyIcon className={cx('size-7', isCovered && 'animate-spin')} />
        </span>
      </div>
      <TopBar {...props} />
      <CaptureToolbar {...props} onFlip={flip} />
      <div className="pointer-events-none absolute inset-x-0 bottom-[calc(var(--quillorant-safe-bottom)+154px)] flex justify-center">
        <ShutterButton
          look={look}
          progress={progress}
          label={shutters[look].label}
          onPhoto={props.onCapturePhoto}
          onStart={props.onStartRecording}
          onStop={props.onStopRecording}
        />
        <span
          aria-hidden
          className="absolute top-full mt-2 rounded-full bg-black/40 px-2.5 py-1 text-xs font-semibold"
        >
          {shutters[look].caption}
        </span>
      </div>
    </div>
  );
}

/**
 * Equal outer columns keep the middle item centred although the close and flash buttons differ in
 * width. The flash button only asks for the next mode; its icon and label change once the parent
 * passes the new flashMode down.
 */
function TopBar(props: StoryCaptureScreenProps) {
  const { serverDraft, flashMode, isRecording } = props;
  return (
    <header className="ql-safe-top pointer-events-none absolute inset-x-3 top-3 grid grid-cols-[1fr_auto_1fr] items-center justify-items-start">
      <ViewerButton icon={CloseIcon} label="Chiudi creator story" onClick={props.onClose} />
      {serverDraft ? (
        <DraftsButton disabled={isRecording} onClick={props.onOpenDrafts} />
      ) : (
        <span className="text-base font-semibold opacity-80">Story</span>
      )}
      <button
        type="button"
        aria-label={`Flash ${flashMode}`}
        className="ql-press ql-ephemeral-control gap-1.5 justify-self-end px-3.5"
        onClick={() => props.setFlashMode(flashModes[flashMode].next)}
      >
        <FlashIcon className={cx('size-4.5', flashMode !== 'off' && 'fill-current')} />
        {flashModes[flashMode].label}
      </button>
    </header>
  );
}

/** The toast passes; a black screen would then explain nothing. */
function NoCamera() {
  // It lies above the swipe area, so it lets touches through: a swipe that begins on the text
  // still reaches the handlers below.
  return (
    <p className="pointer-events-none absolute inset-x-10 top-1/3 flex flex-col items-center gap-3 text-center text-balance opacity-80">
      <CameraIcon className="size-8" />
      Consenti l’uso della fotocamera, oppure scegli una foto o un video dalla galleria.
    </p>
  );
}
