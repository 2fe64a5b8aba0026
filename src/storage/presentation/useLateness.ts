import { useEffect, useState } from 'react';
import { startPage } from './startPage.ts';

/** A backend that has not answered by then keeps people waiting. */
const silenceMs = 400;
/** However slow the phone is, something is seen by then. */
const longestMs = 2500;

/**
 * Whether saved pages may be shown. While the application starts, one is drawn only where the live page
 * is late: on a slow phone it would itself be what delays it.
 */
export function useLateness(isStartOver: boolean): boolean {
  const [isLate, setLate] = useState(false);
  if (isStartOver && !isLate) setLate(true);
  useEffect(() => {
    const timers = [
      setTimeout(() => startPage()?.isAnswered || setLate(true), silenceMs),
      setTimeout(setLate, longestMs, true),
    ];
    return () => timers.forEach(clearTimeout);
  }, []);
  return isLate;
}
