/*
 * Lists when a message was sent, delivered and read, giving each receipt time its own label and
 * icon.
 */
import { CheckIcon, DeliveredIcon, ShowIcon } from '#ui/icons.ts';
import { chatTimestampDate } from '../sync/chat.records.ts';
import type { MessageReceiptTimes } from './messageActions.records.ts';

/**
 * A value that yields no date ends the optional chain with undefined, so the row stays and shows
 * the fallback text.
 */
const formatReceiptTime = (value: string | null | undefined) =>
  chatTimestampDate(value)?.toLocaleString('it-IT') ?? 'Orario non registrato';

export function MessageInfoView({ receipts }: { receipts: MessageReceiptTimes }) {
  // `as const` keeps each row a tuple, so Icon is typed as a component and not as a mix of string
  // and icon.
  const rows = [
    ['Inviato', CheckIcon, receipts.sent_at],
    ['Consegnato', DeliveredIcon, receipts.delivered_at],
    ['Letto', ShowIcon, receipts.read_at],
  ] as const;
  return (
    <dl className="divide-y divide-line">
      {rows.map(([label, Icon, time]) => (
        <div key={label} className="flex min-h-12 items-center justify-between gap-3">
          <dt className="flex items-center gap-3 font-semibold">
            <Icon className="text-muted" />
            {label}
          </dt>
          <dd className="text-muted tabular-nums">{formatReceiptTime(time)}</dd>
        </div>
      ))}
    </dl>
  );
}
