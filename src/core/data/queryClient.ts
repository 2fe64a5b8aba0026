import { QueryClient } from '@tanstack/react-query';
import { onNetworkBack, onWindowEvent } from '#core/page/windowEvents.ts';
import { errorStatus } from './errors.ts';
import { isRefusedRead } from './refusals.ts';

const finalStatuses = new Set([400, 401, 403, 404, 409, 422, 429]);

export const queryClient = new QueryClient({
  defaultOptions: {
    queries: {
      refetchOnWindowFocus: false,
      /** What was invalidated while nobody looked at it is read again for whoever comes back to it. */
      refetchOnMount: ({ state }) => state.isInvalidated,
      refetchOnReconnect: false,
      staleTime: 300_000,
      gcTime: 1_800_000,
      structuralSharing: true,
      retry(failures, error) {
        const status = errorStatus(error);
        if (status !== undefined && finalStatuses.has(status)) return false;
        if (typeof navigator !== 'undefined' && navigator.onLine === false) return false;
        const reachedBackend = status !== undefined || 'response' in error;
        return failures < (reachedBackend ? 1 : 3);
      },
      retryDelay: (attempt) => Math.min(750 * 2 ** attempt, 4000),
    },
    mutations: { retry: false },
  },
});

/** Called at every change of session, so that no account sees another one's answers. */
export function clearQueryCache(): void {
  queryClient.clear();
}

/** Reads again what somebody with other rights may see otherwise. Returns its end. */
export function followRights(): () => void {
  return onWindowEvent('vesk:rights-changed', () => {
    void queryClient.invalidateQueries({}, { cancelRefetch: false });
  });
}

/** Reads again what is on screen and met no answer, whenever there may be one. Returns its end. */
export function retryFailedQueries(): () => void {
  return onNetworkBack(() => {
    void queryClient.refetchQueries(
      {
        type: 'active',
        predicate: ({ state }) => state.status === 'error' && !isRefusedRead(state.error),
      },
      { cancelRefetch: false },
    );
  });
}
