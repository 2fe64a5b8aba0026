import { useEffect, useEffectEvent } from 'react';
import { useLocation } from 'react-router';

/** The entries that were followed. Going back to one may build its page anew. */
const followed = new Set<string>();

/**
 * An address such as `?agreement_id=…` opens what it names as soon as its page can, once for each entry
 * of the history. A page that stays mounted while hidden can not: the address is that of another.
 */
export function useLinked(name: string, canOpen: boolean, open: (value: string) => void): void {
  const { key, search } = useLocation();
  const values = new URLSearchParams(search).getAll(name);
  const value = canOpen && values.length === 1 ? values[0]! : '';
  const entry = `${key} ${name} ${value}`;
  const follow = useEffectEvent(open);
  useEffect(() => {
    if (!value || followed.has(entry)) return;
    followed.add(entry);
    follow(value);
  }, [value, entry]);
}
