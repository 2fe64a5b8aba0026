import type { ReactNode } from 'react';
import { cx } from '#ui/cx.ts';
import { BusyIcon, type Icon, RetryIcon } from '#ui/icons.ts';
import { Pressable, type PressableProps } from './Pressable.tsx';

interface IconButtonProps extends PressableProps {
  icon: Icon;
  /** What assistive technology reads and what shows when the pointer rests on it. */
  label: string;
  /** `disc` is for what floats over text, `glass` for what lies on pictures. */
  variant?: 'filled' | 'soft' | 'plain' | 'glass' | 'disc';
  tone?: 'sky' | 'red';
  /** A count or dot at the upper right. */
  badge?: ReactNode;
}

const looks = {
  filled: { sky: 'bg-accent text-on-accent', red: 'bg-danger-fill text-on-danger' },
  soft: { sky: 'bg-sunken text-text', red: 'bg-red-tint text-red-ink' },
  plain: { sky: 'hover:bg-sunken', red: 'text-danger hover:bg-red-tint' },
  glass: { sky: 'ql-glass text-text', red: 'ql-glass text-danger' },
  disc: {
    sky: 'border border-line bg-raised text-text shadow-card',
    red: 'border border-line bg-raised text-danger shadow-card',
  },
};

export function IconButton({
  icon: Icon,
  label,
  variant = 'plain',
  tone = 'sky',
  badge,
  final = variant === 'filled' || tone === 'red',
  className,
  children,
  ...props
}: IconButtonProps) {
  const Sign = props.busy ? BusyIcon : Icon;
  return (
    <Pressable
      aria-label={label}
      title={label}
      data-retry={Icon === RetryIcon || undefined}
      {...props}
      final={final}
      className={cx(
        'ql-press relative inline-flex size-11 shrink-0 items-center justify-center rounded-full',
        looks[variant][tone],
        className,
      )}
    >
      <Sign className={cx(props.busy && 'animate-spin')} />
      {children}
      {badge && <span className="absolute top-0.5 right-0.5">{badge}</span>}
    </Pressable>
  );
}
