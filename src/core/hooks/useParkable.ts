import { useEffect } from 'react';
import type { ParkRef } from '#core/identity/screenRuntime.ts';
import { useStable } from './useStable.ts';

/**
 * Lets the shell keep this screen mounted while it is hidden, if `canPark` holds when the person
 * leaves. A function is asked at that moment.
 */
export function useParkable(
  canParkRef: ParkRef | null | undefined,
  canPark: boolean | (() => boolean),
): void {
  const { test } = useStable({ test: () => (typeof canPark === 'function' ? canPark() : canPark) });
  useEffect(() => {
    if (!canParkRef) return;
    canParkRef.current = test;
    return () => {
      // The screen's next instance may have registered meanwhile.
      if (canParkRef.current === test) canParkRef.current = null;
    };
  }, [canParkRef, test]);
}
