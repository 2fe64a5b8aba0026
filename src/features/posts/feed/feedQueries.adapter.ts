import type { QueryClient, QueryKey } from '@tanstack/react-query';
import type { ContextType } from '#core/scope.ts';

/** The account and the context whose posts are on screen. */
export interface PostScope {
  readonly accountId: string;
  readonly contextType: ContextType;
  readonly contextId: string;
}

/** The beginning of the keys of all feeds of a scope. */
export function feedQueryBase(scope: PostScope): QueryKey {
  return ['feed', scope.accountId, scope.contextType, scope.contextId];
}

export function postDetailQueryKey(scope: PostScope, postId: string): QueryKey {
  return ['post-detail', postId, scope.accountId, scope.contextType, scope.contextId];
}

/** Marks stale whatever shows posts of the scope, after a post was written, changed or deleted. */
export function invalidateFeedScope(
  queryClient: QueryClient,
  scope: PostScope,
  postId: string | null = null,
  {
    allDetails = false,
    refetchType = 'active',
  }: { allDetails?: boolean; refetchType?: 'active' | 'none' } = {},
): void {
  const holds = (root: string) => (query: { queryKey: QueryKey }) => {
    const [name, , ...owner] = query.queryKey;
    return (
      name === root && feedQueryBase(scope).every((part, i) => i === 0 || owner[i - 1] === part)
    );
  };
  const invalidate = (filters: Parameters<QueryClient['invalidateQueries']>[0]) =>
    void queryClient.invalidateQueries({ ...filters, refetchType });
  invalidate({ queryKey: feedQueryBase(scope) });
  if (allDetails) invalidate({ predicate: holds('post-detail') });
  else if (postId) invalidate({ queryKey: postDetailQueryKey(scope, postId), exact: true });
  invalidate({ predicate: holds('post-collection') });
}
