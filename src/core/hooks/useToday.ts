import { useSyncExternalStore } from 'react';
import { onComeback } from '#core/page/windowEvents.ts';

const startOfToday = () => new Date().setHours(0, 0, 0, 0);

/** Asked every minute: one timer until midnight would be late on a device that slept. */
function watch(onChange: () => void): () => void {
  const timer = setInterval(onChange, 60_000);
  const stop = onComeback(onChange);
  return () => {
    clearInterval(timer);
    stop();
  };
}

/** What the clock says, such as a day or a month. Renders again when that changes. */
export const useByClock = <T extends string | number>(read: () => T): T =>
  useSyncExternalStore(watch, read);

/** The last midnight. Renders again when a day begins, so that no open list calls yesterday today. */
export const useToday = () => useByClock(startOfToday);
