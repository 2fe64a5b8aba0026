import { errorStatus } from '#core/data/errors.ts';
import type { Unsubscribe } from './hintChannels.records.ts';

const longestPauseMs = 300_000;

/** Screens that join with their next rendering still find the channel that was joined for them. */
const heldMs = 1000;

/** The backend did not refuse the channel: it may stand later. */
export const isLate = (error: unknown) => (errorStatus(error) ?? 0) >= 500;

/**
 * Those who want a channel that could not be joined. What brings lost channels back is the return of the
 * page or the network, but on a slow line neither was away: so it is tried again here, ever more rarely
 * and only while somebody waits.
 */
export function createLateJoins(join: () => Unsubscribe) {
  const waiting = new Set<() => void>();
  let failures = 0;
  let nextTry: ReturnType<typeof setTimeout> | undefined;
  let attempt: Unsubscribe | undefined;

  function tryLater(): void {
    nextTry ??= setTimeout(tryAgain, Math.min(1000 * 2 ** ++failures, longestPauseMs));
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

  /** Nobody waits any more. */
  function end(): void {
    const last = attempt;
    attempt = undefined;
    waiting.clear();
    clearTimeout(nextTry);
    nextTry = undefined;
    failures = 0;
    last?.();
  }

  return Object.freeze({
    end,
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
      const held = attempt;
      attempt = undefined;
      end();
      if (held) setTimeout(held, heldMs);
      for (const onBack of called) onBack();
    },
  });
}
