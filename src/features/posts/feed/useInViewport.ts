import { type RefCallback, useCallback, useState } from 'react';
import { type OnScreenOptions, watchOnScreen } from '#core/onScreen.ts';

interface InViewport {
  elementRef: RefCallback<Element>;
  isVisible: boolean;
  hasBeenVisible: boolean;
}

/** Whether an element is on screen now, and whether it ever was. */
export function useInViewport({
  margin = '100px',
  threshold = 0.1,
}: OnScreenOptions = {}): InViewport {
  const [seen, setSeen] = useState({ isVisible: false, hasBeenVisible: false });
  const elementRef = useCallback(
    (element: Element | null) =>
      element
        ? watchOnScreen(
            element,
            ({ isIntersecting: isVisible }) =>
              setSeen((last) => ({
                isVisible,
                hasBeenVisible: isVisible || last.hasBeenVisible,
              })),
            { margin, threshold },
          )
        : undefined,
    [margin, threshold],
  );
  return { elementRef, ...seen };
}
