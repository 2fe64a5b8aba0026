import { replaceEqualDeep } from '@tanstack/react-query';
import { useEffect, useSyncExternalStore } from 'react';
import { type Edit, keptForms } from '#core/data/keptForms.ts';
import type { Question } from '#ui/overlays/overlay.ts';
import { useUnsavedGuard } from './useUnsavedGuard.ts';

type NamesOf<V, T> = { [K in keyof V]: V[K] extends T ? K : never }[keyof V] & string;

const isEqual = (one: unknown, other: unknown) => replaceEqualDeep(one, other) === one;
/** The own text is nobody else's change when it comes back trimmed. */
const isStored = (typed: unknown, saved: unknown) =>
  isEqual(typed, saved) || (typeof typed === 'string' && typed.trim() === saved);

/** What was typed, laid over a record. */
function layOver<V extends object>(edits: Readonly<Record<string, Edit>> = {}, base: V) {
  const saved = (name: string) => base[name as keyof V];
  const unsaved = Object.entries(edits).filter(([name, { typed }]) => !isEqual(typed, saved(name)));
  const changes = Object.fromEntries(unsaved.map(([name, { typed }]) => [name, typed]));
  const isOvertaken = ([name, { typed, over }]: [string, Edit]) =>
    !isEqual(over, saved(name)) && !isStored(typed, saved(name));
  const values: V = { ...base, ...changes };
  const changedElsewhere = unsaved.some(isOvertaken);
  return { saved, unsaved, changes, isOvertaken, values, changedElsewhere };
}

/**
 * For the screen around a form, which need not render at every keystroke. The key names account,
 * context and the thing that is edited.
 */
export function useOpenForm(key: string, question?: Partial<Question>) {
  const isOpen = useSyncExternalStore(keptForms.subscribe, () => keptForms.isOpen(key));
  const isDirty = useSyncExternalStore(
    keptForms.subscribe,
    () => keptForms.isOpen(key) && keptForms.isDirty(key),
  );
  const guard = useUnsavedGuard(isDirty, question);
  const close = () => keptForms.close(key);
  return {
    key,
    isOpen,
    isDirty,
    open: () => keptForms.set(key, keptForms.get(key) ?? {}),
    /** Forgets what was typed: for the end of the form's own confirmed command. */
    close,
    /** Every other way out. It asks first when something is unsaved. */
    leave: (then?: () => void) =>
      guard(() => {
        close();
        then?.();
      }),
  };
}

/**
 * What was typed, laid over `base`: the record as it was read last, or the defaults of a new one.
 * Untouched fields follow every re-read; touched ones stay until the form is closed.
 */
export function useKeptForm<V extends object>(key: string, base: V) {
  const edits = useSyncExternalStore(keptForms.subscribe, () => keptForms.get(key));
  const { saved, unsaved, changes, isOvertaken, values, changedElsewhere } = layOver(edits, base);
  const isSaved =
    Object.keys(edits ?? {}).length > 0 &&
    unsaved.every(([name, { typed }]) => isStored(typed, saved(name)));
  useEffect(() => keptForms.markSaved(key, isSaved), [key, isSaved]);
  useEffect(() => {
    if (edits) keptForms.markOpen(key);
  }, [key, edits]);
  const keep = (kept: [string, Edit][]) => keptForms.set(key, Object.fromEntries(kept));

  function change(patch: Partial<V>): void {
    const next = { ...keptForms.get(key) };
    for (const [name, typed] of Object.entries(patch)) {
      const last = next[name];
      const isUnsaved = last && !isStored(last.typed, saved(name));
      if (isEqual(typed, saved(name))) delete next[name];
      else next[name] = { typed, over: isUnsaved ? last.over : saved(name) };
    }
    keptForms.set(key, next);
  }

  return {
    formKey: key,
    values,
    /** Only the fields that differ from the base, for a command that takes a patch. */
    changes: changes as Partial<V>,
    change,
    /** The props of a `Field`, `TextArea` or `Select`. */
    field: (name: NamesOf<V, string>) => ({
      name,
      value: values[name] as string,
      onChange: ({ target }: { target: { value: string } }) =>
        change({ [name]: target.value } as Partial<V>),
    }),
    /** The props of a `Check`. */
    check: (name: NamesOf<V, boolean>) => ({
      name,
      checked: values[name] as boolean,
      onChange: ({ target }: { target: { checked: boolean } }) =>
        change({ [name]: target.checked } as Partial<V>),
    }),
    /** Somebody else changed a field that is edited here: saving would overwrite their change. */
    changedElsewhere,
    /** What was typed, laid over a newer record: for a command that sends more than `changes`. */
    over(latest: V) {
      const { values, changedElsewhere } = layOver(edits, latest);
      return { values, changedElsewhere };
    },
    keepMine: () => keep(unsaved.map(([name, { typed }]) => [name, { typed, over: saved(name) }])),
    takeTheirs: () => keep(unsaved.filter((edit) => !isOvertaken(edit))),
  };
}

export type KeptFormState<V extends object> = ReturnType<typeof useKeptForm<V>>;
