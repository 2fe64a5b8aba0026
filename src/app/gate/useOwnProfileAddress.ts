import { useEffect } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { isOwnerProfileQuery, ownerProfilePath } from '#core/routing/paths.ts';
import { onWindowEvent } from '#core/page/windowEvents.ts';

/**
 * Whoever changes context on their own profile gets to the new one's. Its address is another, and
 * the old one would say that there is no such profile.
 */
export function useOwnProfileAddress(): void {
  const { pathname, search } = useLocation();
  const navigate = useNavigate();
  const isOwnProfile =
    pathname === ownerProfilePath('company') ||
    (pathname === ownerProfilePath('worker') && isOwnerProfileQuery(search));
  useEffect(() => {
    if (!isOwnProfile) return;
    return onWindowEvent('vesk:context-changed', (detail) => {
      void navigate(ownerProfilePath(detail.context_type), { replace: true });
    });
  }, [isOwnProfile, navigate]);
}
