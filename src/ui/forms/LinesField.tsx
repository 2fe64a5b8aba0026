import type { ComponentProps } from 'react';
import { type ListLimits, listFault, splitLines } from '#core/data/writtenLists.ts';
import { TextArea } from './TextArea.tsx';

interface LinesFieldProps
  extends ListLimits,
    Omit<ComponentProps<typeof TextArea>, 'fault' | 'maxLength'> {}

/** A list whose entries may hold commas: one in each line. */
export function LinesField({ longest, most, ...props }: LinesFieldProps) {
  return <TextArea {...props} fault={listFault(splitLines(props.value), { longest, most })} />;
}
