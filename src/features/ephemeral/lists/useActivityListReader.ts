import { useQuery, useQueryClient } from '@tanstack/react-query';
import {
  createContext,
  use,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useSyncExternalStore,
} from 'react';
import { useForParts } from '#core/hooks/useForParts.ts';
import { onComeback } from '#core/page/windowEvents.ts';
import type { EphemeralKind } from '../adapter/presentation.records.ts';
import { createActivityReader } from './activityReader.controller.ts';
import type { ActivityPhase, ActivityRegistry } from './activityRegistry.controller.ts';
import { ephemeralListQuery, type ListDefinition, listKeyOf } from './ephemeralLists.controller.ts';

/** Only the owner's own activity section provides one. */
export const ActivityReaderRegistryContext = createContext<ActivityRegistry | null>(null);

const lifetimes = {
  story: { gcTime: 3_600_000 },
  reel: { gcTime: 600_000 },
  highlights: { staleTime: 300_000, gcTime: 900_000 },
};

const never = () => () => {};
const alwaysIdle = (): ActivityPhase => 'idle';

export function useActivityRegistry() {
  const registry = use(ActivityReaderRegistryContext);
  const phase = useSyncExternalStore(
    registry?.subscribe ?? never,
    registry?.getSnapshot ?? alwaysIdle,
  );
  return { registry, phase };
}

/**
 * Reads the stories, highlights or Reels of a bar. Inside the owner's activity section the list also
 * joins the registry, and reads nothing while that proves the kept view.
 */
export function useActivityListReader<Kind extends EphemeralKind>(list: ListDefinition<Kind>) {
  const queryClient = useQueryClient();
  const { registry, phase } = useActivityRegistry();
  const reader = useForParts(
    [registry, queryClient, JSON.stringify(listKeyOf(list))],
    () => registry && createActivityReader(registry, queryClient, list),
  );
  useLayoutEffect(() => reader?.mount(), [reader]);

  const enabled = phase === 'idle';
  const query = useQuery({
    ...ephemeralListQuery({ ...list, read: reader?.read, result: reader?.result }),
    ...lifetimes[list.highlights ? 'highlights' : list.kind],
    enabled: enabled && list.runtime.foreground,
    refetchOnReconnect: !reader,
    // The proof compares the very list that this reader recorded, not one that was cached before it.
    ...(reader && { staleTime: Infinity, refetchOnMount: 'always' as const }),
  });
  const readAgain = useEffectEvent(() => {
    const stale = { queryKey: listKeyOf(list), exact: true, type: 'active', stale: true } as const;
    void queryClient.refetchQueries(stale, { cancelRefetch: false });
  });
  // A phone's application that slept was in the foreground all the time, as far as its lists know.
  useEffect(() => onComeback(() => readAgain()), []);
  // The query renders again only for members that were read, and a placeholder reads no `data`.
  const hasRows = query.data !== undefined;
  return {
    query,
    /** False while the kept view is being proved: nothing may be opened then. */
    enabled,
    /** False while the list has to show its placeholder. */
    ready: !reader || (hasRows && reader.hasBaseline()) || query.isError,
    /** To be called before a viewer or the creator opens. */
    vetoViewer: () => registry?.vetoViewer(),
  };
}
