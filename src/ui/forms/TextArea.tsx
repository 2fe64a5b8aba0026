/*
 * Puts a growing `textarea` into the common field frame, with an optional count of the characters
 * used beside it.
 */
import { type ComponentPropsWithoutRef, useRef } from 'react';
import { unitCount } from '#core/data/textLength.ts';
import { cx } from '#ui/cx.ts';
import { controlLook, FieldFrame, useFieldParts, type WrittenText } from './FieldFrame.tsx';
import { useFitToText } from './useFitToText.ts';

interface TextAreaProps
  extends WrittenText,
    Omit<ComponentPropsWithoutRef<'textarea'>, 'maxLength'> {
  value: string;
  /** Shows how much of `maxLength` is used. */
  counter?: boolean;
}

/** Several lines; the box grows with its text. */
export function TextArea({ counter, rows = 3, ...props }: TextAreaProps) {
  const { frame, control } = useFieldParts(props);
  // Read without taking it out of `props`, so `useFieldParts` receives the same way of counting.
  const { countOf = unitCount } = props;
  const field = useRef<HTMLTextAreaElement>(null);
  useFitToText(field, props.value);
  // White space at the ends is left out: "ciao " counts as 4. Without a `maxLength` there is
  // nothing to count against, so no counter appears.
  const used = counter && props.maxLength !== undefined && (
    <span className="whitespace-nowrap tabular-nums">
      {countOf(props.value.trim())}/{props.maxLength}
    </span>
  );
  // The smallest height follows from `rows`: three rows make 3 × 1.5 + 1.375 = 5.875rem.
  return (
    <FieldFrame {...frame} aside={used}>
      <textarea
        {...control}
        ref={field}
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
