import { use, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { createPath, UNSAFE_NavigationContext, useLocation } from 'react-router';
import { onWindowEvent } from '#core/page/windowEvents.ts';

/**
 * Asked about a way out of the page, and the address it leads to; a change of profile has none. True
 * holds the step, and `proceed` takes it later.
 */
type Holder = (proceed: () => void, path?: string) => boolean;

const holders = new Set<Holder>();

/** Asks one after the other, the latest first: it lies over the others. */
function isHeld(proceed: () => void, path?: string, asked = [...holders].reverse()): boolean {
  return asked.some((holder, at) => {
    function goOn(): void {
      if (!isHeld(proceed, path, asked.slice(at + 1))) proceed();
    }
    // One that has closed since then holds nobody.
    return holders.has(holder) && holder(goOn, path);
  });
}

/**
 * Offers every way out of the page to `hold`: links, the browser's back and forward, the phone's tab
 * bar and a change of profile. Returns how to let go.
 */
export function holdNavigation(hold: Holder): () => void {
  const holder: Holder = (...step) => hold(...step);
  holders.add(holder);
  return () => void holders.delete(holder);
}

/** The same for a component, while `isOn`. */
export function useHeldNavigation(isOn: boolean, hold: Holder): void {
  const ask = useEffectEvent(hold);
  useEffect(() => (isOn ? holdNavigation((...step) => ask(...step)) : undefined), [isOn]);
}

/** The router numbers its entries. */
function historyIndex(): number | null {
  const { idx } = (history.state ?? {}) as { idx?: unknown };
  return typeof idx === 'number' ? idx : null;
}

/**
 * Lets pages hold the steps of the router in which it is called; the router's own blocker needs a
 * data router.
 */
export function useNavigationHolders(): void {
  const { navigator } = use(UNSAFE_NavigationContext);
  const location = useLocation();
  const shown = useRef({ address: '', index: null as number | null });
  useLayoutEffect(() => {
    shown.current = { address: location.pathname + location.search, index: historyIndex() };
  }, [location]);

  // Runs before the effect of the router around it, and so hears of "back" first.
  useLayoutEffect(() => {
    const { push, replace } = navigator;
    const guarded =
      (move: typeof push): typeof push =>
      (to, ...rest) => {
        const path = typeof to === 'string' ? to : createPath({ ...to, hash: '' });
        const proceed = () => move(to, ...rest);
        if (path === shown.current.address || !isHeld(proceed, path)) proceed();
      };
    Object.assign(navigator, { push: guarded(push), replace: guarded(replace) });

    let isUndoing = false;
    let correction: ReturnType<typeof setTimeout> | undefined;
    /** How far the browser has moved away from the page that is shown. */
    const stepsAway = () => {
      const [now, { index }] = [historyIndex(), shown.current];
      return now === null || index === null ? 0 : now - index;
    };
    function undo(): void {
      const away = stepsAway();
      isUndoing = away !== 0;
      // A step of 0 would load the page anew.
      if (isUndoing) history.go(-away);
    }
    /** The entry to which everybody has let go: the way there is not asked about again. */
    let agreed: number | null = null;
    /** The browser has moved already: a held step is undone before the router hears of either move. */
    function onStep(event: PopStateEvent): void {
      if (isUndoing) {
        event.stopImmediatePropagation();
        clearTimeout(correction);
        isUndoing = stepsAway() !== 0;
        // A second press on "back" came in between, and the browser may still be on its way.
        if (isUndoing) correction = setTimeout(undo, 100);
        return;
      }
      const now = historyIndex();
      const delta = stepsAway();
      const isAgreed = now === agreed;
      agreed = null;
      function proceed(): void {
        agreed = now;
        history.go(delta);
      }
      const path = window.location.pathname + window.location.search;
      if (delta === 0 || isAgreed || !isHeld(proceed, path)) return;
      event.stopImmediatePropagation();
      undo();
    }
    window.addEventListener('popstate', onStep);
    const stopRequests = onWindowEvent(
      'vesk:request-draft-navigation',
      ({ proceed, path }, event) => {
        if (isHeld(proceed, path)) event.preventDefault();
      },
    );
    return () => {
      Object.assign(navigator, { push, replace });
      window.removeEventListener('popstate', onStep);
      clearTimeout(correction);
      stopRequests();
    };
  }, [navigator]);
}
