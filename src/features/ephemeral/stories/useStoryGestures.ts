import { type PointerEvent, type SyntheticEvent, type TouchEvent, useEffect, useRef } from 'react';
import { isClosingSwipe, isInCloseZone } from './storyPlayback.records.ts';

interface GestureTargets {
  next(): void;
  previous(): void;
  close(): void;
  setHeld(isHeld: boolean): void;
}

const holdMs = 180;
const sideShare = 0.3;

/** False for what React hands on from a menu or sheet, which lie elsewhere in the document. */
const isInside = ({ currentTarget, target }: SyntheticEvent) =>
  currentTarget.contains(target as Node);

/** A tap at a side moves, a hold pauses, a swipe down from the top closes. */
export function useStoryGestures({ next, previous, close, setHeld }: GestureTargets) {
  const hold = useRef<ReturnType<typeof setTimeout>>(undefined);
  const press = useRef<'none' | 'short' | 'held'>('none');
  const pressedAt = useRef(0);
  const deafUntil = useRef(0);
  const swipeStart = useRef<{ x: number; y: number } | null>(null);
  useEffect(() => () => clearTimeout(hold.current), []);

  function release(): void {
    clearTimeout(hold.current);
    press.current = 'none';
    setHeld(false);
  }

  function onPointerDown({ clientY, button, timeStamp }: PointerEvent): void {
    release();
    if (button !== 0 || isInCloseZone(clientY, window.innerHeight)) return;
    press.current = 'short';
    pressedAt.current = timeStamp;
    hold.current = setTimeout(() => {
      press.current = 'held';
      setHeld(true);
    }, holdMs);
  }

  function onPointerUp({ clientX, currentTarget, timeStamp }: PointerEvent): void {
    const isPressed = press.current !== 'none';
    // Timed by the finger: a slow phone hears of a tap's end when the hold has already begun.
    const isHeld = timeStamp - pressedAt.current >= holdMs;
    release();
    // A finger that bounces as it lifts must not skip the story that it held.
    if (isPressed && isHeld) deafUntil.current = timeStamp + holdMs;
    if (!isPressed || isHeld || timeStamp < deafUntil.current) return;
    const { left, width } = currentTarget.getBoundingClientRect();
    const share = (clientX - left) / width;
    if (share < sideShare) previous();
    else if (share > 1 - sideShare) next();
  }

  function onTouchStart(event: TouchEvent): void {
    const { clientX: x, clientY: y } = event.touches[0]!;
    const isArmed = isInside(event) && press.current !== 'held';
    swipeStart.current = isArmed && isInCloseZone(y, window.innerHeight) ? { x, y } : null;
  }

  function onTouchMove({ touches }: TouchEvent): void {
    const start = swipeStart.current;
    const { clientX, clientY } = touches[0]!;
    if (!start || !isClosingSwipe(clientX - start.x, clientY - start.y)) return;
    swipeStart.current = null;
    close();
  }

  const onLost = () => press.current !== 'none' && release();
  return {
    media: { onPointerDown, onPointerUp, onPointerCancel: onLost, onPointerLeave: onLost },
    frame: {
      onTouchStart,
      onTouchMove,
      onContextMenu: (event: SyntheticEvent) => isInside(event) && event.preventDefault(),
    },
  };
}
