/*
 * Builds a collapsible row on the native `details` element, so the browser handles opening,
 * closing and the keyboard without state here.
 */
import type { ComponentProps, ReactNode } from 'react';
import { cx } from '#ui/cx.ts';
import { ExpandIcon, type Icon } from '#ui/icons.ts';

/**
 * The native `title` is a plain string shown as a tooltip; it is left out so that the name can
 * hold any node.
 */
interface DisclosureProps extends Omit<ComponentProps<'details'>, 'title'> {
  title: ReactNode;
  text?: ReactNode;
  icon?: Icon;
}

/** A row that opens what lies below it. */
export function Disclosure({
  title,
  text,
  icon: Icon,
  className,
  children,
  ...props
}: DisclosureProps) {
  // `className` is merged after the spread, which keeps `ql-details` in place.
  return (
    <details {...props} className={cx('ql-details min-w-0', className)}>
      <summary className="ql-row flex min-h-14 cursor-pointer items-center gap-3 px-4 py-2.5">
        {Icon && <Icon className="shrink-0 text-muted" />}
        <span className="min-w-0 grow">
          <span className="block font-semibold">{title}</span>
          {text && <span className="block text-muted">{text}</span>}
        </span>
        <ExpandIcon className="shrink-0 text-muted transition-[rotate] duration-200" />
      </summary>
      <div className="px-4 pt-1 pb-4">{children}</div>
    </details>
  );
}
