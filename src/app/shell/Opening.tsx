import type { ReactNode } from 'react';
import { useLate } from '#core/hooks/useLate.ts';
import { OpeningSuspense } from '#ui/lazyView.tsx';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { RetryPill } from '#ui/states/RetryPill.tsx';

const patienceMs = 8000;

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
      <LateReload />
    </div>
  );
  return <OpeningSuspense fallback={status}>{children}</OpeningSuspense>;
}

/** Code that nobody sends is awaited for ever: the browser asks for it anew only in a fresh page. */
function LateReload() {
  const isLate = useLate(true, patienceMs);
  return (
    isLate && (
      <div className="mt-4 flex justify-center">
        <RetryPill onClick={() => tellOffline() || location.reload()}>
          Connessione lenta. Riprova
        </RetryPill>
      </div>
    )
  );
}
