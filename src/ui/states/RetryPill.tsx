import type { ComponentProps } from 'react';
import { RetryIcon } from '#ui/icons.ts';

/** Over a page that stays as it was because it could not be read again. */
export function RetryPill({ children, ...props }: ComponentProps<'button'>) {
  return (
    <button type="button" data-retry className="ql-press ql-feed-pill" {...props}>
      <RetryIcon className="size-4" />
      {children}
    </button>
  );
}
