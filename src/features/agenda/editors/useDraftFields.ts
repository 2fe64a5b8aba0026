import { useState } from 'react';
import { useKeptForm } from '#ui/forms/useKeptForm.ts';

/** An editor's input. That it was wrong is forgotten with the next change. */
export function useDraftFields<V extends object>(key: string, base: V) {
  const form = useKeptForm(key, base);
  const input = JSON.stringify(form.values);
  const [rejected, setRejected] = useState<string | null>(null);
  return {
    ...form,
    isDirty: Object.keys(form.changes).length > 0,
    isWrong: rejected === input,
    reject: () => setRejected(input),
  };
}
