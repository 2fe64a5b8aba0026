import { useLayoutEffect, useState } from 'react';
import { isRoutePresentationReady, watchPresentation } from '#core/page/readiness.ts';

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
    // Two frames later the live page has been painted, not only built.
    const stop = watchPresentation(() => {
      if (frame || !isRoutePresentationReady(path)) return;
      frame = requestAnimationFrame(() => {
        frame = requestAnimationFrame(() => {
          frame = 0;
          if (isRoutePresentationReady(path)) setLast({ tenure, route, home: isHome || home });
        });
      });
    });
    return () => {
      stop();
      cancelAnimationFrame(frame);
    };
  }, [path, route, isHome, home, tenure, isOver]);
  return isOver;
}
