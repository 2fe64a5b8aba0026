import { type QueryClient, type QueryKey, queryOptions } from '@tanstack/react-query';
import { actingOf } from '#core/identity/actingScope.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type { EphemeralRuntime } from '#features/ephemeral/runtime/ephemeralRuntime.records.ts';
import { validateAuthorConnection } from './author.records.ts';

type Reader = Pick<EphemeralRuntime, 'binding' | 'lifetimeKey'>;

/** Where the cache keeps what it knows of authors: of one, or the beginning of the keys of all. */
export function authorQueryKey(
  root: 'post-author-connection-v1' | 'post-author-reel-availability',
  { binding: { accountId, scope }, lifetimeKey }: Reader,
  target?: ProfileTarget,
): QueryKey {
  const reader = [accountId, scope.context_type, scope.context_id, lifetimeKey];
  return [root, ...reader, ...(target ? [target.context_type, target.context_id] : [])];
}

/** Holds until something may have changed it, and is read once however many cards show the author. */
export const authorQuerySettings = { staleTime: Infinity, gcTime: 300_000, retry: false } as const;

/**
 * What was read so far no longer counts, and what is being read will not either. `reread`: whatever
 * is on screen is asked for again at once, the rest when it comes on screen.
 */
export function forgetAuthors(client: QueryClient, queryKey: QueryKey, reread = true): void {
  client.removeQueries({ queryKey, type: 'inactive' });
  for (const query of client.getQueryCache().findAll({ queryKey })) query.reset();
  if (reread) void client.refetchQueries({ queryKey });
}

export function authorConnectionQuery(runtime: EphemeralRuntime, target: ProfileTarget) {
  return queryOptions({
    ...authorQuerySettings,
    queryKey: authorQueryKey('post-author-connection-v1', runtime, target),
    queryFn: async ({ signal }) => {
      const command = {
        ...actingOf(runtime.binding),
        target_context_type: target.context_type,
        target_context_id: target.context_id,
      };
      const assertCurrent = () => signal.throwIfAborted();
      return validateAuthorConnection(
        await runtime.networkService.getConnectionStatus(command, { assertCurrent }),
      );
    },
  });
}
