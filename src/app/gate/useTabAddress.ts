import { useEffect } from 'react';
import { useNavigate } from 'react-router';
import type { ContextType } from '#core/identity/scope.ts';
import { hubPath, isOwnerProfileQuery, ownerProfilePath } from '#core/routing/paths.ts';
import { onWindowEvent } from '#core/page/windowEvents.ts';

const companyPages = ['/CompanyRadar', '/TalentRadar', '/CompanyIntelligence', '/AnalyticsAzienda'];

/** Null where a worker and a company have the same page. */
function pathFor(type: ContextType, { pathname, search }: Location): string | null {
  // A company's hub leads a worker on by itself.
  if (pathname === hubPath('worker')) return hubPath(type);
  if (type === 'worker' && companyPages.includes(pathname)) return hubPath(type);
  // The open conversation belongs to whoever one was.
  if (pathname === '/Messaggi' && search) return '/Messaggi';
  const isOwnProfile =
    pathname === ownerProfilePath('company') ||
    (pathname === ownerProfilePath('worker') && isOwnerProfileQuery(search));
  return isOwnProfile ? ownerProfilePath(type) : null;
}

/**
 * Whoever changes context, or lost a company's, gets to a page of the new one. The old address would show
 * the other's hub, without the way back to who one was, or say that there is no such profile or page.
 */
export function useTabAddress(): void {
  const navigate = useNavigate();
  useEffect(
    () =>
      onWindowEvent('vesk:context-changed', ({ context_type: type }) => {
        // The window's address: the router's lags behind while a page is still loading.
        const path = pathFor(type, window.location);
        if (path) void navigate(path, { replace: true });
      }),
    [navigate],
  );
}
