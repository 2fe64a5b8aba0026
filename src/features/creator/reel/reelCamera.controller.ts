/*
 * Opens a camera in the page, lets the user change lens and records a film that is handed over as
 * a file. State lives in one snapshot; the running recording and the token of the latest opening
 * are kept beside it. Opening walks through captureAttempts until a stream arrives, and show may
 * reopen once on the main lens. Every end of a recording that delivers goes through onEnd, and
 * where the page cannot film, openSystemCapture takes over.
 */
import { createLatest } from '#core/data/currency.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { preferredRecorderMimeType, stopTracks } from '../capture/capture.records.ts';
import { record, type Recording } from '../capture/recorder.controller.ts';
import { type CameraDevice, captureAttempts, mainLens, orderCameras } from './lenses.records.ts';
import { recordedReelFile, reelLimits } from './reelVideo.records.ts';

export interface ReelCameraState {
  isOpen: boolean;
  stream: MediaStream | null;
  quality: string;
  devices: readonly CameraDevice[];
  selectedId: string | null;
  isRecording: boolean;
  /** From the first moment of a recording until its file is handed over. */
  hasFilm: boolean;
  seconds: number;
  hasGrid: boolean;
}

interface ReelCameraOptions {
  onRecorded(file: File): void;
  /** Where the page itself cannot film, the device's own camera takes over. */
  openSystemCapture(): void;
}

/**
 * Quality, devices, selectedId and the grid are not reset, so the next opening asks for the lens
 * used last.
 */
const closed = { isOpen: false, stream: null, isRecording: false, seconds: 0 };

async function listReelCameras(): Promise<readonly CameraDevice[] | null> {
  try {
    const devices = await navigator.mediaDevices.enumerateDevices();
    return orderCameras(devices.filter(({ kind }) => kind === 'videoinput'));
  } catch {
    // Null means "not known", unlike an empty list; show then keeps the devices it already had.
    return null;
  }
}

function createRecorder(stream: MediaStream): MediaRecorder {
  const mimeType = preferredRecorderMimeType();
  // Thrown inside the try of startReelRecording, which turns it into the move to the device's own
  // camera.
  if (!mimeType) throw new Error('No recorder type');
  const rates = { videoBitsPerSecond: 12_000_000, audioBitsPerSecond: 128_000 };
  try {
    // Some recorders refuse the requested bit rates. The second try leaves them to the browser and
    // keeps the type.
    return new MediaRecorder(stream, { mimeType, ...rates });
  } catch {
    return new MediaRecorder(stream, { mimeType });
  }
}

/** The browser's camera for a Reel: its lenses, and a recording of at most 15 seconds. */
export function createReelCamera({ onRecorded, openSystemCapture }: ReelCameraOptions) {
  const state = createSnapshot<ReelCameraState>({
    ...closed,
    hasFilm: false,
    quality: '2K',
    devices: [],
    selectedId: null,
    hasGrid: false,
  });
  const { getSnapshot } = state;
  const openings = createLatest();
  let recording: Recording | null = null;

  async function openReelCamera(deviceId = getSnapshot().selectedId): Promise<void> {
    if (!navigator.mediaDevices?.getUserMedia || !globalThis.MediaRecorder) {
      return openSystemCapture();
    }
    // Each opening makes the earlier ones outdated, and so does closeReelCamera through retire.
    const isCurrent = openings.begin();
    let failure: unknown;
    for (const { quality, constraints } of captureAttempts(deviceId)) {
      const stream = await navigator.mediaDevices.getUserMedia(constraints).catch((error) => {
        failure = error;
        return null;
      });
      // Listed after a stream was granted, because browsers hide camera labels until then, and the
      // lens rules depend on them.
      const devices = stream && (await listReelCameras());
      // Checked after both waits, since a close or a newer opening may have come during either.
      // The late stream is stopped here because nobody else holds it.
      if (!isCurrent()) return stopTracks(stream);
      if (stream) return show(stream, quality, devices, deviceId);
    }
    console.warn('Camera inline non disponibile, fallback input nativo', failure);
    closeReelCamera();
    openSystemCapture();
  }

  async function show(
    stream: MediaStream,
    quality: string,
    devices: readonly CameraDevice[] | null,
    askedId: string | null,
  ): Promise<void> {
    const mainId = devices && mainLens(devices)?.deviceId;
    const givenId = stream.getVideoTracks()[0]?.getSettings().deviceId;
    const selectedId = askedId ?? (mainId || null);
    state.patch({ quality, selectedId, ...(devices && { devices }) });
    // Asked for "the back camera", some phones give their ultra-wide lens.
    if (!askedId && mainId && givenId && givenId !== mainId) {
      // Stopped before reopening, as a phone may not open two cameras at once. The second pass
      // carries mainId as askedId, so this branch cannot repeat endlessly.
      stopTracks(stream);
      return openReelCamera(mainId);
    }
    stopTracks(getSnapshot().stream);
    state.patch({ stream, isOpen: true });
  }

  function selectReelCamera(deviceId: string | undefined): void {
    // Changing lens would stop the tracks being recorded, so a choice is ignored until the
    // recording has ended.
    if (!deviceId || recording) return;
    // Phones open no second camera while one runs.
    stopTracks(getSnapshot().stream);
    state.patch({ selectedId: deviceId, stream: null });
    void openReelCamera(deviceId);
  }

  function startReelRecording(): void {
    const { stream } = getSnapshot();
    if (!stream || recording) return;
    try {
      const recorder = createRecorder(stream);
      // Kept as a fallback for naming the file, in case the recorder reports no type once it has
      // ended.
      const chosenType = recorder.mimeType;
      recording = record(recorder, {
        sliceMs: 1000,
        tickMs: 250,
        limitMs: reelLimits.recordingSeconds * 1000,
        // Rounded down: 14,750 ms shows as 14 seconds.
        onTick: (elapsed) => state.patch({ seconds: Math.floor(elapsed / 1000) }),
        onEnd(chunks) {
          // Cleared first, so that closeReelCamera does not stop a recording that is already over.
          // hasFilm falls last, after onRecorded, which leaves no gap in which the film seems
          // gone.
          recording = null;
          closeReelCamera();
          onRecorded(recordedReelFile(chunks, recorder.mimeType || chosenType || 'video/mp4'));
          state.patch({ hasFilm: false });
        },
      });
      state.patch({ isRecording: true, hasFilm: true, seconds: 0 });
    } catch {
      toast.error('Registrazione HD non disponibile su questo dispositivo. Usa la camera nativa.');
      closeReelCamera();
      openSystemCapture();
    }
  }

  function stopReelRecording(): void {
    // The variable stays set until onEnd, so no second recording can start while the file is being
    // finished.
    recording?.stop();
    state.patch({ isRecording: false });
  }

  /** What was recorded so far is still delivered. */
  function closeReelCamera(): void {
    // Retiring comes first, so an opening still on its way stops its own stream instead of showing
    // it later.
    openings.retire();
    recording?.stop();
    stopTracks(getSnapshot().stream);
    state.patch(closed);
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot,
    openReelCamera,
    selectReelCamera,
    startReelRecording,
    stopReelRecording,
    closeReelCamera,
    toggleGrid: () => state.patch({ hasGrid: !getSnapshot().hasGrid }),
    dispose() {
      // Discarded before closeReelCamera, whose stop would otherwise ask for the film to be
      // delivered to a page that is being left.
      recording?.discard();
      closeReelCamera();
    },
  });
}
export type ReelCamera = ReturnType<typeof createReelCamera>;
