/*
 * Ties a clip player to a component's life: one effect creates and disposes of it, two others pass
 * on volume and foreground changes.
 */
import { useEffect, useEffectEvent, useRef } from 'react';
import { useEphemeralRuntime } from '#features/ephemeral/runtime/useEphemeralRuntime.ts';
import { type ClipOptions, playClip } from './clipPlayer.controller.ts';

interface Clip extends Pick<ClipOptions, 'start' | 'kind'> {
  /** Nothing plays without it. */
  url: string | undefined;
  volume: number;
  onProgress?(progress: number): void;
  onEnd?(): void;
}

/** Another track or start begins afresh; another volume does not. */
export function useClip({ url, start, kind, volume, ...listeners }: Clip): void {
  const clip = useRef<ReturnType<typeof playClip>>(null);
  // No runtime counts as being in the foreground.
  const foreground = useEphemeralRuntime()?.foreground !== false;
  const tellProgress = useEffectEvent((progress: number) => listeners.onProgress?.(progress));
  // Read through an effect event so that a new player gets the latest volume without volume
  // becoming a reason to restart it.
  const currentVolume = useEffectEvent(() => volume);
  const tellEnd = useEffectEvent(() => listeners.onEnd?.());

  useEffect(() => {
    if (!url) return undefined;
    clip.current = playClip({
      url,
      start,
      kind,
      onProgress: (progress) => tellProgress(progress),
      onEnd: () => tellEnd(),
    });
    clip.current.setVolume(currentVolume());
    return () => {
      clip.current?.dispose();
      clip.current = null;
    };
  }, [url, start, kind]);

  // Has to stay below the effect that creates the player, since effects run in order and this one
  // needs clip.current.
  useEffect(() => clip.current?.setVolume(volume), [volume]);
  useEffect(() => (foreground ? clip.current?.resume() : clip.current?.pause()), [foreground]);
}
