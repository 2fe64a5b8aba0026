import { useEffect, useState } from 'react';

/** Whether something has been awaited for so long that whoever looks should hear of it. */
export function useLate(isAwaited: boolean, milliseconds: number): boolean {
  const [isLate, setLate] = useState(false);
  useEffect(() => {
    if (!isAwaited) return;
    const timer = setTimeout(setLate, milliseconds, true);
    return () => clearTimeout(timer);
  }, [isAwaited, milliseconds]);
  if (!isAwaited && isLate) setLate(false);
  return isAwaited && isLate;
}
