/*
 * Joins the shared live snapshot with the runtime of the component that asks, and derives what may
 * be shown and whether a refresh makes sense. A snapshot made for another acting key counts as not
 * bound, so its state is not shown. Only the pending and failed marks are kept here.
 */
import { useState, useSyncExternalStore } from 'react';
import { useLazyStore } from '#core/page/lazyStore.ts';
import { idleLiveSnapshot, isWorkerOwner, type RecoveryPhase } from './live.records.ts';
import type { SpotifyPresence } from './presence.records.ts';
import type { SpotifyRuntime } from './runtime.controller.ts';

/**
 * Gives the same snapshot object at each call, as `useSyncExternalStore` requires; a new one each
 * time would render without end.
 */
const silent = { subscribeLive: () => () => {}, getSnapshot: () => idleLiveSnapshot };

/** `wanted`: the place that asks is the owner's own. */
export function useSpotifyLivePresence(runtime: SpotifyRuntime, wanted: boolean): SpotifyPresence {
  const isWanted = wanted && isWorkerOwner(runtime.scope) && runtime.spotifyLiveService !== null;
  const service = useLazyStore(isWanted ? runtime.spotifyLiveService : null, false);
  const { subscribeLive, getSnapshot } = service ?? silent;
  const live = useSyncExternalStore(subscribeLive, getSnapshot);
  const [pending, setPending] = useState(false);
  /** What the service said when a refresh failed: anything newer ends the failure. */
  const [failedAt, setFailedAt] = useState<object | null>(null);

  const isBound = live.actingKey === runtime.actingKey;
  const isOwn = isWanted && !(isBound && live.isUnlinked);
  const selected = isOwn && runtime.foreground;
  const available = selected && isBound && live.isConfirmed;
  const mayShow = isBound && (selected || runtime.canKeepPresentation());
  const presentationState = mayShow ? live.presentation : null;

  let recoveryPhase: RecoveryPhase = selected ? live.phase : 'unavailable';
  // The later line wins. A state that is shown but not confirmed reads 'checking', whatever the
  // service says, and once it is confirmed 'ready'.
  if (presentationState || (selected && !isBound)) recoveryPhase = 'checking';
  if (available) recoveryPhase = 'ready';
  const canRecover = selected && (available || recoveryPhase === 'unavailable');

  async function realign(): Promise<boolean> {
    if (!service || !canRecover || pending || !runtime.isCurrent()) return false;
    setPending(true);
    const isDone = await service.realign();
    setPending(false);
    // Taken after the read, so it is the snapshot that the failure left behind. The next
    // publication brings another object, and `failed` turns false without a reset.
    setFailedAt(isDone ? null : service.getSnapshot());
    return isDone;
  }

  return {
    isOwn,
    selected,
    available,
    presentationState,
    recoveryPhase,
    canRecover,
    pending,
    failed: failedAt === live,
    realign,
  };
}
