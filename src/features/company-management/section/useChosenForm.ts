import { useKeptForm, useOpenForm } from '#ui/forms/useKeptForm.ts';

/**
 * One form at a time among those of a list. Which one is open is kept like what is typed into it,
 * so that both are back after the section was closed or its page read again.
 */
export function useChosenForm<Choice extends { id: string }>(key: string) {
  const held = useKeptForm<{ chosen: Choice | null }>(key, { chosen: null });
  const { chosen } = held.values;
  const form = useOpenForm(`${key} ${chosen?.id}`);
  return {
    chosen,
    formKey: form.key,
    isDirty: form.isDirty,
    /** Asks first when the open form holds something unsaved; `then` waits for a yes. */
    choose(next: Choice | null, then?: () => void): void {
      if (next?.id === chosen?.id) return then?.();
      form.leave(() => {
        held.change({ chosen: next });
        then?.();
      });
    },
    /** Forgets what was typed. */
    close(): void {
      form.close();
      held.change({ chosen: null });
    },
  };
}
