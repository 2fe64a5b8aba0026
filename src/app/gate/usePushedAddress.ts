import { useLayoutEffect } from 'react';
import { useLocation, useNavigate } from 'react-router';
import type { ScopeRef } from '#core/identity/scope.ts';
import { isForOtherProfileText } from '#core/routing/pushedNotice.ts';
import { toast } from '#ui/overlays/toast.tsx';

/** They say themselves that what was meant for another profile is not available. */
const readersOfTheirOwn = ['/SignalCenter', '/ProvePratiche'];

/**
 * A notice that opens the application names in its address the profile that it was sent to. Under that
 * one the address becomes that of any link; under another it would open what is not theirs, or nothing.
 */
export function usePushedAddress({ isReady, context_type, context_id }: ScopeRef): void {
  const { pathname, search } = useLocation();
  const navigate = useNavigate();
  const query = new URLSearchParams(search);
  const isPushed = query.has('pushContextType') || query.has('pushContextId');
  const isDue = isReady && isPushed && !readersOfTheirOwn.includes(pathname);
  const isTheirs =
    query.get('pushContextType') === context_type && query.get('pushContextId') === context_id;
  query.delete('pushContextType');
  query.delete('pushContextId');
  const address = [pathname, query.toString()].filter(Boolean).join('?');
  useLayoutEffect(() => {
    if (!isDue) return;
    void navigate(isTheirs ? address : '/Notifiche', { replace: true });
    if (!isTheirs) toast.error(isForOtherProfileText);
  }, [isDue, isTheirs, address, navigate]);
}
