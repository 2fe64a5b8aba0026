import type { ReactNode } from 'react';
import { cx } from '#ui/cx.ts';
import { formatNumber } from '#core/display/format.ts';
import { filled, type Tone } from '#ui/tones.ts';

interface PercentBarProps {
  /** Left out where the figure stands nearby: then there is only the bar. */
  label?: ReactNode;
  /** From 0 to 100; what lies beyond is drawn at the end. */
  value: number | null;
  tone?: Tone;
  className?: string;
}

/** A share of a whole. The figure stands in words, so the bar itself is only for the eye. */
export function PercentBar({ label, value, tone, className }: PercentBarProps) {
  const width = Math.min(100, Math.max(0, value ?? 0));
  return (
    <div className={cx('min-w-0', className)}>
      {label !== undefined && (
        <div className="mb-1.5 flex justify-between gap-3">
          <span className="truncate">{label}</span>
          <span className="font-semibold tabular-nums">
            {formatNumber(value, 0)}
            {value !== null && '%'}
          </span>
        </div>
      )}
      <div aria-hidden className="h-2 overflow-hidden rounded-full bg-sunken">
        <div
          className={cx(
            'h-full rounded-full transition-[width] duration-300',
            tone ? filled[tone] : 'bg-accent',
          )}
          style={{ width: `${width}%` }}
        />
      </div>
    </div>
  );
}
