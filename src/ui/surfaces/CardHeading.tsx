import type { ReactNode } from 'react';
import type { Icon } from '#ui/icons.ts';
import { Emblem } from '#ui/marks/Emblem.tsx';
import type { Tone } from '#ui/tones.ts';

interface CardHeadingProps {
  icon: Icon;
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

/** The head of a card that is a section of its page. */
export function CardHeading(props: CardHeadingProps) {
  const { icon, tone, eyebrow, title, text, level = 2, id, children } = props;
  const Heading = `h${level}` as const;
  return (
    <header className="flex items-center gap-3">
      <Emblem icon={icon} tone={tone} />
      <div className="min-w-0 grow">
        {eyebrow && <p className="text-xs font-semibold text-accent">{eyebrow}</p>}
        <Heading id={id} className="text-base font-semibold text-balance wrap-anywhere">
          {title}
        </Heading>
        {text && <p className="text-xs text-pretty text-muted">{text}</p>}
      </div>
      {children}
    </header>
  );
}
