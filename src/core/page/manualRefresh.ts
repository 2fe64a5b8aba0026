import { useEffect, useLayoutEffect, useRef } from 'react';
import type { ManualRefreshTarget, ScreenRuntime } from '#core/identity/screenRuntime.ts';

interface ManualRefreshOptions {
  targetRef: ScreenRuntime['manualRefreshRef'] | null | undefined;
  key: string;
  enabled?: boolean;
  isCurrent(): boolean;
  refresh: ManualRefreshTarget['refresh'];
}

/** Lets a pull on the page reload this screen, for as long as it is mounted and enabled. */
export function useManualRefreshTarget({
  targetRef,
  key,
  enabled = true,
  isCurrent,
  refresh,
}: ManualRefreshOptions): void {
  const screen = useRef({ isCurrent, refresh });
  useLayoutEffect(() => {
    screen.current = { isCurrent, refresh };
  });
  useEffect(() => {
    if (!targetRef || !enabled) return;
    let live = true;
    const target: ManualRefreshTarget = {
      key,
      isCurrent: () => live && screen.current.isCurrent(),
      refresh(options) {
        if (!target.isCurrent()) return false;
        options.assertCurrent();
        return screen.current.refresh(options);
      },
    };
    targetRef.current = target;
    return () => {
      live = false;
      // Another screen may have registered meanwhile.
      if (targetRef.current === target) targetRef.current = null;
    };
  }, [targetRef, key, enabled]);
}
