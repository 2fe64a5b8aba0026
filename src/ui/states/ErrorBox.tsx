import { RetryNote, type RetryProps } from './RetryNote.tsx';

/** The sentence that says what failed, read at once by assistive technology. */
export function ErrorBox({ retryLabel = 'Riprova', ...props }: RetryProps) {
  return <RetryNote role="alert" tone="red" retryLabel={retryLabel} {...props} />;
}
