import { type RefObject, type SyntheticEvent, useRef, useState } from 'react';

type MediaEvent = SyntheticEvent<HTMLMediaElement>;

/** A new address lasts longer: what fails sooner fails for another reason. */
const freshMs = 30_000;
/** A player without sound output gets a little further at every try. */
const nearSeconds = 5;

/**
 * Plays from a signed address: `<video {...source} />`, with one component (or `key`) for each file.
 * A new `src` would restart the playback, so a renewed address is taken only once the old one fails,
 * and the playback goes on where it was. `placeRef` keeps that, in seconds, for the next player: a hidden
 * page gives up its private files, and the players with them.
 */
export function useMediaSource(
  address: string | undefined,
  renew: () => Promise<unknown>,
  placeRef?: RefObject<number>,
) {
  const [src, setSrc] = useState(address);
  const [trouble, setTrouble] = useState<'none' | 'renewing' | 'failed'>('none');
  const stoppedAt = useRef<{ time: number; wasPlaying: boolean } | null>(null);
  const lastFailure = useRef({ time: 0, countsUntil: 0 });
  if (address !== src && (trouble !== 'none' || !src || !address)) {
    setSrc(address);
    setTrouble('none');
  }

  async function onError({ currentTarget: media }: MediaEvent): Promise<void> {
    // One that fails before it has loaded still stands at its beginning.
    const time = media.currentTime || (placeRef?.current ?? 0);
    stoppedAt.current ??= { time, wasPlaying: !media.paused };
    // A file that soon fails again at about the same place is broken: further addresses would not help.
    const { time: place } = stoppedAt.current;
    const { time: lastPlace, countsUntil } = lastFailure.current;
    const isNear = Math.abs(place - lastPlace) < nearSeconds;
    const isBroken = isNear && performance.now() < countsUntil;
    lastFailure.current = { time: place, countsUntil: Infinity };
    setTrouble(isBroken ? 'failed' : 'renewing');
    if (isBroken || address !== src) return;
    await renew().catch(() => {});
    // The new address reaches this hook with a later render.
    setTimeout(() => setTrouble((now) => (now === 'renewing' ? 'failed' : now)));
  }

  function onLoadedMetadata({ currentTarget: media }: MediaEvent): void {
    const stopped = stoppedAt.current;
    stoppedAt.current = null;
    if (!stopped && placeRef?.current) media.currentTime = placeRef.current;
    if (!stopped) return;
    lastFailure.current.countsUntil = performance.now() + freshMs;
    media.currentTime = stopped.time;
    if (stopped.wasPlaying) media.play().catch(() => {});
  }

  function onTimeUpdate({ currentTarget: media }: MediaEvent): void {
    if (placeRef) placeRef.current = media.ended ? 0 : media.currentTime;
  }

  const source = { src, onError, onLoadedMetadata, onTimeUpdate };
  return { source, hasFailed: trouble === 'failed' };
}
