/*
 * Loads a video into an element that is never attached to the page, seeks close to its beginning,
 * draws that frame on a canvas and returns it as a JPEG file. The steps run one after another
 * through `whileWanted`, which races each against a single failure promise that the timer, the
 * caller's signal and the video's error event can reject. However it ends, the `finally` block
 * removes the listeners and releases the video and its address.
 */
import { isSecureAddress } from '#core/routing/address.ts';

export interface CaptureOptions {
  /**
   * Called after each step that is waited for; throwing from it ends the capture.
   */
  assertCurrent?(): void;
  /** Counts only without a signal: whoever gives one keeps the time themselves. */
  timeoutMs?: number;
  signal?: AbortSignal;
}

/**
 * In pixels; narrower videos keep their size.
 */
const widestCover = 900;

/**
 * Refuses addresses with credentials or a fragment besides those that are not secure. A malformed
 * address already throws in `new URL`.
 */
function checkedAddress(address: string): string {
  const { username, password, hash, href } = new URL(address);
  if (!isSecureAddress(href) || username || password || hash) {
    throw new Error('Sorgente video non disponibile.');
  }
  return href;
}

async function encodeFrame(video: HTMLVideoElement): Promise<File> {
  const { videoWidth, videoHeight } = video;
  if (!videoWidth || !videoHeight) throw new Error('Dimensioni video non disponibili.');
  // Only ever shrinks: 1080 × 1920 gives a scale of 0.833 and a canvas of 900 × 1600, while 640 ×
  // 360 stays as it is.
  const scale = Math.min(1, widestCover / videoWidth);
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(videoWidth * scale);
  canvas.height = Math.round(videoHeight * scale);
  const context = canvas.getContext('2d', { alpha: false });
  if (!context) throw new Error('Preparazione copertina non disponibile.');
  context.imageSmoothingQuality = 'high';
  context.drawImage(video, 0, 0, canvas.width, canvas.height);
  const type = 'image/jpeg';
  // `toBlob` reports a failed encoding as `null`, not as an error, hence the check that follows.
  const blob = await new Promise<Blob | null>((done) => canvas.toBlob(done, type, 0.92));
  if (!blob?.size) throw new Error('Copertina del Reel non disponibile.');
  return new File([blob], 'flash-reel-thumbnail.jpeg', { type });
}

/** A frame from shortly after the beginning of a video, as a JPEG. */
export async function captureReelCover(
  source: Blob | { url: string },
  { assertCurrent, timeoutMs = 8000, signal }: CaptureOptions = {},
): Promise<File> {
  const video = Object.assign(document.createElement('video'), {
    muted: true,
    playsInline: true,
    preload: 'auto',
  });
  // One abort removes the listeners from the video and from the caller's signal, which may live
  // much longer than this capture.
  const listening = new AbortController();
  const failure = Promise.withResolvers<never>();
  // The failure may come when no step is racing against it; without this handler it would be
  // reported as an unhandled rejection.
  failure.promise.catch(() => {});
  const on = (target: EventTarget, name: string, listener: () => void) =>
    target.addEventListener(name, listener, { signal: listening.signal });
  const cancelled = () =>
    signal?.reason ?? new DOMException('Preparazione annullata.', 'AbortError');
  const fail = (text: string) => () => failure.reject(new Error(text));

  async function whileWanted<T>(step: T | Promise<T>): Promise<T> {
    const result = await Promise.race([step, failure.promise]);
    // A signal that was aborted before the listener was added fires no event, so it is also asked
    // directly.
    if (signal?.aborted) throw cancelled();
    assertCurrent?.();
    return result;
  }

  let frameCallback: number | undefined;
  /** Safari reports the end of a seek before it has the frame: drawn then, the cover is black. */
  const seekTo = (time: number) =>
    new Promise<void>((arrived) => {
      // Browsers without frame callbacks count as having the frame, otherwise the seek would never
      // finish there.
      let hasFrame = !video.requestVideoFrameCallback;
      const look = () => {
        const isThere = !video.seeking && Math.abs(video.currentTime - time) <= 0.001;
        // The events can come in any order, so each one checks all the conditions again. A
        // `readyState` of 2 means that data for the current position is there.
        if (hasFrame && isThere && video.readyState >= 2) arrived();
      };
      frameCallback = video.requestVideoFrameCallback?.(() => {
        hasFrame = true;
        look();
      });
      on(video, 'seeked', look);
      on(video, 'loadeddata', look);
      // Set last, when the listeners are already in place.
      video.currentTime = time;
    });

  const expire = fail('Preparazione copertina scaduta. Seleziona di nuovo il video.');
  const timer = signal ? undefined : setTimeout(expire, timeoutMs);
  if (signal) on(signal, 'abort', () => failure.reject(cancelled()));
  on(video, 'error', fail('Errore durante la preparazione della copertina del Reel.'));
  let ownAddress: string | undefined;
  try {
    // Nothing is loaded yet: this only stops a capture that is no longer wanted at its start.
    await whileWanted(null);
    if (source instanceof Blob) {
      ownAddress = URL.createObjectURL(source);
      video.src = ownAddress;
    } else {
      // Has to be set before `src`. Without CORS a video from another origin taints the canvas,
      // and `toBlob` then throws.
      video.crossOrigin = 'anonymous';
      video.src = checkedAddress(source.url);
    }
    await whileWanted(new Promise<void>((loaded) => on(video, 'loadedmetadata', loaded)));
    if (video.duration === Infinity) {
      // A WebM that a browser recorded names no length: it is known once its end was reached.
      video.currentTime = Number.MAX_SAFE_INTEGER;
      await whileWanted(new Promise<void>((arrived) => on(video, 'seeked', arrived)));
    }
    const { duration, videoWidth, videoHeight } = video;
    // Also catches a duration of `NaN`, and one that is still infinite after the seek to the end.
    if (!(Number.isFinite(duration) && duration > 0 && videoWidth && videoHeight)) {
      throw new Error('Metadati video non disponibili.');
    }
    // A 10 second video is captured at 0.6 s, one of 0.8 s at 0.4 s, so the time always lies
    // inside the video.
    await whileWanted(seekTo(Math.min(0.6, duration / 2)));
    // Awaited here so that the cleanup waits until the frame has been drawn and encoded.
    return await whileWanted(encodeFrame(video));
  } catch (error) {
    // An abort reason can be any value; one that is not an error is wrapped and kept as the cause.
    if (error instanceof Error || error instanceof DOMException) throw error;
    throw new Error('Impossibile preparare la copertina del Reel.', { cause: error });
  } finally {
    clearTimeout(timer);
    // Comes before the video is emptied, so events from the unloading reach no listener.
    listening.abort();
    if (frameCallback !== undefined) video.cancelVideoFrameCallback(frameCallback);
    // Phones have few decoders: only loading nothing gives this one back.
    video.pause();
    video.removeAttribute('src');
    video.load();
    if (ownAddress) URL.revokeObjectURL(ownAddress);
  }
}
