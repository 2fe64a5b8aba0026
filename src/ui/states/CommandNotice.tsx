import { RetryNote, type RetryProps } from './RetryNote.tsx';

/**
 * Nobody knows whether a command arrived, as in "Salvataggio non confermato.": the form stays locked
 * until the same one was sent again.
 */
export function CommandNotice({ retryLabel = 'Riprova lo stesso comando', ...props }: RetryProps) {
  // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role
  return <RetryNote role="status" tone="amber" retryLabel={retryLabel} {...props} />;
}
