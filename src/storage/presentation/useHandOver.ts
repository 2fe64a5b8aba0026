import { useLayoutEffect, useState } from 'react';
import { isRoutePresentationReady, isRouteShown, watchPresentation } from '#core/page/readiness.ts';

interface HandOverOptions {
  path: string;
  /** The saved page that belongs to the address; null where none can. */
  route: string | null;
  isHome: boolean;
  /** False where the saved page has none either: the live one is then better at once. */
  waitsForPictures: boolean;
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
  const { path, route, isHome, waitsForPictures, tenure } = options;
  const [last, setLast] = useState<Taken | null>(null);
  const taken = last?.tenure === tenure ? last : null;
  const home = taken?.home === true;
  const isOver = taken !== null && (taken.route === route || (isHome && home));

  useLayoutEffect(() => {
    if (!route || isOver) return;
    const isReady = waitsForPictures ? isRoutePresentationReady : isRouteShown;
    let frame = 0;
    // Two frames later the live page has been painted, not only built.
    const stop = watchPresentation(() => {
      if (frame || !isReady(path)) return;
      frame = requestAnimationFrame(() => {
        frame = requestAnimationFrame(() => {
          frame = 0;
          if (isReady(path)) setLast({ tenure, route, home: isHome || home });
        });
      });
    });
    return () => {
      stop();
      cancelAnimationFrame(frame);
    };
  }, [path, route, isHome, home, waitsForPictures, tenure, isOver]);
  return isOver;
}
