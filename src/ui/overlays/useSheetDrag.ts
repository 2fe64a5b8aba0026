import { type PointerEvent, useRef } from 'react';

interface Drag {
  from: number;
  fromX: number;
  at: number;
  time: number;
  speed: number;
  /** False while it may still be a press of the handle. */
  moving: boolean;
}

interface SheetMoves {
  onDown(): void;
  /** Absent when the sheet cannot grow. */
  onUp?: () => void;
  /** In pixels, and in pixels per millisecond. */
  farEnough?: number;
  fastEnough?: number;
  /** The scrim fades away over this many pixels of the way down. */
  fadeOver?: number;
}

/** Follows the finger on a sheet's handle. The same moves are on buttons. */
export function useSheetDrag({
  onDown,
  onUp,
  farEnough = 90,
  fastEnough = 0.5,
  fadeOver,
}: SheetMoves) {
  const panel = useRef<HTMLDivElement>(null);
  const drag = useRef<Drag | null>(null);

  function place(offset: number, settle: boolean): void {
    const style = panel.current?.style;
    if (!style) return;
    style.transition = settle ? 'transform 310ms cubic-bezier(.25,.1,.25,1)' : 'none';
    style.transform = offset ? `translateY(${offset}px)` : '';
    const scrim = panel.current?.previousElementSibling;
    if (fadeOver && scrim instanceof HTMLElement) scrim.style.opacity = `${1 - offset / fadeOver}`;
  }

  function finish(): void {
    if (!drag.current) return;
    const { from, at, speed, moving } = drag.current;
    drag.current = null;
    if (!moving) return;
    const moved = at - from;
    const goesDown = moved > farEnough || (moved > 0 && speed > fastEnough);
    if (goesDown) onDown();
    else if (moved < -farEnough / 2 || (moved < 0 && speed < -fastEnough)) onUp?.();
    // A sheet that was asked to close may stay, because something in it is not saved.
    requestAnimationFrame(() => {
      if (!goesDown || panel.current?.dataset.state === 'open') place(0, true);
    });
  }

  const handle = {
    onPointerDown(event: PointerEvent<HTMLElement>) {
      const { clientX: fromX, clientY, timeStamp } = event;
      drag.current = {
        from: clientY,
        fromX,
        at: clientY,
        time: timeStamp,
        speed: 0,
        moving: false,
      };
    },
    onPointerMove(event: PointerEvent<HTMLElement>) {
      const { clientX, clientY, timeStamp, currentTarget, pointerId } = event;
      const now = drag.current;
      if (!now) return;
      if (
        !now.moving &&
        Math.abs(clientX - now.fromX) > Math.max(10, Math.abs(clientY - now.from))
      ) {
        drag.current = null;
        return;
      }
      if (!now.moving && Math.abs(clientY - now.from) < 5) return;
      if (!now.moving) currentTarget.setPointerCapture(pointerId);
      now.moving = true;
      now.speed = (clientY - now.at) / Math.max(1, timeStamp - now.time);
      now.at = clientY;
      now.time = timeStamp;
      const offset = clientY - now.from;
      place(offset > 0 ? offset : offset / (onUp ? 3 : 12), false);
    },
    onPointerUp: finish,
    onPointerCancel: finish,
  };
  return { panel, handle };
}
