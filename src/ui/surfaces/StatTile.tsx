/*
 * Shows one labelled figure, as a plain box or as something to press. The look and the content are
 * built once, and the props then decide which element wraps them.
 */
import type { ReactNode } from 'react';
import { cx } from '#ui/cx.ts';
import type { Icon } from '#ui/icons.ts';
import { Pressable, type PressableProps } from '#ui/commands/Pressable.tsx';

interface StatTileProps extends Omit<PressableProps, 'value'> {
  label: ReactNode;
  /** Formatted, such as `formatNumber(1500)`. */
  value: ReactNode;
  icon?: Icon;
  /** A line below: a change, a period. */
  note?: ReactNode;
}

/** One figure. It can be pressed when something opens behind it. */
export function StatTile({ label, value, icon: Icon, note, className, ...props }: StatTileProps) {
  // An empty string in `to` still counts as a destination, which a plain truth test would miss.
  // With neither prop the tile also goes without the press effect.
  const leads = props.onClick || props.to !== undefined;
  const look = cx(
    'flex min-w-0 flex-col gap-0.5 rounded-lg border border-line bg-surface p-3 text-left shadow-card max-xs:px-2',
    leads && 'ql-press',
    className,
  );
  const content = (
    <>
      <span className="flex items-center gap-2 text-xs text-muted max-xs:text-2xs">
        {Icon && <Icon className="size-4 shrink-0" />}
        <span className="truncate">{label}</span>
      </span>
      <span className="truncate text-xl font-bold tabular-nums">{value}</span>
      {note && <span className="text-xs wrap-anywhere text-muted">{note}</span>}
    </>
  );
  // A figure that leads nowhere stays a `div`, so it is not offered as a control.
  if (!leads) {
    return (
      <div {...(props as object)} className={look}>
        {content}
      </div>
    );
  }
  return (
    <Pressable {...props} className={look}>
      {content}
    </Pressable>
  );
}
