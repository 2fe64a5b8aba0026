import { useEffect, useRef } from 'react';
import { useAuth } from '#core/identity/auth.ts';
import { signInToast, toast } from '#ui/overlays/toast.tsx';

/**
 * What was said to one person does not stay over the screens of the next. It belongs above everything
 * that a check of the session takes off the screen: the toasts themselves come back after that.
 */
export function useOwnToasts(): void {
  const { user, isLoadingAuth, authError, sessionContinuity } = useAuth();
  const accountId = user?.id ?? null;
  const told = useRef<string | null>(null);
  // While a session is checked or could not be, whoever comes back may be the same.
  const isKnown = accountId !== null || (!isLoadingAuth && !authError);
  useEffect(() => {
    if (!isKnown) return;
    if (told.current && told.current !== accountId) toast.dismiss();
    told.current = accountId;
  }, [isKnown, accountId]);
  // Another one for each sign-in.
  useEffect(() => {
    if (sessionContinuity) toast.dismiss(signInToast);
  }, [sessionContinuity]);
}
