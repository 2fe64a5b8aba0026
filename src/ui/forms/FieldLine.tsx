import { type ReactNode, useEffect, useId, useLayoutEffect, useRef } from 'react';
import { excessOf } from '#core/data/textLength.ts';
import { formatNumber } from '#core/display/format.ts';
import { cx } from '#ui/cx.ts';
import { refusedFields } from './refusedFields.ts';

export interface FieldLineProps {
  id: string;
  hint?: ReactNode;
  /** Why the value is refused; takes the place of the hint. */
  error?: ReactNode;
  /** By how many characters the text is too long: its form cannot be sent. */
  excess?: number | undefined;
  /** The form cannot be sent with this error. */
  isFault?: boolean | undefined;
  /** At the right: a counter. */
  aside?: ReactNode;
}

/** What stands below a field, which names it in `aria-describedby`. */
export function FieldLine({ id, hint, error, excess = 0, isFault, aside }: FieldLineProps) {
  const line = useRef<HTMLParagraphElement>(null);
  const isTooLong = excess > 0;
  const bar = isTooLong ? 'button' : isFault ? 'sending' : null;
  useLayoutEffect(() => (bar ? refusedFields.add(id, bar, line.current!) : undefined), [id, bar]);
  // Whoever pastes a page looks at its end, with the line further down or below the keyboard.
  useEffect(() => {
    const isWriting = document.activeElement?.getAttribute('aria-describedby')?.includes(id);
    if (isTooLong && isWriting) line.current?.scrollIntoView?.({ block: 'nearest' });
  }, [id, isTooLong]);
  return (
    <div className="flex gap-3 text-xs text-muted">
      <p ref={line} id={id} aria-live="polite" className={cx('grow', error ? 'text-danger' : null)}>
        {error || hint}
      </p>
      {/* Within what is read out by itself, the number would be read at every key. */}
      {isTooLong ? (
        <span className="whitespace-nowrap text-danger tabular-nums">
          {formatNumber(excess)} di troppo
        </span>
      ) : (
        aside
      )}
    </div>
  );
}

export const tooLongText = (longest: number) =>
  `Scrivi al massimo ${formatNumber(longest)} caratteri.`;

/** For a text without a frame, as in a composer: `line` goes where there is room for it. */
export function useTextLimit(...limited: Parameters<typeof excessOf>) {
  const id = useId();
  const excess = excessOf(...limited);
  const isTooLong = excess > 0;
  return {
    isTooLong,
    control: isTooLong ? { 'aria-invalid': true, 'aria-describedby': id } : {},
    line: isTooLong && <FieldLine id={id} error={tooLongText(limited[1])} excess={excess} />,
  };
}
export type TextLimit = ReturnType<typeof useTextLimit>;
