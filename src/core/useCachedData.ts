import { type QueryKey, useQueryClient } from '@tanstack/react-query';
import { useCallback, useSyncExternalStore } from 'react';

/** What the query cache holds under a key, for those who look at it but never ask for it. */
export function useCachedData<T>(queryKey: QueryKey | null): T | undefined {
  const client = useQueryClient();
  const isAsked = queryKey !== null;
  const subscribe = useCallback(
    (listener: () => void) => (isAsked ? client.getQueryCache().subscribe(listener) : () => {}),
    [client, isAsked],
  );
  return useSyncExternalStore(subscribe, () =>
    queryKey ? client.getQueryData<T>(queryKey) : undefined,
  );
}
