import { useEffect, useState } from 'react';

/** A finger that was on its way has arrived by then. */
const settleMs = 350;

/**
 * True for a moment after buttons have changed places, which `order` names: whoever presses then meant
 * what stood there before.
 */
export function useJustMoved(order: string): boolean {
  const [settled, setSettled] = useState(order);
  useEffect(() => {
    const timer = setTimeout(setSettled, settleMs, order);
    return () => clearTimeout(timer);
  }, [order]);
  return settled !== '' && settled !== order;
}
