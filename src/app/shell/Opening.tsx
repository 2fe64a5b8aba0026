import type { ReactNode } from 'react';
import { OpeningSuspense } from '#ui/lazyView.tsx';

interface OpeningProps {
  text?: string;
  heading?: string;
  /** Another page is still on screen. */
  isHidden?: boolean;
  children: ReactNode;
}

/** What stands where a page opens until its code is there. */
export function Opening({
  text = 'Apertura della pagina…',
  heading,
  isHidden,
  children,
}: OpeningProps) {
  const status = !isHidden && (
    <div className="px-6 py-16 text-center">
      {heading && <h1 className="mb-1 text-xl font-bold">{heading}</h1>}
      <output aria-busy className="text-muted">
        {text}
      </output>
    </div>
  );
  return <OpeningSuspense fallback={status}>{children}</OpeningSuspense>;
}
