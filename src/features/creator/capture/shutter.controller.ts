/*
 * Takes photos and records videos from a live camera picture, and publishes the progress as a
 * snapshot. A photo goes through a canvas to onCapture. A recording runs through the recorder
 * until it is stopped, reaches its limit or loses its stream; each of these ends in deliverVideo,
 * which checks the blob before onRecordingComplete gets it. The variables recording and isEncoding
 * keep a second job of the same sort from starting, and dispose silences whatever is still under
 * way.
 */
import { createSnapshot } from '#core/data/snapshot.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { type CapturedMedia, photoCut, preferredRecorderMimeType } from './capture.records.ts';
import { record, type Recording } from './recorder.controller.ts';
import { readVideoMetadata } from './videoMetadata.controller.ts';

interface ShutterOptions {
  /** Any other value than "9:16" keeps the camera's own shape. */
  aspectRatio: string;
  maxDurationMs: number;
  maxFileBytes: number;
  onCapture(media: CapturedMedia): void;
  onRecordingComplete(media: CapturedMedia): void;
}

export interface ShutterState {
  isRecording: boolean;
  /** The recorded share of the longest length, 0 to 1. */
  progress: number;
  /** The recording has ended, and its video is not handed over yet. */
  isDelivering?: boolean;
}

const atRest: ShutterState = { isRecording: false, progress: 0 };
const delivering: ShutterState = { ...atRest, isDelivering: true };

/** Makes photos and videos of a live picture. */
export function createShutter(options: ShutterOptions) {
  const { aspectRatio, maxDurationMs, maxFileBytes } = options;
  const state = createSnapshot(atRest);
  let recording: Recording | null = null;
  let isEncoding = false;
  // Aborted once, by dispose. It ends a metadata reading in progress and keeps late results from
  // reaching the callbacks.
  const closing = new AbortController();

  function capturePhoto(video: HTMLVideoElement | null): void {
    if (!video || isEncoding) return;
    // Both sizes are 0 until the video element knows its picture, and there would be nothing to
    // cut.
    if (!video.videoWidth || !video.videoHeight) return toast.error('Fotocamera non ancora pronta');
    const cut = photoCut(video.videoWidth, video.videoHeight, aspectRatio);
    const canvas = Object.assign(document.createElement('canvas'), cut.photo);
    const context = canvas.getContext('2d');
    if (!context) return toast.error('Impossibile creare immagine');
    const { x, y, width, height } = cut;
    context.drawImage(video, x, y, width, height, 0, 0, canvas.width, canvas.height);
    // toBlob answers later, so further presses are ignored until deliverPhoto clears this flag.
    isEncoding = true;
    canvas.toBlob(deliverPhoto, 'image/jpeg', 0.9);
  }

  function deliverPhoto(blob: Blob | null): void {
    isEncoding = false;
    if (!blob || closing.signal.aborted) return;
    if (blob.size > maxFileBytes) return toast.error('Immagine troppo grande, riprova');
    // The object URL is not revoked here; it passes to the receiver together with the blob.
    options.onCapture({ blob, url: URL.createObjectURL(blob), mediaType: 'image', durationSec: 0 });
  }

  function startRecording(stream: MediaStream | null): void {
    // Still set while a finished video is being checked, so a new recording cannot start before
    // the last one is settled.
    if (recording) return;
    if (!stream) return toast.error('Fotocamera non pronta');
    if (!globalThis.MediaRecorder) {
      return toast.error('Registrazione video non supportata da questo browser');
    }
    const mimeType = preferredRecorderMimeType();
    if (!mimeType) return alert('Registrazione non supportata: scegli un video dalla libreria.');
    try {
      const recorder = new MediaRecorder(stream, { mimeType });
      // When the recorder refuses to start, record throws before this assignment. The variable
      // stays null and the next press can try again.
      recording = record(recorder, {
        sliceMs: 200,
        tickMs: 50,
        limitMs: maxDurationMs,
        // The recorder caps elapsed at the limit, so the share stays within 1: 3,750 of 15,000 ms
        // gives 0.25.
        onTick: (elapsed) => state.patch({ progress: elapsed / maxDurationMs }),
        onEnd: (chunks, elapsed) =>
          void deliverVideo(new Blob(chunks, { type: recorder.mimeType || mimeType }), elapsed),
      });
      state.publish({ isRecording: true, progress: 0 });
    } catch {
      toast.error('Impossibile avviare la registrazione');
    }
  }

  async function refusalOf(video: Blob): Promise<string | null> {
    if (video.size > maxFileBytes) return 'Video troppo grande, prova a registrare più corto.';
    // Two quick presses stop the recorder before its first frame: it gives nothing, or only sound.
    // Without a time limit, since a phone put away in the middle reads on when it is taken up again.
    const { signal } = closing;
    // allSettled turns a failed reading into a value, so an unreadable video becomes a message
    // instead of a rejection.
    const [reading] = await Promise.allSettled([readVideoMetadata(video, { signal })]);
    return reading.status === 'fulfilled' ? null : 'Registrazione troppo breve, riprova.';
  }

  async function deliverVideo(blob: Blob, elapsedMs: number): Promise<void> {
    // Needed here too, since a recording that ends at its limit or with its stream never passes
    // through stopRecording.
    state.publish(delivering);
    const refusal = await refusalOf(blob);
    recording = null;
    // Comes before the refusal is shown: dispose also makes the reading fail, and that must not
    // appear as a recording that was too short.
    if (closing.signal.aborted) return;
    state.publish(atRest);
    if (refusal) return toast.error(refusal);
    // The ticker notices the limit late, so the time is capped before rounding: 15,040 ms with a
    // limit of 15,000 gives 15.
    const durationSec = Math.round(Math.min(elapsedMs, maxDurationMs) / 1000);
    const url = URL.createObjectURL(blob);
    options.onRecordingComplete({ blob, url, mediaType: 'video', durationSec });
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    capturePhoto,
    startRecording,
    stopRecording() {
      if (!recording) return;
      recording.stop();
      // The recorder's stop event arrives later; this shows the wait from the moment of the press.
      state.publish(delivering);
    },
    dispose() {
      closing.abort();
      // discard removes the stop handler first, so deliverVideo does not run for a recording cut
      // off here.
      recording?.discard();
    },
  });
}
export type Shutter = ReturnType<typeof createShutter>;
