import { useState } from 'react';

export type Parts = readonly unknown[];

function sameParts(before: Parts, now: Parts): boolean {
  return before.length === now.length && before.every((part, i) => Object.is(part, now[i]));
}

/**
 * Keeps what `make` gave for as long as every part stays the same, and gives it the last one when
 * it makes the next. A render that React repeats or gives up leaves nothing behind.
 */
export function useForParts<T>(parts: Parts, make: (last?: T) => T): T {
  const [held, setHeld] = useState(() => ({ parts, value: make() }));
  if (sameParts(held.parts, parts)) return held.value;
  const next = { parts, value: make(held.value) };
  setHeld(next);
  return next.value;
}
