import {
  notifyManager,
  type QueryClient,
  type QueryKey,
  useQueryClient,
} from '@tanstack/react-query';
import { useCallback, useSyncExternalStore } from 'react';

function useCache<T>(isAsked: boolean, read: (client: QueryClient) => T): T {
  const client = useQueryClient();
  const subscribe = useCallback(
    (listener: () => void) =>
      // The cache also speaks while React renders, when nothing may be drawn anew.
      isAsked ? client.getQueryCache().subscribe(notifyManager.batchCalls(listener)) : () => {},
    [client, isAsked],
  );
  return useSyncExternalStore(subscribe, () => read(client));
}

/** What the query cache holds under a key, for those who look at it but never ask for it. */
export function useCachedData<T>(queryKey: QueryKey | null): T | undefined {
  return useCache(queryKey !== null, (client) =>
    queryKey ? client.getQueryData<T>(queryKey) : undefined,
  );
}

/** Whether anything was read yet under a key; what it is does not matter. */
export function useHasCachedData(queryKey: QueryKey): boolean {
  return useCache(true, (client) => client.getQueryData(queryKey) !== undefined);
}
