import type { IconNode } from 'lucide';
import type { ComponentProps, ReactNode } from 'react';
import { jsx } from 'react/jsx-runtime';
import { cx } from './cx.ts';

export type Icon = (props: ComponentProps<'svg'>) => ReactNode;

/**
 * A line drawing that only decorates, unless it has a label. It uses no hook, as saved pages are
 * drawn without React; its strokes are those of `ql-icon`.
 */
/* @__NO_SIDE_EFFECTS__ */
export function createIcon(shape: IconNode): Icon {
  let lines: ReactNode[] | undefined;
  return ({ className, ...props }) => {
    lines ??= shape.map(([tag, attributes], key) => jsx(tag as 'path', { ...attributes }, key));
    return jsx('svg', {
      viewBox: '0 0 24 24',
      'aria-hidden': props['aria-label'] ? undefined : true,
      ...props,
      className: cx('ql-icon', className),
      children: lines,
    });
  };
}
