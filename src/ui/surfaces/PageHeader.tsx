import type { ReactNode } from 'react';
import { IconButton } from '#ui/commands/IconButton.tsx';
import type { PressableProps } from '#ui/commands/Pressable.tsx';
import { cx } from '#ui/cx.ts';
import { RetryIcon } from '#ui/icons.ts';

export interface PageHeaderProps {
  /** A small line over the title: what the page belongs to. */
  eyebrow?: ReactNode;
  /** At most two lines, unless something in it is marked with `data-whole`. */
  title: ReactNode;
  /** Behind the title: a count. */
  mark?: ReactNode;
  /** One sentence about what is done here. */
  text?: ReactNode;
  /** At the right of the title: the page's own commands, as small buttons. */
  actions?: ReactNode;
  /** Reads the page again. It is always the last command. */
  refresh?: PressableProps & { label: string };
}

/** The head of every page. What follows it, figures, notes or filters, is the page's own. */
export function PageHeader(props: PageHeaderProps) {
  const { eyebrow, title, mark, text, actions, refresh } = props;
  return (
    <header>
      <div className="flex min-h-11 flex-wrap items-center gap-1">
        <div className="min-w-0 grow basis-24">
          {eyebrow && <p className="ql-cut text-xs font-semibold text-accent">{eyebrow}</p>}
          <div className="flex items-center gap-2">
            <h1 className="line-clamp-2 min-w-0 text-xl font-bold has-data-whole:line-clamp-none text-balance wrap-anywhere sm:text-2xl">
              {title}
            </h1>
            {mark}
          </div>
        </div>
        {actions}
        {refresh && <IconButton icon={RetryIcon} {...refresh} />}
      </div>
      {text && (
        <p className={cx('text-pretty text-muted', !eyebrow && !actions && '-mt-2 sm:-mt-1')}>
          {text}
        </p>
      )}
    </header>
  );
}
