import type { ComponentProps, MouseEvent } from 'react';
import { sendWindowEvent } from '#core/page/windowEvents.ts';
import { RetryIcon } from '#ui/icons.ts';

/** Over a page that stays as it was because it could not be read again. */
export function RetryPill({ children, onClick, ...props }: ComponentProps<'button'>) {
  function retry(event: MouseEvent<HTMLButtonElement>) {
    sendWindowEvent('vesk:try-again');
    onClick?.(event);
  }
  return (
    <button type="button" className="ql-press ql-feed-pill" {...props} onClick={retry}>
      <RetryIcon className="size-4" />
      {children}
    </button>
  );
}
