/*
 * Publishes the track that plays now for the acting profile, and pairs how that went with the
 * track that a given worker shares. Each outcome is stored together with the lifetime object it
 * was started in, so a status from another acting key or foreground state reads as idle without
 * any clean-up.
 */
import { useState } from 'react';
import { assertWhile } from '#core/data/currency.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import { useForParts } from '#core/hooks/useForParts.ts';
import type { SpotifyRuntime } from '../live/runtime.controller.ts';
import { useAuthorSpotifyActivity } from './useAuthorSpotifyActivity.ts';

export const sharedTrackStatusLabels = {
  idle: 'Aggiornamento manuale · visibile per circa un minuto',
  pending: 'Verifica del brano…',
  published: 'Brano condiviso per circa un minuto.',
  unavailable: 'Nessun brano pubblico in riproduzione da condividere.',
  error:
    'Non è stato possibile verificare il brano. Apri le impostazioni Spotify per controllare il collegamento.',
};
type ShareStatus = keyof typeof sharedTrackStatusLabels;

/** Shares the track that plays now. Leaving the page forgets how that went. */
export function useShareRefresh(runtime: SpotifyRuntime) {
  // The object is empty because only its identity counts: a change of acting key or foreground
  // makes a new one.
  const lifetime = useForParts([runtime.actingKey, runtime.foreground], () => ({}));
  const [last, setLast] = useState<{ lifetime: object; status: ShareStatus } | null>(null);
  const status = last?.lifetime === lifetime ? last.status : 'idle';

  async function refresh(): Promise<void> {
    // Nothing is sent while a share is pending or once the runtime is no longer current.
    if (status === 'pending' || !runtime.isCurrent()) return;
    // This very object marks the attempt: the comparison after the await holds only while nothing
    // newer has taken its place.
    const mine = { lifetime, status: 'pending' } as const;
    setLast(mine);
    const assertCurrent = assertWhile(runtime.isCurrent, 'SPOTIFY_SURFACE_RETIRED');
    // A rejection becomes the status 'error' here, so the page shows a sentence and refresh itself
    // does not reject for it.
    const outcome = await withWriteTimeout(() =>
      runtime.service.publishCurrentActivity(runtime.acting, { assertCurrent }),
    ).catch(() => ({ status: 'error' }) as const);
    setLast((latest) => (latest === mine ? { lifetime, status: outcome.status } : latest));
  }
  return { status, refresh };
}

/** The track that a worker shares and, where that worker is the viewer, the way to share one. */
export function useSharedSpotifyActivity(runtime: SpotifyRuntime, workerId: string, on: boolean) {
  const { scope, foreground } = runtime;
  const enabled = on && foreground;
  const author = { context_type: 'worker', context_id: workerId };
  const activity = useAuthorSpotifyActivity(author, enabled);
  return {
    ...useShareRefresh(runtime),
    activity: enabled ? activity : null,
    canRefresh: enabled && scope.context_type === 'worker' && scope.context_id === workerId,
  };
}
