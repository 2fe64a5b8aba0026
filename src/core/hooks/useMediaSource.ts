import { type SyntheticEvent, useRef, useState } from 'react';

type MediaEvent = SyntheticEvent<HTMLMediaElement>;

/**
 * Plays from a signed address: `<video {...source} />`, with one component (or `key`) for each file.
 * A new `src` would restart the playback, so a renewed address is taken only once the old one fails,
 * and the playback goes on where it was.
 */
export function useMediaSource(address: string | undefined, renew: () => Promise<unknown>) {
  const [src, setSrc] = useState(address);
  const [trouble, setTrouble] = useState<'none' | 'renewing' | 'failed'>('none');
  const stoppedAt = useRef<{ time: number; wasPlaying: boolean } | null>(null);
  const lastFailure = useRef<number | null>(null);
  if (address !== src && (trouble !== 'none' || !src || !address)) {
    setSrc(address);
    setTrouble('none');
  }

  async function onError({ currentTarget: media }: MediaEvent): Promise<void> {
    stoppedAt.current ??= { time: media.currentTime, wasPlaying: !media.paused };
    // A file that fails twice at the same place is broken: further addresses would not help.
    const isBroken = lastFailure.current === stoppedAt.current.time;
    lastFailure.current = stoppedAt.current.time;
    setTrouble(isBroken ? 'failed' : 'renewing');
    if (isBroken || address !== src) return;
    await renew().catch(() => {});
    // The new address reaches this hook with a later render.
    setTimeout(() => setTrouble((now) => (now === 'renewing' ? 'failed' : now)));
  }

  function onLoadedMetadata({ currentTarget: media }: MediaEvent): void {
    const stopped = stoppedAt.current;
    stoppedAt.current = null;
    if (!stopped) return;
    media.currentTime = stopped.time;
    if (stopped.wasPlaying) media.play().catch(() => {});
  }

  return { source: { src, onError, onLoadedMetadata }, hasFailed: trouble === 'failed' };
}
