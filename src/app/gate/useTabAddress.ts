import { useEffect } from 'react';
import { useNavigate } from 'react-router';
import type { ContextType } from '#core/identity/scope.ts';
import { hubPath, isOwnerProfileQuery, ownerProfilePath } from '#core/routing/paths.ts';
import { onWindowEvent } from '#core/page/windowEvents.ts';

/** The tabs whose pages differ between a worker and a company. */
function tabPathAt({ pathname, search }: Location) {
  // A company's hub leads a worker on by itself.
  if (pathname === hubPath('worker')) return hubPath;
  // The open conversation belongs to whoever one was.
  if (pathname === '/Messaggi' && search) return () => '/Messaggi';
  const isOwnProfile =
    pathname === ownerProfilePath('company') ||
    (pathname === ownerProfilePath('worker') && isOwnerProfileQuery(search));
  return isOwnProfile ? (type: ContextType) => ownerProfilePath(type) : null;
}

/**
 * Whoever changes context on such a tab gets to the new one's page. The old address would show the
 * other's hub, without the way back to who one was, or say that there is no such profile.
 */
export function useTabAddress(): void {
  const navigate = useNavigate();
  useEffect(
    () =>
      onWindowEvent('vesk:context-changed', ({ context_type: type }) => {
        // The window's address: the router's lags behind while a page is still loading.
        const tabPath = tabPathAt(window.location);
        if (tabPath) void navigate(tabPath(type), { replace: true });
      }),
    [navigate],
  );
}
