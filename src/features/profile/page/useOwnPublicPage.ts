import { useQuery } from '@tanstack/react-query';
import type { ActiveContext } from '#core/identity/scope.ts';

/**
 * One's own page as others read it, anew at every visit: the editor's reply has none of the figures
 * that it shows. Undefined until it is there, and where the backend refuses it.
 */
export function useOwnPublicPage<T>(
  { accountId, scope }: { accountId: string; scope: ActiveContext },
  active: boolean,
  read: () => Promise<T>,
): T | undefined {
  const { data } = useQuery({
    queryKey: ['own-public-page', accountId, scope.context_type, scope.context_id],
    queryFn: read,
    enabled: active,
    staleTime: 0,
    refetchOnMount: 'always',
    retry: false,
  });
  return data;
}
