import { type TouchEvent, useEffect, useRef, useState } from 'react';
import { vibrate } from '#ui/haptics.ts';
import { isFlipSwipe, type TouchPoint } from './capture.records.ts';

const coverMs = 520;
const swipeLockMs = 700;

/** Timed by the finger: beside a running camera a slow phone handles the event much later. */
function pointOf({ changedTouches, timeStamp }: TouchEvent): TouchPoint | null {
  const finger = changedTouches[0];
  return finger ? { x: finger.clientX, y: finger.clientY, time: timeStamp } : null;
}

/** Turns the camera round, by a button or by a swipe up or down; never in the middle of a recording. */
export function useCameraFlip(onFlip: () => void, isRecording: boolean) {
  const [isFlipping, setFlipping] = useState(false);
  const cover = useRef<ReturnType<typeof setTimeout>>(undefined);
  const touched = useRef<TouchPoint | null>(null);
  const lockedUntil = useRef(0);
  useEffect(() => () => clearTimeout(cover.current), []);

  function flip(): void {
    if (isRecording) return;
    setFlipping(true);
    clearTimeout(cover.current);
    cover.current = setTimeout(() => setFlipping(false), coverMs);
    vibrate('flip');
    onFlip();
  }

  const swipe = {
    onTouchStart(event: TouchEvent) {
      touched.current = isRecording ? null : pointOf(event);
    },
    onTouchEnd(event: TouchEvent) {
      const [from, to] = [touched.current, pointOf(event)];
      touched.current = null;
      if (!from || !to || to.time < lockedUntil.current || !isFlipSwipe(from, to)) return;
      lockedUntil.current = to.time + swipeLockMs;
      flip();
    },
  };
  return { isFlipping, flip, swipe };
}
