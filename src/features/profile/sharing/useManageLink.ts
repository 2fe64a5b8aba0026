import { useEffect, useEffectEvent } from 'react';
import { useLocation } from 'react-router';
import { hasSingleQueryValue } from '#core/routing/paths.ts';

/** The entries that opened it. Going back to one may build its page anew. */
const served = new Set<string>();

/** `?manage=visibility` opens the privacy panel as soon as it can, once for each entry of the history. */
export function useManageLink(canOpen: boolean, open: () => void): void {
  const { key, search } = useLocation();
  const isAsked = canOpen && hasSingleQueryValue(search, 'manage', 'visibility');
  const serve = useEffectEvent(open);
  useEffect(() => {
    if (!isAsked || served.has(key)) return;
    served.add(key);
    serve();
  }, [isAsked, key]);
}
