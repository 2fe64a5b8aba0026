import { useState } from 'react';

/** By the entry of the browser's history, and whose state it is. */
const left = new Map<string, unknown>();

function placeOf(owner: string): string {
  // The router's own name for the entry.
  const { key } = (history.state ?? {}) as { key?: string };
  return `${key} ${owner}`;
}

/**
 * State that outlives its page: whoever steps back there finds it as they left it, and whoever comes by
 * another way begins anew. `owner` names the page and whose it is.
 */
export function useEntryState<T>(owner: string, initial: T): [T, (next: T) => void] {
  const [state, setState] = useState(() => {
    const place = placeOf(owner);
    return left.has(place) ? (left.get(place) as T) : initial;
  });
  function change(next: T): void {
    left.set(placeOf(owner), next);
    setState(next);
  }
  return [state, change];
}
