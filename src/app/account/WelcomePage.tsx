/*
 * Centres a narrow column over three soft gradients that are pure decoration.
 */
import type { ReactNode } from 'react';

/** The page around everything that a newcomer sees first: a phone's width, with air and soft light. */
export function WelcomePage({ children }: { children: ReactNode }) {
  // The lights hang over the edges and are clipped. They let presses through, and the column is
  // `relative` so that it lies above them. Its padding is at least 2rem, grows with the safe
  // areas, and adds the keyboard's height below.
  return (
    <main className="relative min-h-dvh overflow-clip bg-welcome">
      <div aria-hidden className="pointer-events-none absolute inset-0">
        <span className="absolute -top-24 -left-24 size-96 bg-radial from-sky-tint to-transparent to-70%" />
        <span className="absolute top-1/4 -right-40 size-96 bg-radial from-violet-tint to-transparent to-70%" />
        <span className="absolute -bottom-32 -left-20 size-96 bg-radial from-cyan-tint to-transparent to-70%" />
      </div>
      <div className="relative mx-auto flex min-h-dvh max-w-sm flex-col justify-center gap-6 px-4 pt-[max(2rem,var(--quillorant-safe-top))] pb-[calc(max(2rem,var(--quillorant-safe-bottom))+var(--quillorant-keyboard-height))]">
        {children}
      </div>
    </main>
  );
}
