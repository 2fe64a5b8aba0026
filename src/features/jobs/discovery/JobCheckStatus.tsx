import type { ReactNode } from 'react';
import { BusyIcon } from '#ui/icons.ts';

/** Floats above the tab bar: the card that was pressed may be anywhere in a long list. */
export function JobCheckStatus({ children }: { children: ReactNode }) {
  return (
    <output className="pointer-events-none fixed inset-x-4 bottom-28 mx-auto flex w-fit items-center gap-2 rounded-full bg-raised px-4 py-2.5 font-semibold shadow-pop">
      <BusyIcon className="size-4 shrink-0 animate-spin" />
      {children}
    </output>
  );
}
