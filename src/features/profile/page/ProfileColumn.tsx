import type { ReactNode } from 'react';

/** The column of cards under a profile's hero, and under its tabs. */
export function ProfileColumn({ children }: { children: ReactNode }) {
  return (
    <div className="mx-auto flex w-full max-w-170 flex-col gap-3 p-3 empty:hidden sm:px-5">
      {children}
    </div>
  );
}
