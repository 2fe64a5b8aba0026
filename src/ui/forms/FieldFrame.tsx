import { type ReactNode, useId } from 'react';
import { cx } from '#ui/cx.ts';

export interface FieldText {
  label: ReactNode;
  /** The label is read but not shown. */
  hideLabel?: boolean;
  hint?: ReactNode;
  /** Why the value is refused; takes the place of the hint. */
  error?: ReactNode;
}

interface FieldFrameProps extends FieldText {
  id: string;
  className?: string;
  /** At the right of the line below: a counter. */
  aside?: ReactNode;
  children: ReactNode;
}

export const controlLook =
  'w-full min-w-0 border border-field bg-surface text-base text-text transition-colors disabled:bg-sunken disabled:text-muted aria-invalid:border-danger focus-visible:-outline-offset-1';

/** Ties a control to the texts around it. */
export function useFieldLinks(given: string | undefined, { hint, error }: FieldText) {
  const made = useId();
  const id = given ?? made;
  const described = hint || error ? { 'aria-describedby': `${id}-text` } : {};
  return { id, ...described, ...(error ? { 'aria-invalid': true as const } : {}) };
}

export function FieldFrame(props: FieldFrameProps) {
  const { id, label, hideLabel, hint, error, aside, className, children } = props;
  return (
    <div className={cx('flex min-w-0 flex-col gap-1.5', className)}>
      <label htmlFor={id} className={hideLabel ? 'sr-only' : 'text-sm font-semibold'}>
        {label}
      </label>
      {children}
      {(hint || error || aside) && (
        <div className="flex gap-3 text-xs text-muted">
          <p
            id={`${id}-text`}
            aria-live="polite"
            className={cx('grow', error ? 'text-danger' : null)}
          >
            {error || hint}
          </p>
          {aside}
        </div>
      )}
    </div>
  );
}
