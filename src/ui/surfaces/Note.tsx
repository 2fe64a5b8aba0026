import type { ComponentProps, ReactNode } from 'react';
import { cx } from '#ui/cx.ts';
import { ErrorIcon, type Icon, InfoIcon, SuccessIcon, WarningIcon } from '#ui/icons.ts';
import { tinted } from '#ui/tones.ts';

export interface NoteProps extends Omit<ComponentProps<'div'>, 'title'> {
  tone?: 'sky' | 'green' | 'amber' | 'red' | 'grey';
  icon?: Icon;
  title?: ReactNode;
  /** Buttons below the text. */
  actions?: ReactNode;
}

const signs = {
  sky: InfoIcon,
  green: SuccessIcon,
  amber: WarningIcon,
  red: ErrorIcon,
  grey: InfoIcon,
};

/**
 * A short remark in the page: grey and small when it always stands there, in a tone when it tells
 * news. Give it `role="status"` or `"alert"` when it appears by itself.
 */
export function Note({
  tone = 'grey',
  icon,
  title,
  actions,
  className,
  children,
  ...props
}: NoteProps) {
  const Sign = icon ?? signs[tone];
  return (
    <div
      {...props}
      className={cx(
        'flex gap-3 rounded-md p-3',
        tinted[tone],
        tone === 'grey' && 'text-xs',
        className,
      )}
    >
      <Sign className={cx('shrink-0', tone === 'grey' && 'size-4')} />
      <div className="min-w-0 grow">
        {title && <p className="font-semibold">{title}</p>}
        {children}
        {actions && <div className="mt-3 flex flex-wrap gap-2">{actions}</div>}
      </div>
    </div>
  );
}
