import type { ComponentProps } from 'react';
import { Field } from './Field.tsx';

interface WordsFieldProps extends Omit<ComponentProps<typeof Field>, 'error' | 'value' | 'ref'> {
  value: string;
  /** Of each word. A longer one would be refused with the whole form, and nobody would know why. */
  longest: number;
  /** How many words the form may hold. */
  most?: number;
}

/** Several words or short phrases, separated by commas. */
export function WordsField({ longest, most = Infinity, ...props }: WordsFieldProps) {
  const words = props.value.split(',').flatMap((word) => word.trim() || []);
  let error = '';
  if (words.length > most) error = `Sono ${words.length} voci: tienine al massimo ${most}.`;
  if (words.some((word) => word.length > longest)) {
    error = `Una voce supera i ${longest} caratteri. Separa le voci con una virgola.`;
  }
  // The form is not sent then, and the field comes into sight.
  return <Field {...props} ref={(input) => input?.setCustomValidity(error)} error={error} />;
}
