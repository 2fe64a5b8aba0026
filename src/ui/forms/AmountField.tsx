import { type ComponentProps, useState } from 'react';
import { plainNumber } from '#core/display/format.ts';
import { Field } from './Field.tsx';

interface AmountFieldProps extends Omit<ComponentProps<typeof Field>, 'value' | 'onChange'> {
  /** As `Number` reads it: "1200.5". */
  value: string;
  onChange(event: { target: { value: string } }): void;
}

/** What is no number goes on as it was typed, for the form to refuse. */
const plainAmount = (typed: string) => plainNumber(typed) ?? typed.trim();

/**
 * Euros or hours as Italians write them. No number field: where the browser's language has no
 * comma, that one makes 125 of "12,5", and 1.2 of "1.200".
 */
export function AmountField({ value, onChange, ...props }: AmountFieldProps) {
  const [typed, setTyped] = useState('');
  const isOwn = value !== '' && plainAmount(typed) === value;
  return (
    <Field
      autoComplete="off"
      inputMode="decimal"
      {...props}
      value={isOwn ? typed : value.replace('.', ',')}
      onChange={({ target }) => {
        setTyped(target.value);
        onChange({ target: { value: plainAmount(target.value) } });
      }}
    />
  );
}
