/**
 * Reads the device's position once and returns checked coordinates, or rejects with a message for
 * the author. The platform's answer, its error, the reader's own timer and an abort compete for
 * one promise, and the first to settle it wins. Whatever the result, timer and abort listener are
 * removed.
 */
export interface Coordinates {
  latitude: number;
  longitude: number;
}

interface PositionOptions {
  geolocation?: Pick<Geolocation, 'getCurrentPosition'>;
  signal?: AbortSignal;
  timeoutMs?: number;
}

/** Has a timer of its own: the platform's does not run while its permission prompt is open. */
export async function readCurrentPosition({
  geolocation = navigator.geolocation,
  signal,
  timeoutMs = 5000,
}: PositionOptions = {}): Promise<Coordinates> {
  const { promise, resolve, reject } = Promise.withResolvers<Coordinates>();
  const fail = (message: string) => reject(new Error(message));
  const aborted = () => new DOMException('Rilevamento annullato', 'AbortError');
  const abort = () => reject(aborted());
  // An already aborted signal fires no further event, so the listener added below would miss it.
  if (signal?.aborted) throw aborted();
  if (!geolocation) throw new Error('La posizione non è disponibile su questo dispositivo');

  signal?.addEventListener('abort', abort);
  const timer = setTimeout(
    () => fail('Posizione non rilevata. Puoi riprovare oppure pubblicare senza distanza Radar.'),
    timeoutMs,
  );
  try {
    geolocation.getCurrentPosition(
      ({ coords: { latitude, longitude } }) => {
        const isOnEarth =
          [latitude, longitude].every(Number.isFinite) &&
          Math.abs(latitude) <= 90 &&
          Math.abs(longitude) <= 180;
        if (isOnEarth) resolve({ latitude, longitude });
        else fail('Il dispositivo non ha restituito una posizione valida');
      },
      () => fail('Posizione non disponibile. Puoi pubblicare senza distanza Radar.'),
      { enableHighAccuracy: false, timeout: Math.min(timeoutMs, 4500), maximumAge: 0 },
    );
    // The await keeps the finally block waiting for the outcome. Returning the bare promise would
    // clear the timer and listener at once, and a platform that never answers would leave the
    // caller hanging.
    return await promise;
  } finally {
    clearTimeout(timer);
    signal?.removeEventListener('abort', abort);
  }
}
