import { type ReactNode, useEffect, useState } from 'react';
import { BrandMark } from '#ui/marks/BrandMark.tsx';
import { RetryPill } from './RetryPill.tsx';

interface StatusScreenProps {
  children: ReactNode;
  /** Only the mark; the message is left to assistive technology. */
  logoOnly?: boolean;
  /** Puts the mark of `logoOnly` into a breathing halo, as the profile pages wait. */
  profileEffect?: boolean;
  /** Offered to whoever has waited for some seconds. */
  onRetry?(): unknown;
}

const longWait = 4000;

/** The one full-screen way to say "wait". */
export function StatusScreen({
  children,
  logoOnly = false,
  profileEffect = false,
  onRetry,
}: StatusScreenProps) {
  return (
    // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role -- it is the page's landmark as well
    <main role="status" aria-live="polite" className="grid min-h-dvh place-items-center bg-page">
      <div className="flex w-full max-w-sm flex-col items-center gap-4 p-6 text-center">
        <Mark logoOnly={logoOnly} profileEffect={profileEffect} />
        {!logoOnly && <span aria-hidden="true" className="ql-spinner" />}
        <p className={logoOnly ? 'sr-only' : 'font-semibold text-muted'}>{children}</p>
        {onRetry && <LateRetry onRetry={onRetry} />}
      </div>
    </main>
  );
}

/** Where a whole screen's code is awaited: the browser asks for it anew only in a fresh page. */
export function CodeOnItsWay({ children }: { children: ReactNode }) {
  return (
    <StatusScreen logoOnly onRetry={() => location.reload()}>
      {children}
    </StatusScreen>
  );
}

function LateRetry({ onRetry }: { onRetry(): unknown }) {
  const [isLate, setIsLate] = useState(false);
  useEffect(() => {
    if (isLate) return;
    const timer = setTimeout(() => setIsLate(true), longWait);
    return () => clearTimeout(timer);
  }, [isLate]);
  function retry() {
    setIsLate(false);
    onRetry();
  }
  return (
    isLate && (
      // Out of the way: the mark must not move when this comes.
      <div
        data-start-late
        className="fixed inset-x-0 bottom-[calc(var(--quillorant-safe-bottom)+3rem)] flex justify-center"
      >
        <RetryPill onClick={retry}>Connessione lenta. Riprova</RetryPill>
      </div>
    )
  );
}

function Mark({ logoOnly, profileEffect }: { logoOnly: boolean; profileEffect: boolean }) {
  if (!logoOnly) return <BrandMark className="size-12" />;
  if (!profileEffect) return <BrandMark className="ql-waiting size-28 md:size-32" />;
  return (
    <div aria-hidden="true" className="profile-loading-mark">
      <span className="profile-loading-mark__halo" />
      <span className="profile-loading-mark__ring" />
      <BrandMark className="profile-loading-mark__lotus" />
    </div>
  );
}
