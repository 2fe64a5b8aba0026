import type { ComponentProps } from 'react';
import { cx } from '#ui/cx.ts';

/** A grey shape as large as what it stands for: `className="h-4 w-32"`. */
export function Skeleton({
  round,
  className,
  ...props
}: ComponentProps<'span'> & { round?: boolean }) {
  return (
    <span
      aria-hidden
      {...props}
      className={cx('ql-skeleton block', round ? 'rounded-full' : 'rounded-sm', className)}
    />
  );
}
