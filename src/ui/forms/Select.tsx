/*
 * Dresses the native `select` as the other fields: `useFieldParts` divides the props between the
 * frame and the control, and an icon takes the place of the browser's arrow. The icon ignores the
 * pointer, so a press on it still opens the list.
 */
import type { ComponentProps } from 'react';
import { cx } from '#ui/cx.ts';
import { controlLook, FieldFrame, type FieldText, useFieldParts } from './FieldFrame.tsx';
import { ExpandIcon } from '#ui/icons.ts';

interface SelectProps extends FieldText, ComponentProps<'select'> {}

/** The device's own list, which every phone shows best. Its children are `option` elements. */
export function Select(props: SelectProps) {
  const { frame, control } = useFieldParts(props);
  return (
    <FieldFrame {...frame}>
      <div className="relative flex items-center">
        <select
          {...control}
          className={cx(controlLook, 'rounded-md h-11 appearance-none truncate pr-10 pl-3')}
        />
        <ExpandIcon className="pointer-events-none absolute right-3 text-muted" />
      </div>
    </FieldFrame>
  );
}
