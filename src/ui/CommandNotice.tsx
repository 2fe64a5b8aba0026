import type { ReactNode } from 'react';
import { Button } from './Button.tsx';
import { RetryIcon } from './icons.ts';
import { Note } from './Note.tsx';

interface CommandNoticeProps {
  /** What is not known yet, such as "Salvataggio non confermato." */
  children: ReactNode;
  /** Sends the same command again, unchanged. */
  onRetry?(): void;
  retryLabel?: string;
  busy?: boolean;
  className?: string;
}

/** Nobody knows whether a command arrived: the form stays locked until it was sent again. */
export function CommandNotice(props: CommandNoticeProps) {
  const { children, onRetry, retryLabel = 'Riprova lo stesso comando', busy, className } = props;
  const retry = onRetry && (
    <Button size="sm" variant="outline" icon={RetryIcon} busy={busy} onClick={onRetry}>
      {retryLabel}
    </Button>
  );
  return (
    // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role
    <Note role="status" tone="amber" actions={retry} className={className}>
      {children}
    </Note>
  );
}
