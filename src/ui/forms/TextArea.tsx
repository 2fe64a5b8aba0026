import type { ComponentProps } from 'react';
import { cx } from '#ui/cx.ts';
import { controlLook, FieldFrame, type FieldText, useFieldLinks } from './FieldFrame.tsx';

interface TextAreaProps extends FieldText, ComponentProps<'textarea'> {
  value: string;
  /** Shows how much of `maxLength` is used. */
  counter?: boolean;
}

/** Several lines; the box grows with its text. */
export function TextArea({ counter, className, rows = 3, ...props }: TextAreaProps) {
  const { label, hideLabel, hint, error, ...native } = props;
  const links = useFieldLinks(props.id, props);
  const used = counter && props.maxLength !== undefined && (
    <span className="tabular-nums">
      {props.value.length}/{props.maxLength}
    </span>
  );
  return (
    <FieldFrame {...{ label, hideLabel, hint, error, className }} id={links.id} aside={used}>
      <textarea
        {...native}
        {...links}
        rows={rows}
        style={{ minHeight: `${rows * 1.5 + 1.375}rem` }}
        className={cx(
          controlLook,
          'rounded-md field-sizing-content max-h-80 resize-none px-3 py-2.5',
        )}
      />
    </FieldFrame>
  );
}
