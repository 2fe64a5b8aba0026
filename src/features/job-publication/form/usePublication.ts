/*
 * Gives the form's components access to the publication and lets each subscribe to just the values
 * or error it shows. Values and errors are two separate stores inside the context object. Reads go
 * through subscriptions, and writes through `change`.
 */
import { createContext, use, useState, useSyncExternalStore } from 'react';
import type { JobPublicationFormValues as Values } from './formValues.records.ts';
import type { PublicationForm } from './publicationForm.controller.ts';

export const PublicationContext = createContext<PublicationForm | null>(null);

/**
 * Must be called below a provider: the `!` only silences the type, and the default is null.
 */
export const usePublication = () => use(PublicationContext)!;

/**
 * Maps each value name to itself or to never, then joins them, leaving the names whose value fits
 * T.
 */
type NameOf<T> = { [N in keyof Values]: Values[N] extends T ? N : never }[keyof Values];
export type TextName = NameOf<string>;
export type FlagName = NameOf<boolean>;

/** Renders again only when one of these values changes. */
export function useValues<N extends keyof Values>(...names: N[]): Pick<Values, N> {
  const { form } = usePublication();
  // Created once, so `last` survives renders; the names of the first render stay in force.
  const [pick] = useState(() => {
    let last = {} as Pick<Values, N>;
    return (values: Values) => {
      // Returning the same object while nothing changed is required: `useSyncExternalStore` would
      // render endlessly on a new one each time.
      if (names.some((name) => last[name] !== values[name])) {
        last = Object.fromEntries(names.map((name) => [name, values[name]])) as Pick<Values, N>;
      }
      return last;
    };
  });
  return useSyncExternalStore(form.subscribe, () => pick(form.getSnapshot()));
}

export function useFieldError(name: keyof Values): string | undefined {
  const { errors } = usePublication();
  return useSyncExternalStore(errors.subscribe, () => errors.getSnapshot()[name]);
}

/** The props that bind a `Field`, `TextArea` or `Select` to a value. */
export function useTextField(name: TextName) {
  const { change } = usePublication();
  return {
    name,
    value: useValues(name)[name],
    error: useFieldError(name),
    onChange: ({ target }: { target: { value: string } }) => change({ [name]: target.value }),
  };
}
