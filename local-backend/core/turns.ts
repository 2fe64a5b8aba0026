import { setImmediate as nextRound } from 'node:timers/promises';

/** Whoever waits for such a turn goes on alone in a round of the event loop: everybody else has time too. */
export function createTurns(): () => Promise<unknown> {
  let last: Promise<unknown> = Promise.resolve();
  return () => {
    last = last.then(() => nextRound());
    return last;
  };
}
