import { cx } from '#ui/cx.ts';
import { filled, type Tone } from '#ui/tones.ts';

interface DotProps {
  tone?: Tone;
  /** A colour that comes with the data, such as that of a sector; wins over `tone`. */
  color?: string;
  /** What the dot says, when no word beside it does. */
  label?: string;
  className?: string;
}

export function Dot({ tone = 'sky', color, label, className }: DotProps) {
  return (
    <span
      className={cx(
        'inline-block size-2.5 shrink-0 rounded-full',
        !color && filled[tone],
        className,
      )}
      style={color ? { background: color } : undefined}
    >
      {label && <span className="sr-only">{label}</span>}
    </span>
  );
}
