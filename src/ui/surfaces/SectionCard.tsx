import { type ComponentProps, type ReactNode, useId } from 'react';
import { cx } from '#ui/cx.ts';
import { Card } from './Card.tsx';
import { CardHeading, type CardHeadingProps } from './CardHeading.tsx';

interface SectionCardProps
  extends Omit<CardHeadingProps, 'id' | 'children'>,
    Omit<ComponentProps<'section'>, 'title'> {
  /** At the right of the title: a small button or a mark. */
  action?: ReactNode;
}

/** A card that is a section of its page. Its title names it, unless an `aria-label` does. */
export function SectionCard(props: SectionCardProps) {
  const { icon, tone, eyebrow, title, text, level, action, className, children, ...section } =
    props;
  const id = useId();
  return (
    <Card
      as="section"
      aria-labelledby={section['aria-label'] ? undefined : id}
      {...(section as object)}
      className={cx('flex flex-col gap-3', className)}
    >
      <CardHeading {...{ icon, tone, eyebrow, title, text, level, id }}>{action}</CardHeading>
      {children}
    </Card>
  );
}
