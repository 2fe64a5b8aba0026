import { useEffect } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { useAuth } from '#core/identity/auth.ts';
import { isNativePlatform } from '#core/native/platform.ts';
import { devAccessPath } from '#core/routing/paths.ts';

/**
 * Whoever has chosen a new password signs in with it. In a browser only one address has the form for
 * that, and the consent page its own; a closed session may have led to the recovery from any other.
 */
export function useRecoveryAddress(): void {
  const { isRecoveringPassword } = useAuth();
  const { pathname } = useLocation();
  const navigate = useNavigate();
  const isElsewhere = isRecoveringPassword && !isNativePlatform() && pathname !== '/OAuthConsent';
  useEffect(() => {
    if (isElsewhere) void navigate(devAccessPath, { replace: true });
  }, [isElsewhere, navigate]);
}
