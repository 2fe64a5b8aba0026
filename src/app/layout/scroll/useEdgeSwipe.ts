/*
 * Turns touches on the window into a progress value and, at the end of a long enough swipe, one
 * call of onBack. A touch has to start in the edge zone, then lock as horizontal, and its last
 * distance decides. The gesture lives in a variable of the effect; only the progress is state.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { editableSelector } from '#core/page/editable.ts';

const startZonePx = 24;
const lockPx = 10;
const fullProgressPx = 118;
const backPx = 76;
const swipeIgnoreSelector = `${editableSelector}, [role='slider'], [data-no-swipe-back], [data-swipe-ignore], [data-swipe-open], .embla, .swiper`;

/** Follows a finger that comes in from the left edge; gives how far the gesture is, 0 to 1. */
export function useEdgeSwipe(active: boolean, onBack: () => void): number {
  const [progress, setProgress] = useState(0);
  // Holds the latest callback, so that a new onBack neither renews the listeners nor loses a swipe
  // under way.
  const back = useRef(onBack);
  useLayoutEffect(() => {
    back.current = onBack;
  });

  useEffect(() => {
    if (!active) return;
    const listening = new AbortController();
    let swipe: { x: number; y: number; travel: number; locked: boolean } | null = null;

    const start = ({ touches, target }: TouchEvent) => {
      const [finger] = touches;
      const ignored = target instanceof Element && target.closest(swipeIgnoreSelector);
      if (touches.length !== 1 || finger!.clientX > startZonePx || ignored) return;
      swipe = { x: finger!.clientX, y: finger!.clientY, travel: 0, locked: false };
    };
    const move = (event: TouchEvent) => {
      if (!swipe || event.touches.length > 1) return;
      const { clientX, clientY } = event.touches[0]!;
      const right = clientX - swipe.x;
      const vertical = Math.abs(clientY - swipe.y);
      // The swipe is dropped for good: later moves of the same touch find null and return.
      if (right < 0 || (vertical > lockPx && vertical > right)) {
        swipe = null;
        setProgress(0);
        return;
      }
      swipe.travel = right;
      // Once locked it stays locked. With 16 px down, 20 px right is not enough, as 1.25 × 16 is
      // 20; 21 px is.
      swipe.locked ||= right > lockPx && right > 1.25 * vertical;
      if (!swipe.locked) return;
      if (event.cancelable) event.preventDefault();
      setProgress(Math.min(1, right / fullProgressPx));
    };
    const end = () => {
      // Travel is the latest distance, so a finger that returns below 76 px calls the gesture off.
      const completed = swipe?.locked === true && swipe.travel >= backPx;
      swipe = null;
      setProgress(0);
      if (completed) back.current();
    };

    // In the capture phase, so that no page can swallow the touches.
    const options = { signal: listening.signal, capture: true, passive: true };
    window.addEventListener('touchstart', start, options);
    window.addEventListener('touchmove', move, { ...options, passive: false });
    window.addEventListener('touchend', end, options);
    window.addEventListener('touchcancel', end, options);
    return () => {
      listening.abort();
      setProgress(0);
    };
  }, [active]);

  return progress;
}
