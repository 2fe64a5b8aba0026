import type { ReactNode } from 'react';

/** Marks a screen on which the start-up may end: it waits for the person, not for the network. */
export function StartupTerminal({ children }: { children: ReactNode }) {
  return (
    <div className="contents" data-application-startup-terminal="">
      {children}
    </div>
  );
}
