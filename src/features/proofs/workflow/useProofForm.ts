import { useState } from 'react';
import { useKeptForm, useOpenForm } from '#ui/forms/useKeptForm.ts';

/** A kept form that stands in a list. Its text outlives the sheet, until `close` empties it. */
export function useProofForm<V extends object>(key: string, base: V) {
  const { close } = useOpenForm(key);
  return { ...useKeptForm(key, base), close };
}

/** Consents, unlike text, start again from every read: none is sent over values that nobody saw. */
export function useConsentSwitches<V extends object>(formRevision: number, read: V) {
  const [edit, setEdit] = useState<{ formRevision: number; values: V } | null>(null);
  const values = edit?.formRevision === formRevision ? edit.values : read;
  const change = (patch: Partial<V>) => setEdit({ formRevision, values: { ...values, ...patch } });
  return [values, change] as const;
}
