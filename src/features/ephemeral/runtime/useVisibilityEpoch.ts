/*
 * Gives a number that `useEphemeralMediaUrl` puts in its key, so that each change of visibility
 * ends the old address.
 */
import { useEffect, useState } from 'react';

/** Rises whenever the document is hidden or shown. */
export function useVisibilityEpoch(enabled = true): number {
  const [epoch, setEpoch] = useState(0);
  useEffect(() => {
    if (!enabled) return undefined;
    let last = document.visibilityState;
    const look = () => {
      if (document.visibilityState !== last) setEpoch((before) => before + 1);
      last = document.visibilityState;
    };
    document.addEventListener('visibilitychange', look);
    return () => document.removeEventListener('visibilitychange', look);
  }, [enabled]);
  // The count is kept while disabled, and returns with the next enabling.
  return enabled ? epoch : 0;
}
