import { type ContextType, use, useEffect } from 'react';
import { createPath, type To, UNSAFE_NavigationContext, useLocation } from 'react-router';
import { useStable } from '#core/hooks/useStable.ts';
import { onWindowEvent } from '#core/page/windowEvents.ts';
import { holdHistory } from '#core/routing/heldHistory.ts';

type Navigator = ContextType<typeof UNSAFE_NavigationContext>['navigator'];

/** Wraps what every link and `navigate` ends in; the router's own blocker needs a data router. */
function wrapNavigator(navigator: Navigator, holds: (proceed: () => void, to?: To) => boolean) {
  const { push, replace, go } = navigator;
  let isOver = false;
  const isHeld = (proceed: () => void, to?: To) => !isOver && holds(proceed, to);
  const guarded =
    (move: Navigator['push']): Navigator['push'] =>
    (to, ...rest) => {
      const proceed = () => move(to, ...rest);
      if (!isHeld(proceed, to)) proceed();
    };
  const wrapped: Partial<Navigator> = {
    push: guarded(push),
    replace: guarded(replace),
    go(delta) {
      if (delta === 0 || !isHeld(() => go(delta))) go(delta);
    },
  };
  Object.assign(navigator, wrapped);
  return () => {
    // Another may lie over this one and go on calling it: a page that is gone must hold nobody.
    isOver = true;
    if (navigator.push === wrapped.push) Object.assign(navigator, { push, replace, go });
  };
}

/**
 * Offers every way out of the page to `hold`: links, the browser's back and forward, the phone's tab
 * bar and a change of profile. When it answers true, the step waits until it calls `proceed`.
 */
export function useHeldNavigation(isOn: boolean, hold: (proceed: () => void) => boolean): void {
  const { navigator } = use(UNSAFE_NavigationContext);
  const { key, pathname, search } = useLocation();
  const { holds } = useStable({
    holds(proceed: () => void, to?: To): boolean {
      const target = typeof to === 'object' ? createPath({ pathname, ...to, hash: '' }) : to;
      // That page shows the same draft.
      const isToComposer = pathname === '/Home' && target?.split('?')[0] === '/CreaPost';
      return !isToComposer && target !== pathname + search && hold(proceed);
    },
  });

  useEffect(() => {
    if (!isOn) return;
    const stops = [
      wrapNavigator(navigator, holds),
      holdHistory(holds),
      onWindowEvent('vesk:request-draft-navigation', ({ proceed }, event) => {
        if (typeof proceed === 'function' && holds(proceed)) event.preventDefault();
      }),
    ];
    return () => stops.forEach((stop) => stop());
    // Another entry of the history is another one to return to.
    // oxlint-disable-next-line react/exhaustive-effect-dependencies
  }, [isOn, navigator, holds, key]);
}
