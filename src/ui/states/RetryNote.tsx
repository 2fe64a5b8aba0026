import { Button } from '#ui/commands/Button.tsx';
import { RetryIcon } from '#ui/icons.ts';
import { Note, type NoteProps } from '#ui/surfaces/Note.tsx';

export interface RetryProps extends Pick<NoteProps, 'children' | 'className'> {
  onRetry?(): void;
  retryLabel?: string;
  busy?: boolean;
}

/** A remark with the way to try again. */
export function RetryNote({ onRetry, retryLabel, busy, ...note }: RetryProps & NoteProps) {
  const retry = onRetry && (
    <Button size="sm" variant="outline" icon={RetryIcon} busy={busy} onClick={onRetry}>
      {retryLabel}
    </Button>
  );
  return <Note {...note} actions={retry} />;
}
