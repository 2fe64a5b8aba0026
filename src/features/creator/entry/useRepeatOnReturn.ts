import { useEffect, useEffectEvent, useRef } from 'react';
import { useStable } from '#core/hooks/useStable.ts';

/**
 * Putting the phone away cuts a publication short. The same request, sent again on return, finishes it
 * or learns that it had arrived. The returned function says whether a failure is only that.
 */
export function useRepeatOnReturn(isHere: boolean, repeat: () => void): () => boolean {
  const isDue = useRef(false);
  const resume = useEffectEvent(() => {
    if (isDue.current) repeat();
    isDue.current = false;
  });
  useEffect(() => {
    if (isHere) resume();
  }, [isHere]);
  return useStable({ isCutShort: () => (isDue.current = !isHere) }).isCutShort;
}
