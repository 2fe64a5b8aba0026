import { hashKey, type QueryClient } from '@tanstack/react-query';
import { codeError } from '#core/data/errors.ts';
import { actingOf } from '#core/identity/actingScope.ts';
import type { ContentRow } from '../adapter/content.records.ts';
import type { EphemeralKind } from '../adapter/presentation.records.ts';
import type { ActivityReaderLeaf, ActivityRegistry } from './activityRegistry.controller.ts';
import {
  type ListDefinition,
  listKeyOf,
  type ListPage,
  type ListRecorder,
  listRequestOf,
} from './ephemeralLists.controller.ts';

/** The same text for the same page, whatever the order of its members. */
const digestOf = ({ items, next_cursor }: ListPage) => hashKey([items, next_cursor]);

/** How long until the first story expires; not a number when a date cannot be read. */
function timeLeft(items: readonly ContentRow[], serverTime: string | null | undefined): number {
  const expiring = items.filter(
    ({ kind, lifetime }) => kind === 'story' && lifetime !== 'highlight',
  );
  const now = Date.parse(serverTime ?? '');
  return Math.min(...expiring.map(({ expires_at }) => Date.parse(expires_at ?? '') - now));
}

/** Remembers what one list read last, in order to prove later that the backend still gives that. */
export function createActivityReader(
  registry: ActivityRegistry,
  queryClient: QueryClient,
  list: ListDefinition<EphemeralKind>,
) {
  const { runtime, kind, highlights } = list;
  let isActive = false;
  /** Rises with every read and every unmount: whatever began earlier no longer counts. */
  let revision = 0;
  let baseline: { digest: string; rows: readonly object[] | null } | null = null;
  let deadline = Infinity;
  let expiry: ReturnType<typeof setTimeout> | undefined;

  function reset(): void {
    revision += 1;
    baseline = null;
    deadline = Infinity;
    clearTimeout(expiry);
  }

  function guardOf(mine: number) {
    return () => {
      if (!isActive || mine !== revision) throw codeError('ACTIVITY_READER_RETIRED');
    };
  }

  const recorder: ListRecorder = {
    async read(fetch) {
      reset();
      const check = guardOf(revision);
      check();
      const page = await fetch().finally(check);
      if (page.next_cursor === undefined) throw codeError('ACTIVITY_BASELINE_REQUIRED');
      baseline = { digest: digestOf(page), rows: null };
      return page;
    },
    result(rows) {
      if (!baseline) throw codeError('ACTIVITY_READER_RETIRED');
      baseline.rows = rows;
      return rows;
    },
  };

  const leaf: ActivityReaderLeaf = {
    key: kind === 'reel' ? 'reels' : highlights ? 'highlights' : 'stories',
    revision: () => revision,
    validNow: () => isActive && performance.now() < deadline,
    isIdle() {
      const query = queryClient.getQueryState(listKeyOf(list));
      const isSettled = query?.status === 'success' && query.fetchStatus === 'idle';
      return isSettled && !query.isInvalidated && query.data === baseline?.rows;
    },
    async prove(check) {
      const checkReader = guardOf(revision);
      const assertCurrent = () => {
        checkReader();
        check();
      };
      const startedAt = performance.now();
      // Not through the screens' services: those answer nothing while the session is being checked.
      const { storyService, reelService, binding } = runtime;
      const read =
        kind === 'story' ? storyService.getVisibleStories : reelService.getVisibleFlashReels;
      assertCurrent();
      const page = await read({ ...listRequestOf(list), ...actingOf(binding) }, { assertCurrent });
      assertCurrent();
      const left = timeLeft(page.items, page.server_time);
      if (!page.success || digestOf(page) !== baseline?.digest || Number.isNaN(left)) return false;
      deadline = startedAt + left;
      clearTimeout(expiry);
      if (left < Infinity) expiry = setTimeout(registry.retire, deadline - performance.now());
      return leaf.validNow();
    },
  };

  return Object.freeze({
    ...recorder,
    hasBaseline: () => Boolean(baseline?.rows),
    /** Joins the registry until the returned function is called. */
    mount(): () => void {
      isActive = true;
      const leave = registry.register(leaf);
      return () => {
        isActive = false;
        reset();
        leave();
      };
    },
  });
}
