import type { ComponentProps } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { cx } from '#ui/cx.ts';
import { useInSight } from '#ui/states/useInSight.ts';
import { Note } from '#ui/surfaces/Note.tsx';
import { SentBefore } from './SentBefore.tsx';
import { tellHalfDate } from './tellHalfDate.ts';
import type { KeptFormState } from './useKeptForm.ts';
import { useSentFocus } from './useSentFocus.ts';

interface KeptFormProps<V extends object> extends Omit<ComponentProps<'form'>, 'onSubmit'> {
  form: KeptFormState<V>;
  /** Its command is on its way or unknown: the fields are disabled. */
  busy?: boolean;
  /** Nothing can be sent now, as during a re-read, but the person can go on typing. */
  locked?: boolean;
  onSubmit(values: V): void;
}

/** The `<form>` of `useKeptForm`. A button outside it, as in a sheet's footer, names its `id`. */
export function KeptForm<V extends object>(props: KeptFormProps<V>) {
  const { form, busy, locked, onSubmit, className, children, ...native } = props;
  const rememberFocus = useSentFocus(busy === true);
  return (
    <form
      {...native}
      onSubmit={(event) => {
        event.preventDefault();
        rememberFocus(event.currentTarget);
        if (form.changedElsewhere) event.currentTarget.querySelector('button')?.focus();
        else if (!busy && !locked && !tellHalfDate(event.currentTarget)) onSubmit(form.values);
      }}
    >
      <fieldset disabled={busy} className={cx('flex min-w-0 flex-col gap-4', className)}>
        {form.changedElsewhere && !busy && <ChangedElsewhere {...form} />}
        <SentBefore formKey={form.formKey} busy={busy === true} />
        {children}
      </fieldset>
    </form>
  );
}

export function ChangedElsewhere({
  keepMine,
  takeTheirs,
}: {
  keepMine(): void;
  takeTheirs(): void;
}) {
  return (
    <Note
      ref={useInSight<HTMLDivElement>(true)}
      role="alert"
      tone="amber"
      title="Questi dati sono stati modificati altrove."
      actions={
        <>
          <Button size="sm" variant="outline" onClick={keepMine}>
            Mantieni le mie modifiche
          </Button>
          <Button size="sm" variant="outline" onClick={takeTheirs}>
            Usa i dati aggiornati
          </Button>
        </>
      }
    >
      Quello che hai scritto è ancora qui. Scegli quale versione tenere prima di salvare.
    </Note>
  );
}
