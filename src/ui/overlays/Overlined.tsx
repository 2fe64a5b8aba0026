import type { ReactNode } from 'react';

/** The title of a sheet with a small line above it, as the head of a page has one. */
export function Overlined({ over, children }: { over: ReactNode; children: ReactNode }) {
  return (
    <>
      <span className="block text-xs text-accent">{over}</span> {children}
    </>
  );
}
