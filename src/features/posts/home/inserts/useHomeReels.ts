import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import { useCachedData } from '#core/hooks/useCachedData.ts';
import { onComeback, onWindowEvent } from '#core/page/windowEvents.ts';
import { ephemeralListKey } from '#features/ephemeral/lists/ephemeralLists.records.ts';
import type {
  EphemeralRuntime,
  FlashReelRecord,
} from '#features/ephemeral/runtime/ephemeralRuntime.records.ts';
import { homeReelHeaderLimit } from '../../feed/insertPlanner.records.ts';

const none: readonly never[] = [];

/** Whoever is back sooner finds the Reels at the top that they left there. */
const freshMs = 300_000;

/** Shares out the Reels that Home has read: a few stand at its top, the others between the posts. */
export function useHomeReels(runtime: EphemeralRuntime | null) {
  const client = useQueryClient();
  const queryKey = runtime?.media ? ephemeralListKey(runtime, 'reel') : null;
  const all = useCachedData<readonly FlashReelRecord[]>(queryKey);
  const [headerIds, setHeaderIds] = useState<readonly string[]>(none);
  /** The list as it was when somebody asked for a new one: the next chooses the top anew. */
  const [outdated, setOutdated] = useState<unknown>(() => {
    // Whoever comes from publishing a Reel finds the list that was read before.
    const isInvalid = queryKey && client.getQueryState(queryKey)?.isInvalidated;
    return isInvalid ? (all ?? null) : null;
  });
  const isNewer = outdated !== null && all !== outdated;
  if (all?.length && (!headerIds.length || isNewer)) {
    setHeaderIds(all.slice(0, homeReelHeaderLimit).map(({ id }) => id));
    if (isNewer) setOutdated(null);
  }
  const renew = useEffectEvent(() => setOutdated(all ?? null));
  const renewOld = useEffectEvent(() => {
    const readAt = queryKey && client.getQueryState(queryKey)?.dataUpdatedAt;
    if (readAt && Date.now() - readAt >= freshMs) renew();
  });
  useEffect(() => {
    const stops = [
      // The list is read again then.
      onComeback(() => renewOld()),
      onWindowEvent('pullToRefresh', () => renew()),
      onWindowEvent('flashReelLifecycleChanged', ({ action }) => action === 'published' && renew()),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, []);
  const reels = useMemo(
    () =>
      all?.filter(
        ({ id, privacy, state }) =>
          privacy === 'public' && state === 'published' && !headerIds.includes(id),
      ) ?? none,
    [all, headerIds],
  );
  return { headerIds, reels };
}
