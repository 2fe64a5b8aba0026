/*
 * Shows choices as cards, each a label around a radio button, so the whole card can be pressed.
 * The caller holds the selection: a press only reports the value, and the mark moves once `value`
 * comes back changed.
 */
import { type ReactNode, useId } from 'react';
import { cx } from '#ui/cx.ts';
import type { Icon } from '#ui/icons.ts';

export interface Choice<V extends string> {
  /**
   * Identifies the card as its key and in the comparison with the selected value, so it must be
   * unique in the list.
   */
  value: V;
  title: ReactNode;
  text?: ReactNode;
  icon?: Icon;
}

interface ChoiceCardsProps<V extends string> {
  label: ReactNode;
  hideLabel?: boolean;
  /**
   * With null no card is marked.
   */
  value: V | null;
  /**
   * `NoInfer` leaves `value` alone to decide the type, so a choice outside it is an error instead
   * of widening it.
   */
  onValueChange(value: NoInfer<V>): void;
  choices: readonly Choice<NoInfer<V>>[];
  /**
   * Set on the fieldset, which disables each radio button in it.
   */
  disabled?: boolean;
  /** Layout of the cards, such as `sm:grid-cols-2`. */
  className?: string;
}

/** One of a few choices that each need a word of explanation. */
export function ChoiceCards<V extends string>(props: ChoiceCardsProps<V>) {
  const { label, hideLabel, value, onValueChange, choices, disabled, className } = props;
  // The shared name makes the radio buttons one group, and a generated one keeps two lists on a
  // page apart.
  const name = useId();
  return (
    <fieldset disabled={disabled} className="min-w-0">
      <legend className={hideLabel ? 'sr-only' : 'mb-2 text-sm font-semibold'}>{label}</legend>
      <div className={cx('grid gap-2', className)}>
        {choices.map(({ icon: Icon, ...choice }) => (
          <label
            key={choice.value}
            className="ql-choice flex min-h-14 cursor-pointer items-center gap-3 rounded-lg border bg-surface p-3 has-disabled:cursor-default has-disabled:opacity-50"
          >
            {Icon && <Icon className="shrink-0 text-muted" />}
            <span className="min-w-0 grow">
              <span className="block font-semibold">{choice.title}</span>
              {choice.text && <span className="block text-pretty text-muted">{choice.text}</span>}
            </span>
            <input
              type="radio"
              name={name}
              value={choice.value}
              checked={choice.value === value}
              onChange={() => onValueChange(choice.value)}
              className="ql-check size-5.5 shrink-0 rounded-full"
            />
          </label>
        ))}
      </div>
    </fieldset>
  );
}
