/*
 * Settles how lists of stories, highlights and Reels are requested and cached. Key and request
 * both derive from one `ListDefinition`, and `ephemeralListQuery` joins them into query options.
 * An optional `ListRecorder` sits in the path of the data, first around the fetch and then around
 * the rows. The refresh after a publish uses the same keys to replace what is cached.
 */
import { type QueryClient, type QueryKey, queryOptions } from '@tanstack/react-query';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type { ContentRow, FlashReel, Story } from '../adapter/content.records.ts';
import type { ListOptions } from '../adapter/ephemeralCalls.records.ts';
import type { EphemeralKind } from '../adapter/presentation.records.ts';
import type { ContentRuntime } from '../runtime/ephemeralRuntime.controller.ts';
import { ephemeralListKey, ephemeralListLimits, highlightsKey } from './ephemeralLists.records.ts';

export type RowOf<Kind extends EphemeralKind> = { story: Story; reel: FlashReel }[Kind];

export interface ListPage {
  items: readonly ContentRow[];
  next_cursor?: string | null;
}

export interface ListDefinition<Kind extends EphemeralKind> {
  runtime: ContentRuntime;
  kind: Kind;
  /** One author; everybody unless given. */
  target?: ProfileTarget | null;
  /** Only the target's highlights. */
  highlights?: boolean;
}

/**
 * `read` sees the whole page with its cursor, and `result` then gets only the rows. What `result`
 * returns is cached as the same array, since structural sharing is off, so a recorder can later
 * recognise it by identity.
 */
export interface ListRecorder {
  read<Page extends ListPage>(fetch: () => Promise<Page>): Promise<Page>;
  result<Rows extends readonly object[]>(rows: Rows): Rows;
}

export function listRequestOf({
  kind,
  target,
  highlights,
}: ListDefinition<EphemeralKind>): ListOptions {
  // Absent parts add no member at all: stories of everybody give just `{ limit: 40 }`.
  return {
    limit: ephemeralListLimits[kind],
    ...(target && {
      target_context_type: target.context_type,
      target_context_id: target.context_id,
    }),
    ...(highlights && { include_highlights: true }),
  };
}

export const listKeyOf = ({ runtime, kind, target, highlights }: ListDefinition<EphemeralKind>) =>
  highlights && target ? highlightsKey(runtime, target) : ephemeralListKey(runtime, kind, target);

/** The one definition of a list of stories or Reels, for everybody who shows or preloads it. */
export function ephemeralListQuery<Kind extends EphemeralKind>(
  list: ListDefinition<Kind> & Partial<ListRecorder>,
) {
  // Without a recorder the fetch and the rows pass through unchanged.
  const { runtime, kind, read = (fetch) => fetch(), result = (rows) => rows } = list;
  const { storyUiService, reelUiService, foreground } = runtime;
  const request = listRequestOf(list);
  async function readRows(): Promise<readonly object[]> {
    return kind === 'story'
      ? (await read(() => storyUiService.getVisibleStories(request))).stories
      : (await read(() => reelUiService.getVisibleFlashReels(request))).reels;
  }
  return queryOptions({
    queryKey: listKeyOf(list),
    queryFn: async () => result(await readRows()) as readonly RowOf<Kind>[],
    // A read that the background cut off is made again at the return.
    enabled: foreground,
    staleTime: 30_000,
    gcTime: 60_000,
    retry: false,
    // An invalidation removes the saved Home, and only a new list makes Home save itself again.
    structuralSharing: false,
    refetchOnMount: true,
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
  });
}

/** Makes a new story appear in every list of its author's own. */
export async function refreshStoryListsAfterPublish(options: {
  runtime: ContentRuntime;
  queryClient: QueryClient;
}): Promise<void> {
  const { runtime, queryClient } = options;
  const { scope } = runtime.binding;
  const { assertCurrent } = runtime.creator;
  const ofProfile = [ephemeralListKey(runtime, 'story', scope), highlightsKey(runtime, scope)];
  const all: QueryKey[] = [ephemeralListKey(runtime, 'story'), ...ofProfile];
  assertCurrent();
  // A read that began before the publish could otherwise finish late and store a list without the
  // new story.
  await Promise.all(all.map((queryKey) => queryClient.cancelQueries({ queryKey })));
  assertCurrent();
  // Only marks the lists as stale. Those that nobody shows now keep the mark and are read when
  // they are next mounted.
  for (const queryKey of all) void queryClient.invalidateQueries({ queryKey, refetchType: 'none' });
  // Home's list is fetched even if it is not on screen, and its failure rejects the whole refresh.
  // The profile's lists are read only where they are shown, and `refetchQueries` does not pass on
  // their failures. `cancelRefetch: false` joins a read that is already running.
  await Promise.all([
    queryClient.fetchQuery({ ...ephemeralListQuery({ runtime, kind: 'story' }), staleTime: 0 }),
    ...ofProfile.map((queryKey) =>
      queryClient.refetchQueries({ queryKey, type: 'active' }, { cancelRefetch: false }),
    ),
  ]);
  // The identity may have changed during the reads, in which case the caller must not take the
  // refresh as done.
  assertCurrent();
}
