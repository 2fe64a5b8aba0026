import type { ReactNode } from 'react';
import { cx } from '#ui/cx.ts';
import type { Icon } from '#ui/icons.ts';
import { Emblem } from '#ui/marks/Emblem.tsx';
import type { Tone } from '#ui/tones.ts';

export interface CardHeadingProps {
  /** Without one, the text is there to be read, and not small. */
  icon?: Icon;
  tone?: Tone;
  /** A small line above the title. */
  eyebrow?: ReactNode;
  title: ReactNode;
  text?: ReactNode;
  level?: 2 | 3;
  id?: string;
  /** At the right: a small button or a mark. */
  children?: ReactNode;
}

/** The head of a card. `SectionCard` has it already. */
export function CardHeading(props: CardHeadingProps) {
  const { icon, tone, eyebrow, title, text, level = 2, id, children } = props;
  const Heading = `h${level}` as const;
  return (
    <header className="flex items-center gap-3">
      {icon && <Emblem icon={icon} tone={tone} />}
      <div className="min-w-0 grow">
        {eyebrow && <p className="text-xs font-semibold text-accent">{eyebrow}</p>}
        <Heading id={id} className="text-base font-semibold text-balance wrap-anywhere">
          {title}
        </Heading>
        {text && <p className={cx('text-pretty text-muted', icon && 'text-xs')}>{text}</p>}
      </div>
      {children}
    </header>
  );
}
