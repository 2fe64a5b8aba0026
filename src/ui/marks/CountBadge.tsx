import { cx } from '#ui/cx.ts';

interface CountBadgeProps {
  /** Nothing shows for 0 or less, "99+" above 99. */
  count: number;
  /** What is counted, for assistive technology: "da leggere". */
  label?: string;
  className?: string;
}

export function CountBadge({ count, label, className }: CountBadgeProps) {
  if (count <= 0) return null;
  return (
    <span
      className={cx(
        'inline-flex h-5 min-w-5 items-center justify-center rounded-full bg-accent px-1.5 text-2xs font-bold text-on-accent tabular-nums',
        className,
      )}
    >
      {count > 99 ? '99+' : count}
      {label && <span className="sr-only"> {label}</span>}
    </span>
  );
}
