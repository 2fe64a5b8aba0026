import { useCallback, useEffect, useRef, useState } from 'react';
import type { SessionViewRuntime } from '#core/identity/auth.ts';
import { isDocumentVisible, onWindowEvent } from '#core/page/windowEvents.ts';

/**
 * Whether the person sees the page. The epoch counts the times they left it while the session could
 * not vouch for what stayed on screen: work begun before such a time must not go on.
 */
export function useForeground(runtime: SessionViewRuntime) {
  const [foreground, setForeground] = useState(isDocumentVisible);
  const epoch = useRef(0);
  useEffect(() => {
    let isAppActive = !document.body.hasAttribute('data-native-session-paused');
    const update = () => {
      const isSeen = isDocumentVisible() && isAppActive;
      if (!isSeen && !runtime.canKeepSessionView()) epoch.current += 1;
      setForeground(isSeen);
    };
    document.addEventListener('visibilitychange', update);
    const stop = onWindowEvent('vesk:native-app-state-change', (detail) => {
      isAppActive = detail.isActive;
      update();
    });
    return () => {
      document.removeEventListener('visibilitychange', update);
      stop();
    };
  }, [runtime]);
  return { foreground, getVisibilityEpoch: useCallback(() => epoch.current, []) };
}
