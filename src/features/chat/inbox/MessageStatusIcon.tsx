/*
 * Shows how far a message has got, as an icon with a spoken label.
 */
import { cx } from '#ui/cx.ts';
import { CheckIcon, DeliveredIcon, TimeIcon } from '#ui/icons.ts';

const looks = {
  sending: [TimeIcon, 'Invio in corso'],
  sent: [CheckIcon, 'Inviato'],
  delivered: [DeliveredIcon, 'Consegnato'],
  read: [DeliveredIcon, 'Letto'],
} as const;

export function MessageStatusIcon({ status }: { status?: string | null | undefined }) {
  // A missing or unknown status looks like sent. Delivered and read share an icon and differ by
  // colour and label.
  const [Icon, label] = looks[status as keyof typeof looks] ?? looks.sent;
  return (
    <Icon
      role="img"
      aria-label={label}
      className={cx('size-4 shrink-0', status === 'read' ? 'text-accent' : 'text-muted')}
    />
  );
}
