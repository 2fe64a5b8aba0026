import { useEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { useLate } from '#core/hooks/useLate.ts';
import { useNetworkBack } from '#core/hooks/useNetworkBack.ts';
import { isLivePageDown, isStartupTerminalShown, watchPresentation } from '#core/page/readiness.ts';
import { RetryPill } from '#ui/states/RetryPill.tsx';

/** A saved page cannot be pressed, and whoever looks at it for longer should know why. */
const patienceMs = 3000;

interface SavedPageNoticeProps {
  /** The session could not be checked. */
  failed: boolean;
  onRetry(): unknown;
}

/**
 * Over a saved page whose live one does not come: says so and tries again, also by itself when the
 * connection is back. Otherwise nobody could get past a page that cannot be pressed.
 */
export function SavedPageNotice({ failed, onRetry }: SavedPageNoticeProps) {
  const [hasEnded, setHasEnded] = useState(false);
  useEffect(
    () => watchPresentation(() => setHasEnded(isStartupTerminalShown() || isLivePageDown())),
    [],
  );
  const isStopped = failed || hasEnded;
  const isLate = useLate(true, patienceMs);

  useNetworkBack(isStopped, onRetry);
  useEffect(() => {
    if (!isStopped) return undefined;
    // What lies behind the saved page must not be reached by keyboard either. The way to other pages
    // lies above it, once there is one.
    const hidden = document.getElementById('quillorant-content') ?? document.getElementById('root');
    hidden?.setAttribute('inert', '');
    return () => hidden?.removeAttribute('inert');
  }, [isStopped]);

  return createPortal(
    <div role="status" className="ql-saved-notice">
      {(isStopped || isLate) && (
        <RetryPill onClick={() => void onRetry()}>
          {navigator.onLine ? 'Pagina non aggiornata. Riprova' : 'Sei offline. Riprova'}
        </RetryPill>
      )}
    </div>,
    document.body,
  );
}
