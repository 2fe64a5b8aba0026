import { offlineText } from '#core/data/refusals.ts';
import { useOnline } from '#core/hooks/useOnline.ts';
import { RetryNote, type RetryProps } from './RetryNote.tsx';

interface ErrorBoxProps extends RetryProps {
  /** It speaks of what the device keeps, for which no network is needed. */
  onDevice?: boolean;
}

/**
 * The sentence that says what failed, read at once by assistive technology. Of the network it knows by
 * itself: what nobody asked for failed for want of it, and once it is back, nobody is offline any more.
 */
export function ErrorBox({
  retryLabel = 'Riprova',
  onDevice = false,
  children,
  ...props
}: ErrorBoxProps) {
  const isOnline = useOnline();
  if (isOnline && children === offlineText && !props.onRetry) return null;
  const isUnread = !isOnline && props.unasked && !onDevice;
  return (
    <RetryNote role="alert" tone="red" retryLabel={retryLabel} {...props}>
      {isUnread ? offlineText : children}
    </RetryNote>
  );
}
