import { useState } from 'react';

type NamesOf<V, T> = { [K in keyof V]: V[K] extends T ? K : never }[keyof V];

/** An editor's input. It never follows a re-read: a draft is saved against the revision it began with. */
export function useDraftFields<V extends object>(initial: () => V) {
  const [form, setForm] = useState(() => ({ values: initial(), isDirty: false, isWrong: false }));
  const { values } = form;
  const change = (patch: Partial<V>) =>
    setForm({ values: { ...values, ...patch }, isDirty: true, isWrong: false });
  return {
    ...form,
    change,
    reject: () => setForm({ ...form, isWrong: true }),
    field: (name: NamesOf<V, string>) => ({
      value: values[name] as string,
      onChange: ({ target }: { target: { value: string } }) =>
        change({ [name]: target.value } as Partial<V>),
    }),
    check: (name: NamesOf<V, boolean>) => ({
      checked: values[name] as boolean,
      onCheckedChange: (checked: boolean) => change({ [name]: checked } as Partial<V>),
    }),
  };
}
