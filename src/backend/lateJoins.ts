import { errorStatus } from '#core/data/errors.ts';
import { hasStatus } from '#core/data/refusals.ts';
import type { Unsubscribe } from './hintChannels.records.ts';

const longestPauseMs = 300_000;

/** Screens that join with their next rendering still find the channel that was joined for them. */
const heldMs = 1000;

/** What the server closes sooner than this after its join counts as one more failure. */
const steadyMs = 60_000;

/** What a busy or exhausted project answers, whoever asks. */
const isTurnedAway = hasStatus(402, 408, 429);

/** The backend did not refuse the channel: it may stand later. */
export const isLate = (error: unknown) => (errorStatus(error) ?? 0) >= 500 || isTurnedAway(error);

/**
 * Those who want a channel that could not be joined, or that the server has closed. What brings lost channels
 * back is the return of the page or the network, but neither may have been away: so it is tried again here,
 * ever more rarely and only while somebody waits.
 */
export function createLateJoins(join: () => Unsubscribe) {
  const waiting = new Set<() => void>();
  let failures = 0;
  let joinedAt = Infinity;
  let nextTry: ReturnType<typeof setTimeout> | undefined;
  let attempt: Unsubscribe | undefined;

  function tryLater(): void {
    if (nextTry) return;
    if (performance.now() - joinedAt >= steadyMs) failures = 0;
    joinedAt = Infinity;
    const pause = Math.min(1000 * 2 ** ++failures, longestPauseMs);
    // A busy server closes hundreds of channels at once, and would again if all came back together.
    nextTry = setTimeout(tryAgain, pause * (0.5 + Math.random()));
  }

  function tryAgain(): void {
    nextTry = undefined;
    const mine = join();
    attempt = mine;
    mine.ready.catch((error: unknown) => {
      if (attempt !== mine) return;
      if (isLate(error)) tryLater();
      else end();
    });
  }

  function stopWaiting(): Unsubscribe | undefined {
    const last = attempt;
    attempt = undefined;
    waiting.clear();
    clearTimeout(nextTry);
    nextTry = undefined;
    return last;
  }

  /** Nobody waits any more. */
  function end(): void {
    failures = 0;
    stopWaiting()?.();
  }

  return Object.freeze({
    end,
    isResting: () => nextTry !== undefined,
    /** Calls `onBack` once the channel stands, unless the returned function was called before. */
    wait(onBack: () => void): () => void {
      waiting.add(onBack);
      tryLater();
      return () => {
        if (waiting.delete(onBack) && !waiting.size) end();
      };
    },
    /** The channel stands, whoever has joined it. */
    call(): void {
      const called = [...waiting];
      const held = stopWaiting();
      joinedAt = Math.min(joinedAt, performance.now());
      if (held) setTimeout(held, heldMs);
      for (const onBack of called) onBack();
    },
  });
}
