import type { ComponentProps } from 'react';
import { cx } from '#ui/cx.ts';
import type { Icon } from '#ui/icons.ts';
import { type Tone, tinted } from '#ui/tones.ts';

interface StatusPillProps extends ComponentProps<'span'> {
  tone?: Tone;
  icon?: Icon;
}

/** The state of a thing in one word; its colour never says more than the word. */
export function StatusPill({
  tone = 'grey',
  icon: Icon,
  className,
  children,
  ...props
}: StatusPillProps) {
  return (
    <span
      {...props}
      className={cx(
        'inline-flex h-6 shrink-0 items-center gap-1.5 rounded-full px-2.5 text-xs font-semibold whitespace-nowrap',
        tinted[tone],
        className,
      )}
    >
      {Icon ? <Icon className="size-3.5" /> : <span className="size-1.5 rounded-full bg-current" />}
      {children}
    </span>
  );
}
