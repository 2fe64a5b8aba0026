/*
 * Builds the row's content once and puts it in one of two wrappers, a plain `div` or a
 * `Pressable`, depending on what the caller passes. Props the row does not use itself travel on to
 * that wrapper.
 */
import type { ReactNode } from 'react';
import { cx } from '#ui/cx.ts';
import { NextIcon } from '#ui/icons.ts';
import { Pressable, type PressableProps } from '#ui/commands/Pressable.tsx';

interface ListRowProps extends Omit<PressableProps, 'title'> {
  title: ReactNode;
  text?: ReactNode;
  /** An icon or avatar. */
  start?: ReactNode;
  /** A time, count, switch or button. */
  end?: ReactNode;
  /**
   * Only `red` changes the look; `sky` gives the same row as no tone.
   */
  tone?: 'sky' | 'red';
}

/** One line of a list. With `to`, `href` or `onClick` the whole row can be pressed. */
export function ListRow({ title, text, start, end, tone, className, ...props }: ListRowProps) {
  // Only a link counts here. A row with just `onClick` can be pressed but shows no arrow, and a
  // filled `end` takes the arrow's place as well.
  const leads = props.to !== undefined || props.href !== undefined;
  const look = cx(
    'flex min-h-14 w-full items-center gap-3 px-4 py-2.5 text-left',
    tone === 'red' && 'text-danger',
    className,
  );
  const content = (
    <>
      {start && (
        <span className={cx('flex shrink-0', tone !== 'red' && 'text-muted')}>{start}</span>
      )}
      <span className="min-w-0 grow">
        <span className="block truncate font-semibold">{title}</span>
        {text && <span className="block truncate text-muted">{text}</span>}
      </span>
      {end && <span className="flex shrink-0 items-center gap-2 text-muted">{end}</span>}
      {leads && !end && <NextIcon className="shrink-0 text-muted" />}
    </>
  );
  if (!leads && !props.onClick) {
    return (
      <div {...(props as object)} className={look}>
        {content}
      </div>
    );
  }
  return (
    <Pressable {...props} className={cx(look, 'ql-row')}>
      {content}
    </Pressable>
  );
}
