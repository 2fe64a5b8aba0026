import { useState } from 'react';
import { useKeptForm, useOpenForm } from '#ui/forms/useKeptForm.ts';

/** A kept form that stands in a list. Its text outlives the sheet, until `close` empties it. */
export function useProofForm<V extends object>(key: string, base: V) {
  const { close } = useOpenForm(key);
  return { ...useKeptForm(key, base), close };
}

/**
 * Consents that are being chosen. They start again from what was read as soon as that is something
 * else, or a command has failed: none is sent over values that nobody saw, or taken for saved.
 */
export function useConsentSwitches<V extends object>(failures: number, read: V) {
  const basis = JSON.stringify([failures, read]);
  const [edit, setEdit] = useState<{ basis: string; values: V } | null>(null);
  const values = edit?.basis === basis ? edit.values : read;
  const change = (patch: Partial<V>) => setEdit({ basis, values: { ...values, ...patch } });
  /** For the end of a confirmed command: the backend may have allowed less than was chosen. */
  const restart = () => setEdit(null);
  return [values, change, restart] as const;
}
