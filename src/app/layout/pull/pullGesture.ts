import { isPullBlocked } from './pullBlocked.ts';

const pullArmDistancePx = 72;
const pullLimitPx = 104;

interface PullGesture {
  root: HTMLElement;
  isCurrent(): boolean;
  onDistance(distance: number): void;
  onRefresh(): void;
}

/** Follows one finger that pulls the page down from its top; the returned function lets go. */
export function attachPullGesture({
  root,
  isCurrent,
  onDistance,
  onRefresh,
}: PullGesture): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  let pull: { target: EventTarget | null; x: number; y: number; armed: boolean } | null = null;

  const mayPull = (target: EventTarget | null) =>
    !signal.aborted && isCurrent() && !isPullBlocked(root, target);
  const reset = () => {
    pull = null;
    onDistance(0);
  };

  const start = (event: TouchEvent) => {
    reset();
    const [finger] = event.touches;
    // Most touches are taps, which must not wait: all else is asked once the finger moves.
    if (event.defaultPrevented || event.touches.length !== 1 || root.scrollTop > 0) return;
    pull = { target: event.target, x: finger!.clientX, y: finger!.clientY, armed: false };
  };
  const move = (event: TouchEvent) => {
    if (!pull) return;
    if (event.touches.length > 1 || !mayPull(pull.target)) return reset();
    const { clientX, clientY } = event.touches[0]!;
    const down = clientY - pull.y;
    if (down <= 0 || Math.abs(clientX - pull.x) > 0.7 * down) return reset();
    const distance = Math.min(pullLimitPx, down ** 0.8 * 2.15);
    pull.armed = distance >= pullArmDistancePx;
    onDistance(distance);
    if (distance > 4 && event.cancelable) event.preventDefault();
  };
  const end = () => {
    const completed = pull?.armed === true && mayPull(pull.target);
    reset();
    if (completed) onRefresh();
  };

  root.addEventListener('touchstart', start, { signal, passive: true });
  // Not passive: the page's own scrolling has to be stopped during a pull.
  root.addEventListener('touchmove', move, { signal, passive: false });
  root.addEventListener('touchend', end, { signal, passive: true });
  root.addEventListener('touchcancel', reset, { signal, passive: true });
  document.addEventListener('visibilitychange', reset, { signal });
  return () => {
    listening.abort();
    reset();
  };
}
