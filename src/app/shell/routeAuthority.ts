import { useLayoutEffect } from 'react';
import type { IsCurrent } from '#core/data/currency.ts';
import { type Parts, useForParts } from '#core/hooks/useForParts.ts';

export interface RouteAuthority {
  /** True while what was handed out with this authority is still what is on screen. */
  isCurrent: IsCurrent;
  /** One navigation each: a double tap opens one page. */
  claimNavigation(): boolean;
}

function createRouteAuthority(holds: IsCurrent) {
  // Live from the start, since screens ask while they are drawn for the first time.
  let live = true;
  let claimed = false;
  const isCurrent = () => live && holds();
  return {
    isCurrent,
    claimNavigation() {
      if (claimed || !isCurrent()) return false;
      claimed = true;
      return true;
    },
    setLive(now: boolean) {
      live = now;
    },
  };
}

/** An authority for every address, foreground state, session and context; the one before it ends. */
export function useRouteAuthority(parts: Parts, holds: IsCurrent): RouteAuthority {
  const authority = useForParts(parts, () => createRouteAuthority(holds));
  useLayoutEffect(() => {
    authority.setLive(true);
    return () => authority.setLive(false);
  }, [authority]);
  return authority;
}
