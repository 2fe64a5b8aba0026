import { createContext, type RefObject, use, useEffect, useLayoutEffect, useRef } from 'react';

/** How far the content of the layer around it is scrolled; null while it does not show. */
export const LeftPlaceContext = createContext<RefObject<number> | null>(null);

/** For a layer that hides with its page, and shows again for whoever steps back there. */
export function useLeftPlace(open: boolean, isShown: boolean): RefObject<number> | null {
  const place = useRef(0);
  useEffect(() => {
    if (!open) place.current = 0;
  }, [open]);
  return isShown ? place : null;
}

/** For what scrolls in the layer. Its content is built anew each time it shows, and would stand at its top. */
export function useScrolledToLeftPlace(): RefObject<HTMLDivElement | null> {
  const scroller = useRef<HTMLDivElement>(null);
  const place = use(LeftPlaceContext);
  useLayoutEffect(() => {
    const node = scroller.current;
    if (!node || !place) return;
    if (place.current > 0) node.scrollTop = place.current;
    const remember = () => {
      place.current = node.scrollTop;
    };
    node.addEventListener('scroll', remember, { passive: true });
    return () => node.removeEventListener('scroll', remember);
  }, [place]);
  return scroller;
}
