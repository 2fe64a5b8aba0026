import { useEffect, useRef } from 'react';
import type { AuthState } from '#core/identity/auth.ts';
import { toast } from '#ui/overlays/toast.tsx';

/** What was said to one person does not stay over the screens of the next. */
export function useOwnToasts({ user, isLoadingAuth }: AuthState): void {
  const accountId = user?.id ?? null;
  const told = useRef(accountId);
  useEffect(() => {
    // While a session is checked again it is nobody's for a moment.
    if (isLoadingAuth || told.current === accountId) return;
    told.current = accountId;
    toast.dismiss();
  }, [isLoadingAuth, accountId]);
}
