/*
 * Draws a row of equally wide buttons of which the one matching `value` is pressed. It keeps no
 * state: a click passes the item's value to `onValueChange`, and the caller must hand it back as
 * `value` for the choice to show.
 */
import type { ReactNode } from 'react';
import { cx } from '#ui/cx.ts';

interface SegmentedProps<V extends string> {
  /** What is chosen here. */
  label: string;
  value: V;
  onValueChange(value: NoInfer<V>): void;
  /**
   * `NoInfer` makes `value` alone decide the type, so an item with a value outside it is a type
   * error. Values also serve as keys and must be unique.
   */
  items: readonly { value: NoInfer<V>; label: ReactNode }[];
  disabled?: boolean;
  className?: string;
}

/** Two to four short choices in a row, for views and filters of the same content. */
export function Segmented<V extends string>(props: SegmentedProps<V>) {
  const { label, value, onValueChange, items, disabled, className } = props;
  // Disabling the fieldset disables the buttons within it. Pressing the chosen one again still
  // calls `onValueChange`.
  return (
    <fieldset
      aria-label={label}
      disabled={disabled}
      className={cx(
        'grid min-w-0 auto-cols-fr grid-flow-col rounded-full bg-sunken p-1 disabled:opacity-50',
        className,
      )}
    >
      {items.map((item) => (
        <button
          key={item.value}
          type="button"
          aria-pressed={item.value === value}
          onClick={() => onValueChange(item.value)}
          className="ql-segment ql-reach ql-cut h-9 min-w-0 rounded-full px-3 text-sm font-semibold max-xs:px-1 max-xs:text-xs disabled:opacity-50"
        >
          {item.label}
        </button>
      ))}
    </fieldset>
  );
}
