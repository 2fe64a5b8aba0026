/** A page at rest for so long is being read. Whoever still scrolls would be stopped by a correction. */
const restMs = 150;

interface Place {
  element: Element;
  top: number;
}

/** Pinned bars stay where they are, whatever moves behind them. */
function isPinned(element: Element, scroller: Element): boolean {
  for (let at: Element | null = element; at && at !== scroller; at = at.parentElement) {
    if (/sticky|fixed/.test(getComputedStyle(at).position)) return true;
  }
  return false;
}

/** The first few elements in sight; several, since the change may take one of them away. */
function placesInSight(scroller: HTMLElement): Place[] {
  const { left, width, top, bottom, height } = scroller.getBoundingClientRect();
  const found = new Map<Element, Place>();
  for (let y = top + 8; y < bottom && found.size < 3; y += 32) {
    const element = document.elementFromPoint(left + width / 2, y);
    if (!element || element === scroller || !scroller.contains(element)) continue;
    const box = element.getBoundingClientRect();
    // Between two rows the finger meets the whole list, which begins where it did.
    if (box.height < height && !isPinned(element, scroller)) {
      found.set(element, { element, top: box.top });
    }
  }
  return [...found.values()];
}

/**
 * Safari has no scroll anchoring: whatever comes, goes or grows above the line that is being read moves
 * all of it, and a tap hits something else. This puts the page back before anybody sees it move.
 */
export function keepPlace(scroller: HTMLElement): () => void {
  let places: Place[] = [];
  let rest: ReturnType<typeof setTimeout> | undefined;
  let frame = 0;
  let putTo = Number.NaN;

  function look(): void {
    // At the very top people want to see what is new, and a page that is being restored moves itself.
    const isFree = scroller.scrollTop < 1 || scroller.style.overflowAnchor === 'none';
    const next = isFree ? [] : placesInSight(scroller);
    // Under a dialog nothing is found, and the page shall still be there afterwards.
    if (isFree || next.length > 0) places = next;
  }
  function onScroll(): void {
    if (scroller.scrollTop === putTo) return;
    places = [];
    clearTimeout(rest);
    rest = setTimeout(() => {
      rest = undefined;
      look();
    }, restMs);
  }
  function putBack(): void {
    if (rest) return;
    const place = places.find(({ element }) => element.getClientRects().length > 0);
    if (place) {
      const moved = place.element.getBoundingClientRect().top - place.top;
      if (Math.abs(moved) < 1) return;
      scroller.scrollTop += moved;
      putTo = scroller.scrollTop;
    }
    look();
  }
  function onChange(): void {
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(putBack);
  }

  const resizes = new ResizeObserver(putBack);
  if (scroller.firstElementChild) resizes.observe(scroller.firstElementChild);
  // A list that gains a row and loses another keeps its height.
  const changes = new MutationObserver(onChange);
  changes.observe(scroller, { childList: true, subtree: true });
  scroller.addEventListener('scroll', onScroll, { passive: true });
  return () => {
    resizes.disconnect();
    changes.disconnect();
    scroller.removeEventListener('scroll', onScroll);
    cancelAnimationFrame(frame);
    clearTimeout(rest);
  };
}
