import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { createPortal } from 'react-dom';
import { type RequestGateView, useAuth } from '#core/identity/auth.ts';
import { onWindowEvent } from '#core/page/windowEvents.ts';
import { StatusScreen } from './StatusScreen.tsx';

const paused = 'data-native-session-paused';
const obscured = 'data-native-session-obscured';
const exempt = '[data-native-resume-shield], [data-native-startup-intro]';

/**
 * Closes the page while the phone's app is away or its session is not confirmed. Everything is
 * worked out anew each time, so the order in which gate, page and app report does not matter.
 */
function guardPage(gate: RequestGateView) {
  const { body } = document;
  const wasInert = new Map<Element, boolean>();
  /** What played as the app lost the front: pulled down notifications interrupt without hiding it. */
  const interrupted = new Set<HTMLMediaElement>();
  let isAppActive = true;

  function release(): void {
    body.removeAttribute(paused);
    body.removeAttribute(obscured);
    for (const [element, before] of wasInert) element.toggleAttribute('inert', before);
    wasInert.clear();
    for (const media of interrupted) if (media.isConnected) media.play().catch(() => {});
    interrupted.clear();
  }

  function evaluate(): void {
    const isBlocked = gate.isBlocked();
    const isAway = isBlocked || document.hidden || !isAppActive;
    if (!isAway && !gate.isHibernating()) {
      release();
      return;
    }
    body.toggleAttribute(paused, isAway);
    body.toggleAttribute(obscured, isBlocked);
    for (const element of body.querySelectorAll(`:scope > :not(${exempt})`)) {
      if (!wasInert.has(element)) wasInert.set(element, element.hasAttribute('inert'));
      element.setAttribute('inert', '');
      if (!isAway) continue;
      for (const media of element.querySelectorAll<HTMLMediaElement>('video, audio')) {
        if (!media.paused) interrupted.add(media);
        media.pause();
      }
    }
    // Whoever comes back from elsewhere is not met by a sound: each screen knows what may go on.
    if (document.hidden) interrupted.clear();
  }

  // Dialogs and menus open as new children of the body.
  const observer = new MutationObserver(evaluate);
  observer.observe(body, { childList: true });
  document.addEventListener('visibilitychange', evaluate);
  const leave = [
    gate.subscribe(evaluate),
    onWindowEvent('vesk:native-app-state-change', ({ isActive }) => {
      isAppActive = isActive;
      evaluate();
    }),
  ];
  return {
    evaluate,
    dispose() {
      observer.disconnect();
      document.removeEventListener('visibilitychange', evaluate);
      for (const unsubscribe of leave) unsubscribe();
      release();
    },
  };
}

/** Covers the page in the phone's app; everywhere, it may show a saved page in its place. */
export function SessionResumeShield({ cachedView = null }: { cachedView?: ReactNode }) {
  const gate = useAuth().sessionRuntime.requestGate;
  const guard = useRef<ReturnType<typeof guardPage> | null>(null);
  useLayoutEffect(() => {
    if (!gate) return;
    const current = guardPage(gate);
    guard.current = current;
    return () => {
      guard.current = null;
      current.dispose();
    };
  }, [gate]);
  useLayoutEffect(() => guard.current?.evaluate());

  if (!gate && !cachedView) return null;
  // A saved page is inert by itself. An inert cover would let taps through to the live page.
  return createPortal(
    <div
      className="ql-shield"
      data-native-resume-shield={gate ? '' : undefined}
      data-cached-presentation-layer={cachedView ? '' : undefined}
    >
      {cachedView ?? <StatusScreen logoOnly>Riprendo la sessione…</StatusScreen>}
    </div>,
    document.body,
  );
}
