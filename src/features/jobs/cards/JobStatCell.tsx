/*
 * Stacks an icon, a label and a value in one narrow column for a row of figures. An empty value
 * shows the shared `missing` text, so the cell keeps its place in the grid.
 */
import { cx } from '#ui/cx.ts';
import { missing } from '#core/display/format.ts';
import type { Icon } from '#ui/icons.ts';

interface JobStatCellProps {
  icon: Icon;
  label: string;
  value: string;
  /** A line at its left. */
  divider?: boolean;
}

/**
 * `icon` is renamed to `Sign` because JSX treats a lowercase tag as an HTML element.
 */
export function JobStatCell({ icon: Sign, label, value, divider }: JobStatCellProps) {
  return (
    <div
      className={cx(
        'flex min-w-0 flex-col items-center px-1.5 text-center text-xs',
        divider && 'border-l border-line',
      )}
    >
      <span className="mb-1.5 flex size-8 items-center justify-center rounded-full bg-sunken text-accent">
        <Sign className="size-4" />
      </span>
      <span className="text-muted">{label}</span>
      <span className="font-bold wrap-anywhere">{value || missing}</span>
    </div>
  );
}
