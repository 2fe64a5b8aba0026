import type { ReactNode } from 'react';
import { cx } from '#ui/cx.ts';
import type { Icon } from '#ui/icons.ts';

interface EmptyProps {
  icon: Icon;
  title: ReactNode;
  /** One sentence that says what will be here. */
  text?: ReactNode;
  /** One button that helps to fill it. */
  action?: ReactNode;
  /** Nothing else is on the page: the title is its heading, and it stands in the middle. */
  isPage?: boolean;
  className?: string;
}

export function Empty({ icon: Icon, title, text, action, isPage, className }: EmptyProps) {
  const Title = isPage ? 'h1' : 'p';
  return (
    <div
      className={cx(
        'flex flex-col items-center gap-1 px-6 py-10 text-center',
        isPage && 'min-h-[60dvh] justify-center',
        className,
      )}
    >
      <span className="mb-3 flex size-14 items-center justify-center rounded-full bg-sunken text-muted">
        <Icon className="size-6" />
      </span>
      <Title className="text-base font-semibold text-balance">{title}</Title>
      {text && <p className="max-w-80 text-pretty text-muted">{text}</p>}
      {action && <div className="mt-4">{action}</div>}
    </div>
  );
}
