/*
 * Small pieces of layout shared by the figures, without state of their own.
 */
import type { ReactNode } from 'react';
import { cx } from '#ui/cx.ts';
import { PercentBar } from '#ui/figures/PercentBar.tsx';

export function Share(props: { label: string; value: number | null; detail: string }) {
  // A null value draws the same empty bar as 0, so the detail has to tell them apart.
  return (
    <div>
      <PercentBar label={props.label} value={props.value ?? 0} />
      <Remark className="mt-1.5">{props.detail}</Remark>
    </div>
  );
}

export function Remark({ className, children }: { className?: string; children: ReactNode }) {
  return <p className={cx('text-xs text-pretty text-muted', className)}>{children}</p>;
}

/** Rows with a line between them, inside a card. */
export function Rows({ children }: { children: ReactNode }) {
  // The negative margin takes back the padding above the first row and below the last.
  return <ul className="-my-3 divide-y divide-line *:py-3">{children}</ul>;
}
