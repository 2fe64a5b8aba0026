import type { ReactNode } from 'react';
import { SessionResumeShield } from '#ui/SessionResumeShield.tsx';

/** Guards the page while the session is verified. No saved copies of pages are shown yet. */
export function CachedPresentationLayer({ children }: { services: object; children: ReactNode }) {
  return (
    <>
      <SessionResumeShield />
      {children}
    </>
  );
}
