import { useEffect } from 'react';
import { useNavigate } from 'react-router';
import { isOwnerProfileQuery, ownerProfilePath } from '#core/routing/paths.ts';
import { onWindowEvent } from '#core/page/windowEvents.ts';

const isOwnProfile = ({ pathname, search }: Location) =>
  pathname === ownerProfilePath('company') ||
  (pathname === ownerProfilePath('worker') && isOwnerProfileQuery(search));

/**
 * Whoever changes context on their own profile gets to the new one's. Its address is another, and
 * the old one would say that there is no such profile.
 */
export function useOwnProfileAddress(): void {
  const navigate = useNavigate();
  useEffect(
    () =>
      onWindowEvent('vesk:context-changed', (detail) => {
        // The window's address: the router's lags behind while a page is still loading.
        if (!isOwnProfile(window.location)) return;
        void navigate(ownerProfilePath(detail.context_type), { replace: true });
      }),
    [navigate],
  );
}
