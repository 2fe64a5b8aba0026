import type { ComponentProps } from 'react';
import { cx } from '#ui/cx.ts';

interface PageProps extends ComponentProps<'div'> {
  /** The first read has ended, also with an error: the shell waits for it. */
  isReady?: boolean;
  /** Takes the whole column of the frame, for what must stand side by side. */
  wide?: boolean;
}

/** The column of a signed-in page: its width, its margins and the space between its sections. */
export function Page({ isReady = true, wide, className, ...props }: PageProps) {
  const Tag = props['aria-label'] ? 'section' : 'div';
  return (
    <Tag
      data-persistent-page-ready={isReady || undefined}
      data-ui-navigation-ready={isReady || undefined}
      {...props}
      className={cx(
        'mx-auto flex w-full flex-col gap-5 px-3 py-4 sm:px-5',
        !wide && 'max-w-170',
        className,
      )}
    />
  );
}
