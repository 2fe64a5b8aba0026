import { useLayoutEffect, useState } from 'react';
import { isRoutePresentationReady, isRouteShown, watchPresentation } from '#core/page/readiness.ts';

/** For how long a live page may stay covered for the sake of its pictures. */
const picturePatienceMs = 10_000;

interface HandOverOptions {
  path: string;
  /** The saved page that belongs to the address; null where none can. */
  route: string | null;
  isHome: boolean;
  /** Another object when what is live now may not be any more. */
  tenure: object;
}

interface Taken {
  tenure: object;
  route: string;
  /** Home stays mounted behind other pages, and needs no stand-in when it comes back. */
  home: boolean;
}

/** Whether the live page of this address has taken over from its saved copy. */
export function useHandOver(options: HandOverOptions): boolean {
  const { path, route, isHome, tenure } = options;
  const [last, setLast] = useState<Taken | null>(null);
  const taken = last?.tenure === tenure ? last : null;
  const home = taken?.home === true;
  const isOver = taken !== null && (taken.route === route || (isHome && home));

  useLayoutEffect(() => {
    if (!route || isOver) return;
    let frame = 0;
    let patience: ReturnType<typeof setTimeout> | undefined;
    const take = () => setLast({ tenure, route, home: isHome || home });
    /** A picture that hangs on its way must not keep anybody from a page that is there. */
    const takeWithoutPictures = () => {
      patience = undefined;
      if (isRouteShown(path)) take();
    };
    const stop = watchPresentation(() => {
      if (!patience && isRouteShown(path)) {
        patience = setTimeout(takeWithoutPictures, picturePatienceMs);
      }
      if (frame || !isRoutePresentationReady(path)) return;
      // Two frames later the live page has been painted, not only built.
      frame = requestAnimationFrame(() => {
        frame = requestAnimationFrame(() => {
          frame = 0;
          if (isRoutePresentationReady(path)) take();
        });
      });
    });
    return () => {
      stop();
      cancelAnimationFrame(frame);
      clearTimeout(patience);
    };
  }, [path, route, isHome, home, tenure, isOver]);
  return isOver;
}
