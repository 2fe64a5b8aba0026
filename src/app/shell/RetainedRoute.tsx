import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { createFrameTask } from '#core/page/frameTask.ts';
import { objectKey } from '#core/data/keyedRuns.ts';
import type { ParkRef } from '#core/identity/screenRuntime.ts';
import { PageVisitContext } from '#core/page/layoutContexts.ts';
import { type Parts, useForParts } from '#core/hooks/useForParts.ts';

/** What a kept screen learns of its place. */
export interface KeptSlot {
  /** The current address belongs to this screen. */
  active: boolean;
  /** The screen is seen; Home can be seen a little longer than it is active. */
  presented: boolean;
  canParkRef: ParkRef;
  /** For Messages: what it reports ready, so that the page behind it may go. */
  presentationKey: object;
  onPresentationReady(): void;
}

interface RetainedRouteProps extends Pick<KeptSlot, 'active' | 'presented'> {
  name: string;
  /** The key of the current address in the browser's history. */
  entry: string;
  /** Whose screen it is: another part makes another screen. */
  parts: Parts;
  canPark(): boolean;
  children: ReactNode;
}

/** Where a screen leaves its test, and the question put to it: nothing but a plain yes counts. */
export function createParkSlot() {
  const canParkRef: ParkRef = { current: null };
  return { canParkRef, canPark: () => canParkRef.current?.() === true };
}

/**
 * Makes its screen at the first visit and keeps it, hidden, while another page is shown, if the
 * screen says at the moment of leaving that it can stay.
 */
export function RetainedRoute({ parts, ...props }: RetainedRouteProps) {
  const identity = useForParts(parts, () => ({}));
  return <Kept key={objectKey(identity)} {...props} />;
}

function Kept({
  name,
  entry,
  active,
  presented,
  canPark,
  children,
}: Omit<RetainedRouteProps, 'parts'>) {
  const [last, setLast] = useState({ active, mounted: active });
  let now = last;
  if (last.active !== active) {
    // Asked before the screen learns that it was left: its test speaks of what was on screen.
    now = { active, mounted: active || canPark() };
    setLast(now);
  }
  if (!now.mounted) return null;
  return (
    <Container name={name} entry={entry} active={active} presented={presented}>
      {children}
    </Container>
  );
}

/** The value of `PageVisitContext`. */
function useVisit(isShown: boolean, entry: string): number | null {
  const [last, setLast] = useState({ isShown, entry, visit: 0 });
  if (isShown !== last.isShown || (isShown && entry !== last.entry)) {
    const isAnew = isShown && !last.isShown && entry !== last.entry;
    setLast({ isShown, entry: isShown ? entry : last.entry, visit: last.visit + Number(isAnew) });
  }
  return isShown ? last.visit : null;
}

function Container({
  name,
  entry,
  active,
  presented,
  children,
}: Pick<RetainedRouteProps, 'name' | 'entry' | 'active' | 'presented' | 'children'>) {
  const container = useRef<HTMLDivElement>(null);
  const positions = useRef(new Map<Element, number>());

  useLayoutEffect(() => {
    const node = container.current!;
    const scrolled = positions.current;
    for (const [element, top] of scrolled) {
      if (!node.contains(element)) scrolled.delete(element);
      else if (active) element.scrollTop = top;
    }
    if (!active) {
      for (const media of node.querySelectorAll<HTMLMediaElement>('audio, video')) media.pause();
      return;
    }
    const moved = new Set<Element>();
    // Asked in the middle of a scroll, the browser would lay the page out twice in a frame.
    const frame = createFrameTask(() => {
      for (const element of moved) scrolled.set(element, element.scrollTop);
      moved.clear();
    });
    const remember = ({ target }: Event) => {
      if (target instanceof Element) moved.add(target);
      frame.schedule();
    };
    const options = { capture: true, passive: true };
    node.addEventListener('scroll', remember, options);
    return () => {
      node.removeEventListener('scroll', remember, options);
      frame.cancel();
    };
  }, [active]);

  const usable = active && presented;
  const visit = useVisit(usable, entry);
  return (
    <div
      ref={container}
      data-retained-application-route={name}
      data-worker-owner-route-cache={name === 'worker-owner' ? '' : undefined}
      className={name === 'messages' ? 'h-full' : undefined}
      hidden={!presented}
      aria-hidden={!usable}
      inert={!usable}
    >
      <PageVisitContext value={visit}>{children}</PageVisitContext>
    </div>
  );
}
