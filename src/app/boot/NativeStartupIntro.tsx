/*
 * Covers the first screen of an iPhone and renders the application beneath meanwhile. The cover
 * watches the page: once it is painted the intro plays, then the cover fades and is removed. A
 * final or late screen skips the intro, and with reduced motion there is neither intro nor fade.
 */
import { createContext, type ReactNode, use, useCallback, useEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { prefersReducedMotion } from '#core/page/motion.ts';
import { nativePlatform } from '#core/native/platform.ts';
import {
  isStartLate,
  isStartupPresentationReady,
  isStartupTerminalShown,
  watchPresentation,
} from '#core/page/readiness.ts';
import { StartupIntro } from './StartupIntro.tsx';

interface NativeStartupIntroProps {
  children: ReactNode;
  /** The application has loaded or failed. */
  ready?: boolean;
  pathname?: string;
}

const InsideOverlay = createContext(false);

/**
 * True anywhere below NativeStartupIntro, even where no cover is drawn or it has gone.
 */
export function useInsideStartupOverlay(): boolean {
  return use(InsideOverlay);
}

/** On an iPhone the first screen is covered by the mark until it is painted. */
export function NativeStartupIntro({
  children,
  ready = true,
  pathname = location.pathname,
}: NativeStartupIntroProps) {
  // Decided once: a later change of pathname must not swap the wrapper, which would mount the
  // children anew and lose their state.
  const [covers] = useState(
    () => nativePlatform() === 'ios' && (pathname === '/' || pathname === '/Home'),
  );
  return (
    <InsideOverlay value={true}>
      {covers ? <StartupOverlay ready={ready}>{children}</StartupOverlay> : children}
    </InsideOverlay>
  );
}

const fadeMs = 200;
function StartupOverlay({ ready, children }: { ready: boolean; children: ReactNode }) {
  const [still] = useState(prefersReducedMotion);
  const [painted, setPainted] = useState(false);
  const [terminal, setTerminal] = useState(false);
  // Goes from waiting to playing to done, and a final screen jumps to done; it never goes back.
  const [phase, setPhase] = useState<'waiting' | 'playing' | 'done'>('waiting');
  const [dismissed, setDismissed] = useState(false);
  const finish = useCallback(() => setPhase('done'), []);

  useEffect(() => {
    if (!ready || dismissed) return;
    return watchPresentation(() => {
      const isTerminal = isStartupTerminalShown() || isStartLate();
      const isPainted = isTerminal || isStartupPresentationReady(location.pathname);
      setPainted(isPainted);
      setTerminal(isTerminal);
      if (isTerminal) setPhase('done');
      else if (isPainted && !still) setPhase((now) => (now === 'waiting' ? 'playing' : now));
    });
  }, [ready, dismissed, still]);

  // With reduced motion the intro never plays and so never completes; still therefore stands
  // beside the phase here.
  const fading = ready && painted && (still || terminal || phase === 'done');
  useEffect(() => {
    if (!fading) return;
    // If the page stops being painted within the 200 ms, fading turns false, the cleanup clears
    // the timer and the cover stays.
    const timer = setTimeout(() => setDismissed(true), still ? 0 : fadeMs);
    return () => clearTimeout(timer);
  }, [fading, still]);

  // The children are mounted under the cover, since their marks are what lifts it; inert keeps
  // focus and clicks away until then.
  return (
    <>
      <div className="contents" inert={!dismissed}>
        {children}
      </div>
      {!dismissed &&
        createPortal(
          <div
            data-native-startup-intro
            data-fading={fading}
            // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role -- it holds pictures, no result
            role="status"
            aria-label="Avvio di Quillorant"
            className="quillorant-startup"
          >
            <StartupIntro animate={phase === 'playing' && !terminal} onComplete={finish} />
          </div>,
          document.body,
        )}
    </>
  );
}
