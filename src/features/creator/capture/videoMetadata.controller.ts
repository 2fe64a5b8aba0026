export interface VideoMetadata {
  /** In seconds. */
  duration: number;
  width: number;
  height: number;
}

interface MetadataOptions {
  assertCurrent?(): void;
  /** Counts only without a signal: whoever gives one keeps the time themselves. */
  timeoutMs?: number;
  signal?: AbortSignal;
}

export const unreadableVideo = 'Errore durante la lettura del video.';

export async function readVideoMetadata(
  file: Blob,
  { assertCurrent, timeoutMs = 8000, signal }: MetadataOptions = {},
): Promise<VideoMetadata> {
  signal?.throwIfAborted();
  const address = URL.createObjectURL(file);
  const video = document.createElement('video');
  const listening = new AbortController();
  const next = (target: EventTarget, name: string) =>
    new Promise((heard) => target.addEventListener(name, heard, { signal: listening.signal }));
  const failure = Promise.withResolvers<never>();
  const fail = (text: string) => () => failure.reject(new Error(text));
  const timer = signal ? undefined : setTimeout(fail('Lettura video scaduta.'), timeoutMs);
  if (signal) void next(signal, 'abort').then(() => failure.reject(signal.reason));
  void next(video, 'error').then(fail(unreadableVideo));
  try {
    Object.assign(video, { muted: true, playsInline: true, preload: 'metadata', src: address });
    await Promise.race([next(video, 'loadedmetadata'), failure.promise]);
    if (video.duration === Infinity) {
      // A WebM that a browser recorded names no length: it is known once its end was reached.
      video.currentTime = Number.MAX_SAFE_INTEGER;
      await Promise.race([next(video, 'seeked'), failure.promise]);
    }
    assertCurrent?.();
    const { duration, videoWidth: width, videoHeight: height } = video;
    if (!(Number.isFinite(duration) && duration > 0 && width && height)) {
      throw new Error('Metadati video non disponibili.');
    }
    return { duration, width, height };
  } finally {
    clearTimeout(timer);
    listening.abort();
    // Phones have few decoders: only loading nothing gives this one back.
    video.removeAttribute('src');
    video.load();
    URL.revokeObjectURL(address);
  }
}
