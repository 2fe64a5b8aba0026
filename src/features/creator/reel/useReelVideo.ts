import { type ChangeEvent, useEffect, useRef, useState } from 'react';
import { useController } from '#core/hooks/useController.ts';
import type { ContentRuntime } from '#features/ephemeral/runtime/ephemeralRuntime.controller.ts';
import { toast } from '#ui/overlays/toast.tsx';
import {
  isNativeApp,
  pickNativeMedia,
  recordNativeVideo,
} from '../capture/nativeCamera.adapter.ts';
import { isCameraCancellation, type NativeMediaFile } from '../capture/nativeMedia.records.ts';
import {
  createReelCamera,
  type ReelCamera,
  type ReelCameraState,
} from './reelCamera.controller.ts';
import {
  createReelPreparation,
  type PreparationState,
  type ReelPreparation,
} from './reelPreparation.controller.ts';
import type { ReelVideo } from './reelVideo.records.ts';

const cameraFailure = 'Impossibile aprire la fotocamera.';

/** The Reel's video, and every way to come by one. `first` was examined before. */
export function useReelVideo(runtime: ContentRuntime, first?: ReelVideo) {
  const { creator, lifetimeKey, foreground, canCreate } = runtime;
  const library = useRef<HTMLInputElement>(null);
  const [systemCapture] = useState<{ current: HTMLInputElement | null }>({ current: null });
  const [prepared, preparation] = useController<PreparationState, ReelPreparation>(
    () => createReelPreparation(creator.assertCurrent, first),
    lifetimeKey,
  );
  const [cameraState, camera] = useController<ReelCameraState, ReelCamera>(
    () =>
      createReelCamera({
        onRecorded: (file) => void preparation.prepareReelVideo(file, true),
        openSystemCapture() {
          // After a long look at the permission prompt the press no longer opens a picker.
          if (navigator.userActivation?.isActive === false) toast.error(cameraFailure);
          else systemCapture.current?.click();
        },
      }),
    lifetimeKey,
  );

  useEffect(() => preparation.setForeground(foreground), [foreground, preparation]);
  // A colleague may take the right to publish away: a film that has begun goes on, no camera runs without one.
  const mayFilm = foreground && (canCreate || cameraState.hasFilm);
  useEffect(() => {
    if (!mayFilm) camera.closeReelCamera();
  }, [mayFilm, camera]);

  const forUpload = { prepareForEphemeralUpload: true, assertCurrent: preparation.assertShown };

  async function takeFromPhone(
    asked: Promise<NativeMediaFile | null>,
    failure: string,
    isFilm = false,
  ) {
    try {
      const media = await asked;
      if (media) await preparation.prepareReelVideo(media.file, isFilm);
    } catch (error) {
      if (!isCameraCancellation(error)) preparation.report(error, failure);
    }
  }

  function openReelCamera(): void {
    if (isNativeApp()) void takeFromPhone(recordNativeVideo(forUpload), cameraFailure, true);
    else void camera.openReelCamera();
  }

  function openReelGallery(): void {
    if (!isNativeApp()) return library.current?.click();
    void takeFromPhone(pickNativeMedia('video', forUpload), 'Impossibile aprire la galleria.');
  }

  const input = {
    type: 'file',
    accept: 'video/mp4,video/quicktime,video/*',
    hidden: true,
    onChange({ target }: ChangeEvent<HTMLInputElement>) {
      const file = target.files?.[0];
      // Or the same file could not be chosen twice.
      target.value = '';
      if (!file) return;
      camera.closeReelCamera();
      void preparation.prepareReelVideo(file, target.hasAttribute('capture'));
    },
  };

  return {
    ...prepared,
    clear: preparation.clear,
    camera,
    cameraState,
    openReelCamera,
    openReelGallery,
    /** The props of the two file inputs that the screen has to render. */
    libraryInput: { ...input, ref: library },
    captureInput: { ...input, ref: systemCapture, capture: 'environment' as const },
  };
}
