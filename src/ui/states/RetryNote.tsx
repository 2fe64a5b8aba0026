import { Button } from '#ui/commands/Button.tsx';
import { RetryIcon } from '#ui/icons.ts';
import { Note, type NoteProps } from '#ui/surfaces/Note.tsx';
import { useInSight } from './useInSight.ts';

export interface RetryProps extends Pick<NoteProps, 'children' | 'className'> {
  onRetry?(): void;
  retryLabel?: string;
  busy?: boolean;
  /** Follows no press, like a failed read in a row of a list: the page does not scroll to it. */
  unasked?: boolean;
}

/** A remark with the way to try again. It scrolls into sight by itself. */
export function RetryNote({ onRetry, retryLabel, busy, unasked, ...note }: RetryProps & NoteProps) {
  const ref = useInSight<HTMLDivElement>(!unasked);
  const retry = onRetry && (
    <Button size="sm" variant="outline" icon={RetryIcon} busy={busy} onClick={() => onRetry()}>
      {retryLabel}
    </Button>
  );
  return <Note {...note} ref={ref} actions={retry} />;
}
