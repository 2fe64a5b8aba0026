import { useEffect, useEffectEvent, useState } from 'react';

interface Options<T extends object> {
  data: T;
  isOnline(data: T): boolean;
  /** The page is on screen. */
  active: boolean;
  read(): Promise<T>;
}

const checkMs = 60_000;

/**
 * Whether somebody can still be called online. No hint tells that they left, so the profile is asked every
 * minute while it says so. The page itself is not read again: all of its parts would be, too.
 */
export function useStillOnline<T extends object>({ data, isOnline, active, read }: Options<T>) {
  const [outdated, setOutdated] = useState<T | null>(null);
  const isShown = data !== outdated && isOnline(data);
  const check = useEffectEvent(async () => {
    const latest = await read().catch(() => null);
    if (latest && !isOnline(latest)) setOutdated(data);
  });
  useEffect(() => {
    if (!isShown || !active) return;
    const timer = setInterval(() => void check(), checkMs);
    return () => clearInterval(timer);
  }, [isShown, active]);
  return isShown;
}
