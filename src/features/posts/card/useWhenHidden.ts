import { useEffect, useEffectEvent } from 'react';
import { isDocumentVisible } from '#core/page/windowEvents.ts';

/** For what is open on a card: behind the person's back it closes. */
export function useWhenHidden(run: () => void): void {
  const runLatest = useEffectEvent(run);
  useEffect(() => {
    const check = () => {
      if (!isDocumentVisible()) runLatest();
    };
    document.addEventListener('visibilitychange', check);
    return () => document.removeEventListener('visibilitychange', check);
  }, []);
}
