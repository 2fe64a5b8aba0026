import { type RefObject, useEffect, useState } from 'react';
import { createFrameTask } from '#core/page/frameTask.ts';
import { afterPaint } from '#core/page/motion.ts';

/** Shorter pages than this never hide the header: it would come straight back. */
const minScrollRange = 96;

/** Follows one scroll element; `onChange` hears only real changes. */
function watchHideOnScroll(element: HTMLElement, onChange: (hidden: boolean) => void): () => void {
  let hidden = false;
  let last = 0;
  let isFollowed = false;
  // A page can begin further down. Asked before it is painted, it would be laid out once more.
  void afterPaint().then(() => {
    if (!isFollowed) last = element.scrollTop;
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
    isFollowed = true;
    if (element.scrollHeight - element.clientHeight < minScrollRange) set(false);
    else frame.schedule();
  };
  element.addEventListener('scroll', onScroll, { passive: true });
  return () => {
    isFollowed = true;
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
