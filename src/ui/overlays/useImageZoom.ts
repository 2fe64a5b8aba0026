import { type CSSProperties, type DOMAttributes, type TouchEvent, useRef, useState } from 'react';

interface Point {
  x: number;
  y: number;
}

interface Zoom extends Point {
  scale: number;
}

const whole: Zoom = { scale: 1, x: 0, y: 0 };

/** How far the first two fingers are apart. */
function spreadOf({ 0: one, 1: other }: TouchEvent['touches']): number {
  return Math.hypot(one!.clientX - other!.clientX, one!.clientY - other!.clientY);
}

export const within = (value: number, low: number, high: number) =>
  Math.max(low, Math.min(high, value));

/**
 * Two fingers, a double tap or the wheel enlarge an image, and one finger moves it. The props belong
 * to an element with `touch-none`, the style to the image. Another `subject` starts unzoomed.
 */
export function useImageZoom(subject: string, onSwipe?: (across: number, down: number) => void) {
  const [held, setHeld] = useState({ subject, zoom: whole });
  const touch = useRef<{ from: Point; last: Point } | null>(null);
  const tap = useRef<(Point & { time: number }) | null>(null);
  const pinch = useRef({ spread: 1, scale: 1 });
  if (held.subject !== subject) setHeld({ subject, zoom: whole });
  const { zoom } = held;
  const change = (next: (now: Zoom) => Zoom) =>
    setHeld((now) => (now.subject === subject ? { subject, zoom: next(now.zoom) } : now));

  function zoomTo(wanted: number): void {
    const scale = within(wanted, 1, 3);
    // Nobody can move an image that is not enlarged, so it must not stay where it was pushed.
    change((now) => (scale > 1 ? { ...now, scale } : whole));
  }

  const gestures: DOMAttributes<HTMLElement> = {
    onTouchStart({ touches, timeStamp }) {
      if (touches.length > 1) {
        // Whichever finger leaves first, it is no swipe.
        touch.current = null;
        tap.current = null;
        pinch.current = { spread: spreadOf(touches), scale: zoom.scale };
        return;
      }
      const { clientX: x, clientY: y } = touches[0]!;
      const before = tap.current;
      touch.current = { from: { x, y }, last: { x, y } };
      if (before && timeStamp - before.time < 300 && Math.hypot(x - before.x, y - before.y) < 20) {
        change((now) => (now.scale > 1 ? whole : { ...whole, scale: 2 }));
        tap.current = null;
      } else {
        tap.current = { x, y, time: timeStamp };
      }
    },
    onTouchMove({ touches }) {
      if (touches.length > 1) {
        zoomTo((pinch.current.scale * spreadOf(touches)) / pinch.current.spread);
        return;
      }
      if (!touch.current || zoom.scale <= 1) return;
      const { clientX: x, clientY: y } = touches[0]!;
      const { last } = touch.current;
      touch.current.last = { x, y };
      change((now) => ({
        ...now,
        x: within(now.x + x - last.x, -300, 300),
        y: within(now.y + y - last.y, -300, 300),
      }));
    },
    onTouchEnd({ changedTouches }) {
      const from = touch.current?.from;
      touch.current = null;
      if (!from) return;
      const x = changedTouches[0]!.clientX - from.x;
      const y = changedTouches[0]!.clientY - from.y;
      if (Math.hypot(x, y) > 20) tap.current = null;
      if (zoom.scale <= 1) onSwipe?.(x, y);
    },
    onTouchCancel() {
      touch.current = null;
    },
    onWheel: ({ deltaY }) => zoomTo(zoom.scale - 0.001 * deltaY),
  };
  const style: CSSProperties = {
    transform: `translate(${zoom.x}px, ${zoom.y}px) scale(${zoom.scale})`,
    transition: zoom.scale > 1 ? 'none' : 'transform 200ms ease',
  };
  return { gestures, style };
}
