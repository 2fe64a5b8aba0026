import { useEffect, useEffectEvent, useRef } from 'react';
import { useLocation } from 'react-router';
import { hasSingleQueryValue } from '#core/routing/paths.ts';

/** `?manage=visibility` opens the privacy panel as soon as it can, once for each entry of the history. */
export function useManageLink(canOpen: boolean, open: () => void): void {
  const { key, search } = useLocation();
  const isAsked = canOpen && hasSingleQueryValue(search, 'manage', 'visibility');
  const served = useRef<string>(null);
  const serve = useEffectEvent(open);
  useEffect(() => {
    if (!isAsked || served.current === key) return;
    served.current = key;
    serve();
  }, [isAsked, key]);
}
