import { useEffect, useEffectEvent } from 'react';
import { onNetworkBack } from '#core/page/windowEvents.ts';

/** Tries again by itself what has failed, as soon as the network or the backend is back. */
export function useNetworkBack(hasFailed: boolean, retry: () => unknown): void {
  const onBack = useEffectEvent(() => void retry());
  useEffect(() => (hasFailed ? onNetworkBack(() => onBack()) : undefined), [hasFailed]);
}
