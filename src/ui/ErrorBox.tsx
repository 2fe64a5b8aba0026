import type { ReactNode } from 'react';
import { Button } from './Button.tsx';
import { RetryIcon } from './icons.ts';
import { Note } from './Note.tsx';

interface ErrorBoxProps {
  /** The sentence that says what failed. */
  children: ReactNode;
  onRetry?(): void;
  retryLabel?: string;
  busy?: boolean;
  className?: string;
}

/** A failure, read at once by assistive technology, with the way to try again. */
export function ErrorBox({
  children,
  onRetry,
  retryLabel = 'Riprova',
  busy,
  className,
}: ErrorBoxProps) {
  const retry = onRetry && (
    <Button size="sm" variant="outline" icon={RetryIcon} busy={busy} onClick={onRetry}>
      {retryLabel}
    </Button>
  );
  return (
    <Note role="alert" tone="red" actions={retry} className={className}>
      {children}
    </Note>
  );
}
