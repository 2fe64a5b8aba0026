import { useState } from 'react';
import { isRecord } from '#core/data/guards.ts';

const entry = (): Record<string, unknown> => (isRecord(history.state) ? history.state : {});

/**
 * Like `useState`, but kept in the present entry of the browser's history: whoever comes back to it
 * finds what they left, and a new visit begins anew.
 */
export function useEntryState<T extends string | object>(name: string, initial: T) {
  const [value, setValue] = useState(() => (entry()[name] as T | undefined) ?? initial);
  function change(next: T): void {
    history.replaceState({ ...entry(), [name]: next }, '');
    setValue(next);
  }
  return [value, change] as const;
}

const leftOpen = new Map<string, unknown>();
/** The router gives each entry a key. */
const placeOf = (name: string) => `${String(entry().key)} ${name}`;

/** The same for what lies open over a page. It may hold a file, and a reload closes it. */
export function useLeftOpen<T extends object>(name: string) {
  const [open, setOpen] = useState(() => (leftOpen.get(placeOf(name)) as T | undefined) ?? null);
  function change(next: T | null): void {
    if (next) leftOpen.set(placeOf(name), next);
    else leftOpen.delete(placeOf(name));
    setOpen(next);
  }
  return [open, change] as const;
}
