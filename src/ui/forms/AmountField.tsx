import { type ComponentProps, useState } from 'react';
import { type AmountRange, amountFault, amountText, amountValue } from '#core/display/amounts.ts';
import { Field } from './Field.tsx';

interface AmountFieldProps
  extends AmountRange,
    Omit<
      ComponentProps<typeof Field>,
      keyof AmountRange | 'value' | 'onChange' | 'fault' | 'maxLength'
    > {
  /** As `Number` reads it: "1200.5". */
  value: string;
  onChange(event: { target: { value: string } }): void;
}

const withoutPoints = (text: string) => text.replaceAll('.', '');

/**
 * Euros, hours, days, people: any figure as Italians write it. One that is written otherwise is shown
 * as it was read once the person leaves the field. No number field: where the browser's language has
 * no comma, that one makes 125 of "12,5", and 1.2 of "1.200".
 */
export function AmountField({ value, onChange, min, max, whole, ...props }: AmountFieldProps) {
  const [typed, setTyped] = useState('');
  return (
    <Field
      autoComplete="off"
      inputMode={whole ? 'numeric' : 'decimal'}
      {...props}
      fault={amountFault(value, { min, max, whole })}
      value={typed && amountValue(typed) === value ? typed : amountText(value)}
      onBlur={(event) => {
        if (withoutPoints(typed) !== withoutPoints(amountText(value))) setTyped('');
        props.onBlur?.(event);
      }}
      onChange={({ target }) => {
        setTyped(target.value);
        onChange({ target: { value: amountValue(target.value) } });
      }}
    />
  );
}
