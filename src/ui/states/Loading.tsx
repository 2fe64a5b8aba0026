import type { ComponentProps } from 'react';
import { cx } from '#ui/cx.ts';
import { BusyIcon } from '#ui/icons.ts';

interface LoadingProps extends ComponentProps<'div'> {
  label?: string;
}

/** Says that something loads. Its children are the skeleton; without them it turns a wheel. */
export function Loading({ label = 'Caricamento…', className, children, ...props }: LoadingProps) {
  return (
    <div
      // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role
      role="status"
      aria-busy
      {...props}
      className={cx(!children && 'flex justify-center p-8', className)}
    >
      <span className="sr-only">{label}</span>
      {children ?? <BusyIcon className="size-6 animate-spin text-muted" />}
    </div>
  );
}
