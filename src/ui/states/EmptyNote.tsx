import type { ReactNode } from 'react';

interface EmptyNoteProps {
  /** One small button that helps to fill it. */
  action?: ReactNode;
  children: ReactNode;
}

/** Takes the place of what a card would hold. A page or a list takes `Empty`. */
export function EmptyNote({ action, children }: EmptyNoteProps) {
  return (
    <div className="flex flex-col items-center gap-3 rounded-md border border-dashed border-field p-4 text-center text-pretty text-muted">
      <div>{children}</div>
      {action}
    </div>
  );
}
