/*
 * Turns finished pulls on the main element into refreshes and returns what the indicator should
 * show. The gesture reports distances into `shown`, and a completed pull starts `refresh`, which
 * holds the indicator until the work and a minimum time are over. Going to the background,
 * disabling or unmounting retires a running refresh: its `assertCurrent` then throws, though its
 * promise runs on.
 */
import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { assertWhile, createLatest } from '#core/data/currency.ts';
import { isDocumentVisible, isPageSeen, onWindowEvent } from '#core/page/windowEvents.ts';
import { attachPullGesture } from './pullGesture.ts';

const minIntervalMs = 900;
const minShownMs = 320;
const idle = { pullDistance: 0, isRefreshing: false };

interface PullToRefresh {
  mainRef: RefObject<HTMLElement | null>;
  disabled: boolean;
  isInteractive(): boolean;
  onRefresh(options: { assertCurrent(): void }): unknown;
}

/** One page's pull: mount it anew for another page, so that nothing of the last one counts. */
export function usePullToRefresh({ mainRef, disabled, isInteractive, onRefresh }: PullToRefresh) {
  const [shown, setShown] = useState(idle);
  const page = useRef({ isInteractive, onRefresh });
  // A ref, so the interval and the pending mark survive when `disabled` toggles and the effect
  // runs again.
  const last = useRef({ startedAt: 0, pending: false });
  // Keeps the newest callbacks within reach of the effect below, which therefore need not reattach
  // its listeners on every render.
  useLayoutEffect(() => {
    page.current = { isInteractive, onRefresh };
  });

  useEffect(() => {
    const root = mainRef.current;
    if (disabled || !root) return;
    const isCurrent = () => isPageSeen() && page.current.isInteractive();
    const refreshes = createLatest(isCurrent);

    const refresh = async () => {
      const startedAt = Date.now();
      if (last.current.pending || startedAt - last.current.startedAt < minIntervalMs) return;
      if (!isCurrent() || navigator.onLine === false) return;
      // Set before the first await, so a second pull in the meantime is turned away.
      last.current = { startedAt, pending: true };
      setShown({ pullDistance: 0, isRefreshing: true });
      try {
        await page.current.onRefresh({
          assertCurrent: assertWhile(refreshes.begin(), 'MANUAL_REFRESH_RETIRED'),
        });
      } catch {
        // The screen shows its own failure; the indicator only goes.
      }
      // Waits out the rest of the 320 ms: 220 after a refresh of 100 ms. A longer refresh gives a
      // negative delay, which fires without further waiting.
      await new Promise((done) => setTimeout(done, startedAt + minShownMs - Date.now()));
      // Reached after failures as well, since the catch swallows them; otherwise one failed
      // refresh would block later pulls.
      last.current.pending = false;
      setShown(idle);
    };
    /** What was begun before the background no longer counts after it. */
    const retire = () => {
      refreshes.retire();
      setShown(idle);
    };

    const detach = attachPullGesture({
      root,
      isCurrent,
      onDistance: (pullDistance) =>
        setShown((before) =>
          // Every tap begins and ends at no distance: nothing is drawn anew for it.
          before.pullDistance === pullDistance ? before : { ...before, pullDistance },
        ),
      onRefresh: () => void refresh(),
    });
    const onVisibility = () => {
      if (!isDocumentVisible()) retire();
    };
    document.addEventListener('visibilitychange', onVisibility);
    const stopNative = onWindowEvent('vesk:native-app-state-change', ({ isActive }) => {
      if (!isActive) retire();
    });
    return () => {
      detach();
      document.removeEventListener('visibilitychange', onVisibility);
      stopNative();
      retire();
    };
  }, [mainRef, disabled]);

  return shown;
}
