import { useState } from 'react';
import { isRecord } from '#core/data/guards.ts';

const entry = (): Record<string, unknown> => (isRecord(history.state) ? history.state : {});

/**
 * Like `useState`, but kept in the present entry of the browser's history: whoever comes back to it
 * finds what they left, and a new visit begins anew.
 */
export function useEntryState<T extends string | readonly string[]>(name: string, initial: T) {
  const [value, setValue] = useState(() => (entry()[name] as T | undefined) ?? initial);
  function change(next: T): void {
    history.replaceState({ ...entry(), [name]: next }, '');
    setValue(next);
  }
  return [value, change] as const;
}
