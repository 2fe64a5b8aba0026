import { useEffect, useRef, useState } from 'react';
import type { IsCurrent } from '#core/data/currency.ts';

/**
 * For work that carries no id and may take long, as a share sheet does: a held command would give it
 * up after its time-out. `isCurrent` ends with the component.
 */
export function useOneAtATime() {
  const [isBusy, setBusy] = useState(false);
  const state = useRef({ isMounted: false, isRunning: false });
  useEffect(() => {
    const mine = state.current;
    mine.isMounted = true;
    return () => {
      mine.isMounted = false;
    };
  }, []);

  async function alone(work: (isCurrent: IsCurrent) => Promise<void>): Promise<void> {
    const mine = state.current;
    if (mine.isRunning || !mine.isMounted) return;
    mine.isRunning = true;
    setBusy(true);
    try {
      await work(() => mine.isMounted);
    } finally {
      mine.isRunning = false;
      setBusy(false);
    }
  }

  return [isBusy, alone] as const;
}
