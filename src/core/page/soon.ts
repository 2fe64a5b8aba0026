import { onWindowEvent } from './windowEvents.ts';

/** After the first change at once, so that even a single word outlives the page; then in this rhythm. */
const rhythmMs = 400;
/** Lets the letter be drawn first. */
const firstMs = 30;

const unfinished = new Set<() => Promise<unknown>>();

/** Ends all that still waits to be written. */
export const writeAllNow = () => Promise.all([...unfinished].map((flush) => flush()));

/**
 * Writes what changes many times a second: soon, in a calm rhythm, and at once when the page is hidden
 * or left, since a phone may end it without another word. What is dear to write rests for longer.
 */
export function createSoon(write: () => Promise<unknown>, restMs = () => 0) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let listening: AbortController | null = null;
  let stopNative = () => {};
  let last = Number.NEGATIVE_INFINITY;
  let writing: Promise<unknown> = Promise.resolve();

  function cancel(): void {
    clearTimeout(timer);
    listening?.abort();
    stopNative();
    listening = null;
  }

  function flush(): Promise<unknown> {
    if (!listening) return writing;
    cancel();
    last = performance.now();
    writing = write()
      .catch((error: unknown) => console.warn('not kept on the device:', error))
      .finally(() => listening ?? unfinished.delete(flush));
    return writing;
  }

  return Object.freeze({
    schedule(): void {
      if (listening) return;
      unfinished.add(flush);
      listening = new AbortController();
      const { signal } = listening;
      const now = () => void flush();
      for (const name of ['pagehide', 'beforeunload'])
        window.addEventListener(name, now, { signal });
      document.addEventListener('visibilitychange', now, { signal });
      stopNative = onWindowEvent('vesk:native-app-state-change', now);
      timer = setTimeout(now, Math.max(firstMs, restMs(), last + rhythmMs - performance.now()));
    },
    cancel,
    flush,
  });
}
