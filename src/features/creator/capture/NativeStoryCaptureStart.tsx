/*
 * Opens the camera for a photo as soon as the screen is shown, if the permission is already
 * granted, and otherwise offers photo, video or gallery. One effect checks the permission, waits
 * for the capture and looks at its outcome, while `isOpening` keeps the waiting notice up. The
 * notice gives way to the choices unless the capture succeeds; after a success it stays until the
 * owner replaces this screen.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { nativePlatform } from '#core/native/platform.ts';
import { ViewerButton } from '#features/ephemeral/presentation/ViewerPanel.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { BusyIcon, CameraIcon, CloseIcon, ImageIcon, VideoIcon } from '#ui/icons.ts';
import { DraftsButton } from './DraftsButton.tsx';
import type { CaptureMode, NativeCaptureOutcome } from './capture.records.ts';
import { checkCameraPermissions } from './nativeCamera.adapter.ts';

interface NativeStoryCaptureStartProps {
  /** There is a saved story to go on with. */
  hasDraft: boolean;
  onOpenDrafts(): void;
  onClose(): void;
  /**
   * The status `success` keeps the waiting notice after the first capture, and any other brings
   * the choices. Captures started from the buttons have their outcome ignored here.
   */
  onCapture(mode: CaptureMode): Promise<NativeCaptureOutcome>;
  onOpenGallery(): void;
}

/** The first step of a story in the phone's application: straight to its camera, if that is allowed. */
export function NativeStoryCaptureStart(props: NativeStoryCaptureStartProps) {
  // Starts as true so that the choices do not flash up before the permission is known.
  const [isOpening, setOpening] = useState(true);
  const [isAllowed, setAllowed] = useState(false);
  // Calls the `onCapture` of the latest render without being a dependency of the effect, so a new
  // callback from the parent does not open the camera again.
  const capture = useEffectEvent(() => props.onCapture('photo'));

  useEffect(() => {
    // Belongs to one run of the effect. When React's strict mode runs effects twice in
    // development, the first run is already stopped when its permission check returns, so only the
    // second opens the camera.
    let isShown = true;
    async function openCamera(): Promise<void> {
      const { camera } = await checkCameraPermissions();
      // The screen may be closed during the check, and the camera must not open after that.
      if (!isShown) return;
      setAllowed(camera === 'granted');
      // Without the permission the outcome is null, whose missing status differs from `success`
      // and so leads to the choices.
      const outcome = camera === 'granted' ? await capture() : null;
      // Whoever closes the camera may want a video, or something of their gallery.
      if (isShown && outcome?.status !== 'success') setOpening(false);
    }
    // A failed check or capture ends at the choices too; otherwise the waiting notice would never
    // go away.
    openCamera().catch(() => setOpening(false));
    return () => {
      // Stops what would follow, but does not close a camera that is already open.
      isShown = false;
    };
  }, []);

  return (
    <div className="ql-ephemeral-frame dark grid place-items-center text-white">
      <header className="ql-safe-top absolute inset-x-3 top-3 grid grid-cols-[1fr_auto_1fr] items-center justify-items-start">
        <ViewerButton
          icon={CloseIcon}
          label="Chiudi creator Story"
          className="bg-white/15"
          onClick={props.onClose}
        />
        {props.hasDraft ? (
          <DraftsButton onClick={props.onOpenDrafts} />
        ) : (
          <span className="text-base font-semibold opacity-80">Crea Story</span>
        )}
      </header>
      {isOpening ? (
        <p role="status" className="flex flex-col items-center gap-3 font-semibold">
          <BusyIcon className="size-8 animate-spin" />
          Apertura fotocamera…
        </p>
      ) : (
        <Choices {...props} isAllowed={isAllowed} />
      )}
    </div>
  );
}

/**
 * A missing permission changes only the heading and the explanation: the buttons are the same and
 * call the same callbacks in both cases.
 */
function Choices(props: NativeStoryCaptureStartProps & { isAllowed: boolean }) {
  const { onCapture, onOpenGallery, isAllowed } = props;
  const system = nativePlatform() === 'android' ? 'Android' : 'iOS';
  return (
    <div className="flex max-w-sm flex-col items-center gap-3 px-8 text-center">
      <span className="grid size-18 place-items-center rounded-full bg-sky-tint text-sky-ink">
        <CameraIcon className="size-8" />
      </span>
      <h1 className="text-xl font-bold">
        {isAllowed ? 'Crea la Story' : 'Autorizza e crea la Story'}
      </h1>
      <p className="text-balance text-muted">
        {isAllowed
          ? 'Scegli cosa vuoi creare.'
          : `Scegli cosa vuoi creare: ${system} richiederà soltanto il permesso necessario.`}
      </p>
      <div className="mt-4 grid w-full grid-cols-2 gap-3">
        <Button variant="filled" icon={CameraIcon} onClick={() => void onCapture('photo')}>
          Foto
        </Button>
        <Button icon={VideoIcon} onClick={() => void onCapture('video')}>
          Video
        </Button>
        <Button icon={ImageIcon} className="col-span-2" onClick={() => onOpenGallery()}>
          Apri galleria
        </Button>
      </div>
    </div>
  );
}
