import { cx } from '#ui/cx.ts';
import { tinted } from '#ui/tones.ts';

interface ValueTileProps {
  label: string;
  value: string;
  warning?: boolean;
}

export function ValueTile({ label, value, warning = false }: ValueTileProps) {
  return (
    <div
      className={cx(
        'min-w-0 rounded-md border p-3',
        warning ? `border-transparent ${tinted.amber}` : 'border-line bg-surface text-text',
      )}
    >
      <p className={cx('text-xs', !warning && 'text-muted')}>{label}</p>
      <p className="mt-0.5 font-bold wrap-anywhere">{value}</p>
    </div>
  );
}
