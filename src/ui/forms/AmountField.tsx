import { type ComponentProps, useState } from 'react';
import { Field } from './Field.tsx';

interface AmountFieldProps extends Omit<ComponentProps<typeof Field>, 'value' | 'onChange'> {
  /** As `Number` reads it: "1200.5". */
  value: string;
  onChange(event: { target: { value: string } }): void;
}

/** "1.200,50" gives 1200.50: three digits after a point are thousands, since cents are two. */
const plainAmount = (typed: string) =>
  typed.replace(/\s|\.(?=\d{3}(?:\D|$))/g, '').replace(',', '.');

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
