import type { ComponentProps } from 'react';
import { Field } from './Field.tsx';

interface WordsFieldProps extends Omit<ComponentProps<typeof Field>, 'error' | 'value'> {
  value: string;
  /** Of each word. A longer one would be refused with the whole form, and nobody would know why. */
  longest: number;
}

/** Several words or short phrases, separated by commas. */
export function WordsField({ longest, ...props }: WordsFieldProps) {
  const isTooLong = props.value.split(',').some((word) => word.trim().length > longest);
  const error =
    isTooLong && `Una voce supera i ${longest} caratteri. Separa le voci con una virgola.`;
  return <Field {...props} error={error} />;
}
