import type { ReactNode } from 'react';
import { Button, type ButtonProps } from '#ui/commands/Button.tsx';
import { cx } from '#ui/cx.ts';

interface LoadMoreProps extends ButtonProps {
  /** The last attempt failed; what was loaded before stays. */
  failed?: boolean;
  onLoad(): void;
  children?: ReactNode;
}

/** Below a list that goes on. Show it only while there is more. */
export function LoadMore({
  failed,
  onLoad,
  className,
  children = 'Carica altri',
  ...props
}: LoadMoreProps) {
  return (
    <Button variant="outline" {...props} className={cx('w-full', className)} onClick={onLoad}>
      {props.busy ? 'Caricamento…' : failed ? 'Riprova caricamento' : children}
    </Button>
  );
}
