import { useLayoutEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { isRouteShown, watchPresentation } from '#core/page/readiness.ts';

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

/** Whether the live page of this address is there, with or without its pictures. */
export function useHandOver(options: HandOverOptions): boolean {
  const { path, route, isHome, tenure } = options;
  const [last, setLast] = useState<Taken | null>(null);
  const taken = last?.tenure === tenure ? last : null;
  const home = taken?.home === true;
  const isOver = taken !== null && (taken.route === route || (isHome && home));

  useLayoutEffect(() => {
    if (!route || isOver) return;
    const take = () => setLast({ tenure, route, home: isHome || home });
    let isFirstLook = true;
    const stop = watchPresentation(() => {
      if (!isRouteShown(path)) return;
      // The saved page goes in the very frame in which the live one is drawn: it would only be in the way.
      if (isFirstLook) take();
      else flushSync(take);
    });
    isFirstLook = false;
    return stop;
  }, [path, route, isHome, home, tenure, isOver]);
  return isOver;
}
