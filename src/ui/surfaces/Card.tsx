import type { ComponentProps } from 'react';
import { cx } from '#ui/cx.ts';

interface CardProps extends ComponentProps<'div'> {
  /** Without inner space, for pictures and lists that reach the edge. */
  flush?: boolean;
  /** Holds rows, with a line between them. */
  list?: boolean;
  as?: 'div' | 'section' | 'article' | 'ul' | 'li';
}

export function Card({ flush, list, as: Tag = 'div', className, ...props }: CardProps) {
  return (
    <Tag
      {...(props as object)}
      className={cx(
        'min-w-0 rounded-lg border border-line bg-surface shadow-card',
        flush || list ? 'overflow-hidden' : 'p-4',
        list && 'divide-y divide-line',
        className,
      )}
    />
  );
}
