/*
 * A controlled or free checkbox inside its own label, so a press on the text ticks it, and hint
 * and error are read out with its name.
 */
import type { ComponentProps, ReactNode } from 'react';
import { cx } from '#ui/cx.ts';

interface CheckProps extends Omit<ComponentProps<'input'>, 'type'> {
  label: ReactNode;
  hint?: ReactNode;
  /**
   * Any truthy value also marks the box as invalid.
   */
  error?: ReactNode;
  onCheckedChange?(checked: boolean): void;
}

/** A box to tick: a consent, or one of several choices. */
export function Check({ label, hint, error, onCheckedChange, className, ...props }: CheckProps) {
  return (
    <label
      className={cx(
        'flex min-h-11 items-start gap-3 py-2.5 has-disabled:opacity-50',
        !props.disabled && 'cursor-pointer',
        className,
      )}
    >
      <input
        {...props}
        type="checkbox"
        aria-invalid={error ? true : undefined}
        onChange={(event) => {
          // This handler replaces the one spread from `props`, so the caller's is called by hand,
          // before `onCheckedChange`.
          props.onChange?.(event);
          onCheckedChange?.(event.target.checked);
        }}
        className="ql-check size-5.5 shrink-0 rounded-sm"
      />
      <span className="min-w-0 pt-px">
        {label}
        {hint && <span className="block text-xs text-muted">{hint}</span>}
        {error && <span className="block text-xs text-danger">{error}</span>}
      </span>
    </label>
  );
}
