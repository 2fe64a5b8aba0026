import { createContext, use } from 'react';
import { useController, useWatch } from 'react-hook-form';
import type { JobPublicationFormValues as Values } from './formValues.records.ts';
import type { PublicationForm } from './publicationForm.controller.ts';

export const PublicationContext = createContext<PublicationForm | null>(null);

export const usePublication = () => use(PublicationContext)!;

type NameOf<T> = { [N in keyof Values]: Values[N] extends T ? N : never }[keyof Values];
export type TextName = NameOf<string>;
export type FlagName = NameOf<boolean>;

/** Renders again only when one of these values changes. */
export function useValues<N extends keyof Values>(...names: N[]): Pick<Values, N> {
  const values: unknown[] = useWatch({
    control: usePublication().form.control,
    name: names as (keyof Values)[],
  });
  return Object.fromEntries(names.map((name, at) => [name, values[at]])) as Pick<Values, N>;
}

/** The props that bind a `Field`, `TextArea` or `Select` to a value. */
export function useTextField(name: TextName) {
  const { form, change } = usePublication();
  const { field, fieldState } = useController({ control: form.control, name });
  return {
    name,
    value: field.value,
    error: fieldState.error?.message,
    onChange: ({ target }: { target: { value: string } }) => change({ [name]: target.value }),
  };
}
