/*
 * Edits a list as one line of text, splitting it at each render to find a fault, while the value
 * itself stays the text as typed.
 */
import type { ComponentProps } from 'react';
import { type ListLimits, listFault, splitWords } from '#core/data/writtenLists.ts';
import { Field } from './Field.tsx';
import { pasteList } from './pasteList.ts';

interface WordsFieldProps
  extends ListLimits,
    Omit<ComponentProps<typeof Field>, 'value' | 'fault' | 'maxLength'> {
  value: string;
}

/** Several words or short phrases, separated by commas. Where these belong to the phrases: `LinesField`. */
export function WordsField({ longest, most, ...props }: WordsFieldProps) {
  const words = splitWords(props.value);
  // Length is checked apart from number, because the advice about commas helps only when entries
  // have run together. Too many entries are reported first.
  const tooLong = listFault(words, { longest });
  const advice = tooLong && `${tooLong} Separa le voci con una virgola.`;
  return (
    <Field
      {...props}
      onPaste={pasteList}
      fault={listFault(words, { longest: Infinity, most }) ?? advice}
    />
  );
}
