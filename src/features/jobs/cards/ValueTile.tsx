/*
 * Renders a small bordered tile: a label with an optional icon before it, and the value in bold
 * below. A warning swaps the neutral colours for the amber tone.
 */
import { cx } from '#ui/cx.ts';
import type { Icon } from '#ui/icons.ts';
import { tinted } from '#ui/tones.ts';

interface ValueTileProps {
  label: string;
  value: string;
  icon?: Icon;
  warning?: boolean;
}

/**
 * `icon` is renamed to `Sign` because JSX reads a lowercase tag as an HTML element.
 */
export function ValueTile({ label, value, icon: Sign, warning = false }: ValueTileProps) {
  return (
    <div
      className={cx(
        'min-w-0 rounded-md border p-3',
        warning ? `border-transparent ${tinted.amber}` : 'border-line bg-surface text-text',
      )}
    >
      <p className={cx('flex items-center gap-1.5 text-xs', !warning && 'text-muted')}>
        {Sign && <Sign className="size-4 shrink-0" />}
        {label}
      </p>
      <p className="mt-0.5 font-semibold wrap-anywhere">{value}</p>
    </div>
  );
}
