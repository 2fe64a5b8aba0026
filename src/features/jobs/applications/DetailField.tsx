import type { ReactNode } from 'react';
import { cx } from '#ui/cx.ts';

/** One fact in a `<dl>`; nothing where it is not known. */
export function DetailField({ label, value }: { label: string; value: ReactNode }) {
  if (!value) return null;
  const isLong = typeof value === 'string' && value.length > 80;
  return (
    <div className={cx('min-w-0 whitespace-pre-line', isLong && 'col-span-full')}>
      <dt className="text-xs text-muted">{label}</dt>
      <dd className="text-sm font-bold wrap-anywhere">{value}</dd>
    </div>
  );
}
