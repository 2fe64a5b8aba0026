/*
 * Lays a frame around the children with a veil over it, and asks for the scroll lock while
 * mounted. The veil is opaque until three conditions meet: the 90 ms timer has fired,
 * readyToReveal is true and closing is false.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { useScrollLock } from '#ui/overlays/scrollLock.ts';

interface CreatorFullscreenShellProps {
  closing?: boolean;
  readyToReveal?: boolean;
  children: ReactNode;
}

export const veilFadeMs = 220;

/** The black screen of a creator, with the same frame in which its work will be watched. */
export function CreatorFullscreenShell(props: CreatorFullscreenShellProps) {
  const { closing = false, readyToReveal = true, children } = props;
  const [revealed, setRevealed] = useState(false);
  useScrollLock(true);
  // Runs once per mount; the cleanup keeps the timer from firing after an early unmount.
  useEffect(() => {
    const timer = setTimeout(() => setRevealed(true), 90);
    return () => clearTimeout(timer);
  }, []);
  return (
    <div
      data-swipe-ignore
      data-page-name="Crea Story"
      data-persistent-page-ready="true"
      data-ui-navigation-ready="true"
      className="ql-creator-shell dark"
    >
      <div className="ql-ephemeral-frame">{children}</div>
      <div className="ql-creator-veil" data-opaque={!revealed || !readyToReveal || closing} />
    </div>
  );
}
