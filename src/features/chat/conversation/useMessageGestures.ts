import {
  type DOMAttributes,
  type SyntheticEvent,
  type TouchEvent,
  useEffect,
  useRef,
  useState,
} from 'react';
import { useStable } from '#core/hooks/useStable.ts';
import { vibrate } from '#ui/haptics.ts';
import { createLongPressDetector } from './longPress.controller.ts';

/** React also hands a message the events of what it opened over the page, such as its picture. */
const isInside = ({ currentTarget, target }: SyntheticEvent) =>
  currentTarget.contains(target as Node);

/** The click that ends a long press goes to what lies there by then: a command of the menu. */
function holdBackClick(isOfPress: () => boolean): void {
  const listening = new AbortController();
  function settle(event: MouseEvent): void {
    listening.abort();
    if (event.type !== 'click' || event.detail === 0 || !isOfPress()) return;
    event.preventDefault();
    event.stopPropagation();
  }
  const options = { capture: true, signal: listening.signal };
  document.addEventListener('click', settle, options);
  // Most phones send no such click: the next press is a new one.
  document.addEventListener('pointerdown', settle, options);
}

/** The props of an element whose menu opens by a long press, the menu key or Shift+F10. */
export function useMessageActionTarget(
  onMenu: (() => void) | undefined,
): DOMAttributes<HTMLElement> & { tabIndex?: number } {
  const { open } = useStable({ open: () => onMenu?.() });
  const [press] = useState(() => {
    const detector = createLongPressDetector(() => {
      holdBackClick(detector.consumeClick);
      open();
    });
    return detector;
  });
  useEffect(() => press.stop, [press]);
  if (!onMenu) return {};
  return {
    tabIndex: 0,
    onPointerDown: (event) => isInside(event) && press.down(event),
    onPointerMove: press.move,
    onPointerUp: press.stop,
    onPointerLeave: press.stop,
    onPointerCancel: press.stop,
    onContextMenu: (event) => isInside(event) && event.preventDefault(),
    onKeyDown(event) {
      const isMenuKey = event.key === 'ContextMenu' || (event.key === 'F10' && event.shiftKey);
      if (!isMenuKey || !isInside(event)) return;
      event.preventDefault();
      open();
    },
  };
}

const replyDistance = 55;

/** The props of a bubble that a finger pushes to the right to answer it. Needs `touch-pan-y`. */
export function useSwipeToReply(onReply: () => void): DOMAttributes<HTMLElement> {
  const touch = useRef<{ x: number; y: number; isSideways?: boolean; slide: number } | null>(null);

  function slideBack({ currentTarget }: TouchEvent<HTMLElement>): void {
    touch.current = null;
    Object.assign(currentTarget.style, { transition: '', translate: '' });
  }

  return {
    onTouchStart(event) {
      const { clientX: x, clientY: y } = event.touches[0]!;
      const isSeeking = event.target instanceof HTMLAudioElement;
      touch.current = isInside(event) && !isSeeking ? { x, y, slide: 0 } : null;
    },
    onTouchMove({ touches, currentTarget }) {
      const swipe = touch.current;
      if (!swipe) return;
      const [dx, dy] = [touches[0]!.clientX - swipe.x, touches[0]!.clientY - swipe.y];
      const [across, down] = [Math.abs(dx), Math.abs(dy)];
      if (Math.max(across, down) >= 6) swipe.isSideways ??= across > down;
      if (!swipe.isSideways) return;
      swipe.slide = Math.max(0, Math.min(dx, replyDistance + 10));
      Object.assign(currentTarget.style, { transition: 'none', translate: `${swipe.slide}px` });
    },
    onTouchEnd(event) {
      if ((touch.current?.slide ?? 0) >= replyDistance) {
        vibrate('reply');
        onReply();
      }
      slideBack(event);
    },
    onTouchCancel: slideBack,
  };
}
