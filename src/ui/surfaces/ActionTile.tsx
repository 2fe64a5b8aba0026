/*
 * Draws a large pressable tile with an emblem, a title and optional text and badge. What the tile
 * does not use itself goes on to `Pressable`, which handles the press.
 */
import type { ReactNode } from 'react';
import { cx } from '#ui/cx.ts';
import type { Icon } from '#ui/icons.ts';
import { Emblem } from '#ui/marks/Emblem.tsx';
import { Pressable, type PressableProps } from '#ui/commands/Pressable.tsx';
import type { Tone } from '#ui/tones.ts';

/**
 * The inherited `title` is left out so that this one can be any node and serve as the visible
 * heading.
 */
interface ActionTileProps extends Omit<PressableProps, 'title'> {
  icon: Icon;
  title: ReactNode;
  text?: ReactNode;
  tone?: Tone;
  /** At the upper right: a count or a state. */
  badge?: ReactNode;
}

/** A large way in: "Crea post", "Apri agenda". */
export function ActionTile({
  icon,
  title,
  text,
  tone,
  badge,
  className,
  ...props
}: ActionTileProps) {
  // `busy` stays inside `props`, so it reaches both `Pressable` through the spread and the emblem
  // by name.
  return (
    <Pressable
      {...props}
      className={cx(
        'ql-press relative flex min-w-0 flex-col items-start gap-3 rounded-lg border border-line bg-surface p-4 text-left shadow-card',
        className,
      )}
    >
      <Emblem icon={icon} tone={tone} busy={props.busy} />
      <span className="w-full min-w-0">
        <span className="block truncate font-semibold">{title}</span>
        {text && <span className="block text-xs text-pretty text-muted">{text}</span>}
      </span>
      {badge && <span className="absolute top-4 right-4">{badge}</span>}
    </Pressable>
  );
}
