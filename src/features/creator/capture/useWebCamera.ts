/*
 * Joins a camera stream and a shutter into one hook for a screen with a live picture. The stream
 * controller gets the shared videoRef, an effect starts and stops it, and the shutter takes photos
 * from the same element and records the controller's stream. Switching the camera only changes
 * facing; the effect then stops the old stream and starts one with the new constraints.
 */
import { useEffect, useState } from 'react';
import { useController } from '#core/hooks/useController.ts';
import { useStable } from '#core/hooks/useStable.ts';
import { type CameraState, createCameraStream } from './cameraStream.controller.ts';
import {
  type CapturedMedia,
  constraintLadder,
  type Facing,
  oppositeFacing,
} from './capture.records.ts';
import { createShutter, type Shutter, type ShutterState } from './shutter.controller.ts';

interface WebCameraSettings {
  enabled?: boolean;
  autoStart?: boolean;
  initialFacing?: Facing;
  /** Asks for the microphone too. */
  audio?: boolean;
  aspectRatio?: string;
  maxDurationMs?: number;
  maxFileBytes?: number;
  onCapture?(media: CapturedMedia): void;
  onRecordingComplete?(media: CapturedMedia): void;
}

/** The browser's camera for a screen that renders `<video ref={videoRef}>`. */
export function useWebCamera(settings: WebCameraSettings = {}) {
  const { enabled = true, autoStart = true, initialFacing = 'user', audio = false } = settings;
  const { aspectRatio = '9:16', maxDurationMs = 15_000, maxFileBytes = 70 * 1024 ** 2 } = settings;
  const [facing, setFacing] = useState(initialFacing);
  // One object for the component's whole life, because the stream controller receives it at
  // creation.
  const [videoRef] = useState<{ current: HTMLVideoElement | null }>({ current: null });
  const receivers = useStable({
    // The wrappers exist even when the screen passes no callback, so the shutter can call them
    // without checking.
    onCapture: (media: CapturedMedia) => settings.onCapture?.(media),
    onRecordingComplete: (media: CapturedMedia) => settings.onRecordingComplete?.(media),
  });
  const [picture, camera] = useController<CameraState, ReturnType<typeof createCameraStream>>(
    () => createCameraStream(videoRef),
    'camera',
  );
  const [recording, shutter] = useController<ShutterState, Shutter>(
    () => createShutter({ aspectRatio, maxDurationMs, maxFileBytes, ...receivers }),
    [aspectRatio, maxDurationMs, maxFileBytes].join(),
  );

  useEffect(() => {
    if (enabled && autoStart) void camera.start(constraintLadder(facing, audio));
    // Runs on unmount and before each restart, so the old stream is told to stop before the next
    // start.
    return camera.stop;
  }, [camera, enabled, autoStart, facing, audio]);

  const operations = useStable({
    // Resolves to false without touching the camera when the hook is disabled.
    startCamera: async () => enabled && camera.start(constraintLadder(facing, audio)),
    stopCamera: camera.stop,
    switchCamera: () => setFacing(oppositeFacing),
    capturePhoto: () => shutter.capturePhoto(videoRef.current),
    startRecording: () => shutter.startRecording(camera.stream()),
    stopRecording: shutter.stopRecording,
  });
  const showTransitionCover = picture.cameraStarting;
  return { ...picture, ...recording, ...operations, videoRef, facing, showTransitionCover };
}
