import { useEffect, useEffectEvent } from 'react';

/** A wheel that rests this long begins a new turn. */
const restMs = 160;
/** The long end of a trackpad's swipe; the next swipe may begin before it is over. */
const faintestPx = 4;

/**
 * One turn of the wheel is one Reel, wherever the pointer lies over the viewer. Left to itself, a
 * list that snaps falls back after a single notch.
 */
export function useWheelSteps(scroller: HTMLElement | null, step: (by: 1 | -1) => void): void {
  const take = useEffectEvent(step);
  useEffect(() => {
    const viewer = scroller?.closest<HTMLElement>('[role=dialog]');
    if (!viewer) return undefined;
    let turnedAt = -Infinity;
    function onWheel(event: WheelEvent): void {
      // With this key the browser zooms.
      if (event.ctrlKey) return;
      event.preventDefault();
      if (Math.abs(event.deltaY) < faintestPx) return;
      const isNewTurn = event.timeStamp - turnedAt > restMs;
      turnedAt = event.timeStamp;
      if (isNewTurn) take(event.deltaY > 0 ? 1 : -1);
    }
    // React would listen passively, and the list would scroll as well.
    viewer.addEventListener('wheel', onWheel, { passive: false });
    return () => viewer.removeEventListener('wheel', onWheel);
  }, [scroller]);
}
