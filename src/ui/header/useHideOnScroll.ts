import { type RefObject, useEffect, useState } from 'react';
import { createFrameTask } from '#core/page/frameTask.ts';

/** Shorter pages than this never hide the header: it would come straight back. */
const minScrollRange = 96;

/** Follows one scroll element; `onChange` hears only real changes. */
function watchHideOnScroll(element: HTMLElement, onChange: (hidden: boolean) => void): () => void {
  let hidden = false;
  let last = 0;
  // A page can begin further down. To ask at once would lay it out before it is complete.
  const first = requestAnimationFrame(() => {
    last = element.scrollTop;
  });
  const set = (next: boolean) => {
    if (next === hidden) return;
    hidden = next;
    onChange(next);
  };
  const frame = createFrameTask(() => {
    const position = Math.max(0, element.scrollTop);
    const moved = position - last;
    last = position;
    if (position > 72 && moved > 8) set(true);
    else if (position <= 12 || moved < -14) set(false);
  });
  const onScroll = () => {
    cancelAnimationFrame(first);
    if (element.scrollHeight - element.clientHeight < minScrollRange) set(false);
    else frame.schedule();
  };
  element.addEventListener('scroll', onScroll, { passive: true });
  return () => {
    cancelAnimationFrame(first);
    element.removeEventListener('scroll', onScroll);
    frame.cancel();
  };
}

/** Whether scrolling hides the header now. A new page and an opening menu bring it back. */
export function useHideOnScroll(
  mainRef: RefObject<HTMLElement | null>,
  pathname: string,
  isMenuOpen: boolean,
): boolean {
  const [hidden, setHidden] = useState(false);
  useEffect(() => {
    const element = mainRef.current;
    if (!element || isMenuOpen) return;
    const stop = watchHideOnScroll(element, setHidden);
    return () => {
      stop();
      setHidden(false);
    };
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- every page starts with it shown
  }, [mainRef, pathname, isMenuOpen]);
  return hidden;
}
