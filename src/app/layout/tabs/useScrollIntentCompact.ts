import { type RefObject, useEffect, useRef, useState } from 'react';
import type { CompactState, ScrollIntent } from './scrollIntent.ts';

/**
 * Whether scrolling has shrunk the tab bar. Each page gets a fresh watcher; the size itself
 * carries over, so that moving between pages does not make the bar jump.
 */
export function useScrollIntentCompact({
  mainRef,
  navigationKey,
  enabled,
  watch,
}: {
  mainRef: RefObject<HTMLElement | null>;
  navigationKey: string;
  enabled: boolean;
  watch: (state: CompactState) => ScrollIntent;
}): { compact: boolean; resetScrollIntent: () => void } {
  const [compact, setCompact] = useState(false);
  const current = useRef(false);
  const intent = useRef<ScrollIntent | null>(null);
  useEffect(() => {
    const element = mainRef.current;
    if (!element || !enabled) return;
    const watcher = watch({
      element,
      readCompact: () => current.current,
      onCompact(next) {
        current.current = next;
        setCompact(next);
      },
    });
    intent.current = watcher;
    return watcher.dispose;
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- a navigation starts a new gesture
  }, [mainRef, navigationKey, enabled, watch]);
  return { compact, resetScrollIntent: () => intent.current?.reset() };
}
