/*
 * Gets a photo or a video from the camera or the gallery and hands it to the story editor. In the
 * native app the phone's own camera delivers a file, which is checked here for size and length; in
 * a browser a live camera runs in the page and gets its limits beforehand. Either way a capture
 * ends in `editor.onCaptureDone` and a picked file in `editor.onPickFile`. The parent hears
 * through `onReady` when it can reveal the step, and through `onFilming` when a capture must not
 * be interrupted.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { useIsShown } from '#core/hooks/useIsShown.ts';
import type { CaptureMode, FlashMode, NativeCaptureOutcome } from '../capture/capture.records.ts';
import {
  captureNativePhoto,
  isNativeApp,
  pickNativeMedia,
  recordNativeVideo,
} from '../capture/nativeCamera.adapter.ts';
import { useUnsavedPage } from '#ui/forms/useUnsavedGuard.ts';
import { captureErrorText, isCameraCancellation } from '../capture/nativeMedia.records.ts';
import { NativeStoryCaptureStart } from '../capture/NativeStoryCaptureStart.tsx';
import { StoryCaptureScreen } from '../capture/StoryCaptureScreen.tsx';
import { useWebCamera } from '../capture/useWebCamera.ts';
import {
  type StoryDraftRecord,
  storyImageMaxBytes,
  storyVideoMaxBytes,
  storyVideoMaxSeconds,
} from './story.records.ts';
import type { StoryEditor } from './storyEditor.controller.ts';

interface StoryCaptureStepProps {
  editor: StoryEditor;
  /** Whether the browser's camera may run. */
  enabled: boolean;
  serverDraft?: StoryDraftRecord;
  onOpenDrafts(): void;
  /** There is something to see: the live picture, or why there is none. */
  onReady(): void;
  /** From the first moment of a recording until the editor has it. */
  onFilming(isFilming: boolean): void;
  onClose(): void;
}

/**
 * Two components instead of one with branches, because each calls its own hooks: in the native app
 * the browser camera's hook never runs.
 */
export function StoryCaptureStep(props: StoryCaptureStepProps) {
  return isNativeApp() ? <NativeCapture {...props} /> : <WebCapture {...props} />;
}

function useReady(isReady: boolean, onReady: () => void): void {
  // The effect event calls the newest `onReady`, so a callback that is new at each render does not
  // make the effect run again.
  const tell = useEffectEvent(onReady);
  useEffect(() => {
    if (isReady) tell();
  }, [isReady]);
}

function WebCapture({ editor, enabled, serverDraft, ...props }: StoryCaptureStepProps) {
  const [captureMode, setCaptureMode] = useState<CaptureMode>('photo');
  const [flashMode, setFlashMode] = useState<FlashMode>('off');
  const camera = useWebCamera({
    enabled,
    audio: captureMode === 'video',
    maxDurationMs: storyVideoMaxSeconds * 1000,
    maxFileBytes: storyVideoMaxBytes,
    onCapture: editor.onCaptureDone,
    onRecordingComplete: editor.onCaptureDone,
  });
  // A camera error counts as ready too; otherwise the parent would wait for a picture that never
  // comes.
  useReady(camera.cameraReady || Boolean(camera.cameraError), props.onReady);
  // Filming lasts beyond the stop of the recording: while the film is still being delivered,
  // leaving would lose it just the same.
  const isFilming = camera.isRecording || camera.isDelivering === true;
  // Whoever closes the camera itself gives the film up.
  useUnsavedPage(enabled && isFilming, filmQuestion);
  // Taken out of `props` so that the effect below depends on the function alone, not on an object
  // that is new at each render.
  const { onFilming } = props;
  useEffect(() => {
    if (!isFilming) return undefined;
    onFilming(true);
    // The cleanup also runs when the component goes away in the middle of a recording, so the
    // parent is not left believing that filming goes on.
    return () => onFilming(false);
  }, [isFilming, onFilming]);
  return (
    <StoryCaptureScreen
      {...camera}
      {...{ captureMode, setCaptureMode, flashMode, setFlashMode, serverDraft }}
      lastPickedThumb={editor.lastPickedThumb()}
      onPickFile={editor.onPickFile}
      onOpenDrafts={props.onOpenDrafts}
      onClose={props.onClose}
      onFlip={camera.switchCamera}
      onCapturePhoto={camera.capturePhoto}
      onStartRecording={camera.startRecording}
      onStopRecording={camera.stopRecording}
    />
  );
}

const filmQuestion = {
  title: 'Stai girando un video. Vuoi uscire?',
  text: 'Quello che hai girato va perso.',
  confirm: 'Esci',
  cancel: 'Resta qui',
};

/** Whoever closes the phone's camera goes on in the creator. */
const onCancel = () => false;

function NativeCapture({ editor, serverDraft, onClose, ...props }: StoryCaptureStepProps) {
  useReady(true, props.onReady);
  const isShown = useIsShown();

  // Ends a failed capture. The alert appears only while this step is still shown; the outcome is
  // 'error' in both cases.
  function refuse(message: string): NativeCaptureOutcome {
    if (isShown.current) alert(message);
    return { status: 'error' };
  }

  async function capture(mode: CaptureMode): Promise<NativeCaptureOutcome> {
    const isVideo = mode === 'video';
    // Set for photos as well as videos, and taken back in `finally`, which runs after the editor
    // has received the file or the attempt has failed.
    props.onFilming(true);
    try {
      const open = isVideo ? recordNativeVideo : captureNativePhoto;
      const { file: blob, durationSec } = await open({ onCancel });
      // The phone's camera may return after this step is gone; the file is then dropped before the
      // editor hears of it.
      if (!isShown.current) return { status: 'empty' };
      // A file of exactly the limit passes; one byte more is refused.
      if (blob.size > (isVideo ? storyVideoMaxBytes : storyImageMaxBytes)) {
        return refuse('File troppo grande (max32MiB video /10MiB immagini)');
      }
      if (durationSec > storyVideoMaxSeconds) return refuse('Video troppo lungo (max 15 secondi)');
      // Made only after both checks, so a refused file leaves no object URL behind that would keep
      // it in memory.
      const url = URL.createObjectURL(blob);
      editor.onCaptureDone({ blob, url, mediaType: isVideo ? 'video' : 'image', durationSec });
      return { status: 'success' };
    } catch (error) {
      // Closing the camera without a picture is an outcome of its own and shows no alert.
      if (isCameraCancellation(error)) return { status: 'cancelled' };
      return refuse(captureErrorText(error, 'Impossibile aprire la fotocamera'));
    } finally {
      props.onFilming(false);
    }
  }

  async function openGallery(): Promise<void> {
    try {
      const picked = await pickNativeMedia('all');
      // The editor expects the shape of a file input's change event, so the single file is wrapped
      // to look like one.
      if (picked && isShown.current) editor.onPickFile({ target: { files: [picked.file] } });
    } catch (error) {
      if (isCameraCancellation(error)) return;
      refuse(captureErrorText(error, 'Impossibile aprire la galleria'));
    }
  }

  return (
    <NativeStoryCaptureStart
      hasDraft={serverDraft !== undefined}
      onOpenDrafts={props.onOpenDrafts}
      onClose={onClose}
      onCapture={capture}
      onOpenGallery={openGallery}
    />
  );
}
