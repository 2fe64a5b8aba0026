/*
 * Lays out a label, an optional hint and a Radix switch in one row. One id ties them together: the
 * label points to it, and the hint's id is made from it.
 */
import { Switch as Behaviour } from 'radix-ui';
import { type ComponentProps, type ReactNode, useId } from 'react';
import { cx } from '#ui/cx.ts';

interface SwitchProps extends ComponentProps<typeof Behaviour.Root> {
  label: ReactNode;
  hint?: ReactNode;
  /** The change is being saved. */
  busy?: boolean;
}

/** A setting that applies at once. */
export function Switch({ label, hint, busy, disabled, className, ...props }: SwitchProps) {
  // Called even when the caller gives an id, since hooks must run at each render.
  const made = useId();
  // Set again after the spread of `props` below, so that the switch and `htmlFor` cannot differ.
  const id = props.id ?? made;
  return (
    <div className={cx('flex min-h-14 items-center gap-4 py-2', className)}>
      <label htmlFor={id} className="min-w-0 grow">
        <span className="block font-semibold">{label}</span>
        {hint && (
          <span id={`${id}-hint`} className="block text-pretty text-muted">
            {hint}
          </span>
        )}
      </label>
      <Behaviour.Root
        aria-describedby={hint ? `${id}-hint` : undefined}
        {...props}
        id={id}
        aria-busy={busy}
        disabled={disabled || busy}
        className="ql-switch ql-reach h-7.5 w-12.5 shrink-0 rounded-full p-0.75"
      >
        <Behaviour.Thumb className="block size-6 rounded-full bg-white shadow-card" />
      </Behaviour.Root>
    </div>
  );
}
