/*
 * Turns intersection reports for one element into two flags. The ref callback starts the watch,
 * and a report that comes while the page flies by is put off until scrolling calms down.
 */
import { type RefCallback, useCallback, useState } from 'react';
import { type OnScreenOptions, watchOnScreen } from '#core/page/onScreen.ts';
import { drawWhenCalm, isPageFlying } from './drawQueue.controller.ts';

interface InViewport {
  elementRef: RefCallback<Element>;
  isVisible: boolean;
  hasBeenVisible: boolean;
}

/** Whether an element is on screen now, and whether it ever was. To fly by does not count. */
export function useInViewport({
  margin = '100px',
  threshold = 0.1,
}: OnScreenOptions = {}): InViewport {
  const [seen, setSeen] = useState({ isVisible: false, hasBeenVisible: false });
  const elementRef = useCallback(
    (element: Element | null) => {
      if (!element) return;
      // Returning `last` itself when nothing changed spares a render.
      const see = (isVisible: boolean) =>
        setSeen((last) =>
          last.isVisible === isVisible
            ? last
            : { isVisible, hasBeenVisible: isVisible || last.hasBeenVisible },
        );
      let stopWaiting = () => {};
      const stopWatching = watchOnScreen(
        element,
        ({ isIntersecting }) => {
          // Each report cancels the wait before it; otherwise an element that has already left
          // could still be marked as seen.
          stopWaiting();
          if (isIntersecting && isPageFlying())
            stopWaiting = drawWhenCalm(element, () => see(true));
          else see(isIntersecting);
        },
        { margin, threshold },
      );
      // React runs this when the element goes or the options change.
      return () => {
        stopWatching();
        stopWaiting();
      };
    },
    [margin, threshold],
  );
  return { elementRef, ...seen };
}
