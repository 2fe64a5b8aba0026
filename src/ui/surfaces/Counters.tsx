/*
 * Lays out label and value pairs as a description list in a grid, whose columns come from the
 * caller's `className`.
 */
import type { ReactNode } from 'react';
import { cx } from '#ui/cx.ts';
import { type Tone, tinted } from '#ui/tones.ts';

type Counter = readonly [label: string, value: ReactNode, tone?: Tone];

/** Figures inside a card, side by side. On the page itself they are `StatTile`s. */
export function Counters({ items, className }: { items: readonly Counter[]; className: string }) {
  // The label doubles as the React key, so labels must differ within one list. `flex-col-reverse`
  // shows the value above its label, while the markup keeps `dt` before `dd`.
  return (
    <dl className={cx('grid gap-2', className)}>
      {items.map(([label, value, tone]) => (
        <div
          key={label}
          className={cx(
            'flex flex-col-reverse justify-end rounded-md px-1 py-2.5 text-center',
            tone ? tinted[tone] : 'bg-sunken',
          )}
        >
          <dt className={cx('text-xs text-balance', !tone && 'text-muted')}>{label}</dt>
          <dd className="text-lg font-bold tabular-nums">{value}</dd>
        </div>
      ))}
    </dl>
  );
}
