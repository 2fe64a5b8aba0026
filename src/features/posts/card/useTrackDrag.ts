import { type MouseEvent, type PointerEvent, useRef } from 'react';

/** Farther than this from where it began, a press is no press any more. */
const slack = 8;

/**
 * Lets a mouse pull a strip that fingers scroll by themselves. A press that moved opens nothing.
 */
export function useTrackDrag(onRelease: (track: HTMLElement) => void) {
  const press = useRef({ x: 0, y: 0, left: 0, isMouse: false, moved: false, pulls: false });

  function end({ currentTarget: track }: PointerEvent<HTMLElement>): void {
    if (!press.current.pulls) return;
    press.current.pulls = false;
    track.style.scrollSnapType = '';
    onRelease(track);
  }

  return {
    onPointerDown(event: PointerEvent<HTMLElement>) {
      const { clientX: x, clientY: y, pointerType, button } = event;
      const left = event.currentTarget.scrollLeft;
      const isMouse = pointerType === 'mouse' && button === 0;
      press.current = { x, y, left, isMouse, moved: false, pulls: false };
    },
    onPointerMove(event: PointerEvent<HTMLElement>) {
      const { current } = press;
      const { currentTarget: track, clientX, clientY } = event;
      const x = clientX - current.x;
      const y = clientY - current.y;
      if (event.buttons === 0) return;
      if (Math.hypot(x, y) > slack) current.moved = true;
      if (!current.isMouse) return;
      if (!current.pulls && Math.abs(x) > slack && Math.abs(x) > Math.abs(y)) {
        current.pulls = true;
        track.style.scrollSnapType = 'none';
        track.setPointerCapture(event.pointerId);
      }
      if (current.pulls) track.scrollLeft = current.left - x;
    },
    onPointerUp: end,
    onPointerCancel(event: PointerEvent<HTMLElement>) {
      press.current.moved = true;
      end(event);
    },
    onClickCapture(event: MouseEvent) {
      // A press of the keyboard has no `detail`.
      if (event.detail === 0 || !press.current.moved) return;
      event.preventDefault();
      event.stopPropagation();
    },
  };
}
