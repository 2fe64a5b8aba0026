/*
 * Renders the heading of a section with optional lines above and below it and an action at its
 * right.
 */
import type { ReactNode } from 'react';
import { cx } from '#ui/cx.ts';

interface SectionHeadingProps {
  level?: 2 | 3;
  /** A small line above: what the section belongs to. */
  eyebrow?: ReactNode;
  text?: ReactNode;
  /** At the right: a link or a small button. */
  action?: ReactNode;
  id?: string;
  className?: string;
  children: ReactNode;
}

/**
 * Keyed by `level`, so a further level needs an entry here as well as in the props type.
 */
const sizes = { 2: 'text-lg font-semibold', 3: 'text-base font-semibold' };

export function SectionHeading({
  level = 2,
  eyebrow,
  text,
  action,
  id,
  className,
  children,
}: SectionHeadingProps) {
  // The level picks the tag itself: 3 gives an `h3` with the `text-base` size, and leaving it out
  // gives an `h2`.
  const Heading = `h${level}` as const;
  return (
    <div className={cx('flex items-center gap-3', className)}>
      <div className="min-w-0 grow">
        {eyebrow && <p className="text-xs font-semibold text-accent">{eyebrow}</p>}
        <Heading id={id} className={cx('text-balance', sizes[level])}>
          {children}
        </Heading>
        {text && <p className="text-pretty text-muted">{text}</p>}
      </div>
      {action}
    </div>
  );
}
