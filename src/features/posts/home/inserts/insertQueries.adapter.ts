/*
 * Describes how the news and the people between posts are read, as options for a query. Both keys
 * start with the same prefix, so one call can read them all again, and both pass on the query's
 * abort signal as a check that throws once the read was cancelled.
 */
import { queryOptions } from '@tanstack/react-query';
import { actingOf } from '#core/identity/actingScope.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type { EphemeralRuntime } from '#features/ephemeral/runtime/ephemeralRuntime.records.ts';
import { toPeopleInsertItems } from '../../feed/insertPlanner.records.ts';
import type { NewsService } from '../../news/newsService.adapter.ts';

/** Without one, the queries must be switched off. */
type Reader = EphemeralRuntime | null;

/** The beginning of the keys of everything that stands between posts. */
export const insertKeys = (reader: Reader) => ['home-feed-inserts', reader?.lifetimeKey ?? null];

/** Proposals stay as they are until something says that they changed. */
const settings = { staleTime: Infinity, gcTime: 600_000, retry: false } as const;

/**
 * Runtime and service are taken as present inside queryFn, so the caller must keep enabled false
 * while either is null.
 */
export const newsInsertQuery = (runtime: Reader, service: NewsService | null) =>
  queryOptions({
    ...settings,
    queryKey: [...insertKeys(runtime), 'news'],
    queryFn: async ({ signal }) => {
      const { items } = await service!.list(
        { ...actingOf(runtime!.binding), categories: [], limit: 20, offset: 0 },
        { assertCurrent: () => signal.throwIfAborted() },
      );
      return items;
    },
  });

/**
 * The key leaves selfIdentities out: a new list alone starts no new read, and the key can be built
 * with an empty one to invalidate.
 */
export const peopleInsertQuery = (runtime: Reader, selfIdentities: readonly ProfileTarget[]) =>
  queryOptions({
    ...settings,
    queryKey: [...insertKeys(runtime), 'people'],
    queryFn: async ({ signal }) => {
      const { binding, networkService } = runtime!;
      const { workers, companies } = await networkService.searchPublicIdentities(
        {
          ...actingOf(binding),
          query: '',
          category: 'all',
          industry: 'all',
          opportunity_scope: 'career',
          limit: 12,
        },
        { assertCurrent: () => signal.throwIfAborted() },
      );
      // Whoever acts now is left out together with the other identities of the account.
      return toPeopleInsertItems({ workers, companies }, [binding.scope, ...selfIdentities]);
    },
  });
