import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { prefersReducedMotion } from '#core/page/motion.ts';
import type { ChatMessage } from '../sync/chat.records.ts';

const smoothly = (): ScrollBehavior => (prefersReducedMotion() ? 'instant' : 'smooth');
const gapBelow = (area: Element) => area.scrollHeight - area.scrollTop - area.clientHeight;
const nearBottom = 150;

const findMessage = (area: Element | null, id: string | null | undefined) =>
  id ? area?.querySelector<HTMLElement>(`[data-message-id="${CSS.escape(id)}"]`) : null;

/**
 * Where the messages in sight stand in the list, from above. Asked at every scroll, it looks at few of
 * them: measuring hundreds would take a phone longer than a frame.
 */
function placesInSight(area: HTMLElement): Map<string, number> {
  const messages = area.querySelectorAll<HTMLElement>('[data-message-id]');
  let [first, end] = [0, messages.length];
  while (first < end) {
    const middle = Math.floor((first + end) / 2);
    const { offsetTop, offsetHeight } = messages[middle]!;
    if (offsetTop + offsetHeight > area.scrollTop) end = middle;
    else first = middle + 1;
  }
  const bottom = area.scrollTop + area.clientHeight;
  const places = new Map<string, number>();
  for (let at = first; at < messages.length; at += 1) {
    const { offsetTop, dataset } = messages[at]!;
    if (offsetTop >= bottom) break;
    places.set(dataset.messageId!, offsetTop);
  }
  return places;
}

/** Undoes what came, went or grew above the line that is being read. Safari has no such anchoring. */
function keepPlace(area: HTMLElement, places: ReadonlyMap<string, number>): Map<string, number> {
  for (const [id, top] of places) {
    const message = findMessage(area, id);
    if (!message) continue;
    if (message.offsetTop !== top) area.scrollTop += message.offsetTop - top;
    break;
  }
  return placesInSight(area);
}

/** Says where that is: the jump's own event may come together with that of a scroll up, and hide it. */
function jumpToEnd(area: HTMLElement): number {
  area.scrollTop = area.scrollHeight;
  return area.scrollTop;
}

/** Follows new messages for whoever is at the end, and keeps the place of whoever reads above it. */
export function useMessageScroll(messages: readonly ChatMessage[]) {
  const area = useRef<HTMLDivElement>(null);
  const [isAway, setAway] = useState(false);
  const [unseen, setUnseen] = useState(0);
  /** As of the last scroll, before anything was added. */
  const gap = useRef(0);
  const places = useRef(new Map<string, number>());
  const last = useRef<string | null>(null);
  /** A hidden page gives up its messages. Whoever read above the end comes back to the same line. */
  const isEmpty = useRef(true);
  const scrolledTo = useRef(0);

  function scrollToEnd(behavior = smoothly()): void {
    area.current?.scrollTo({ top: area.current.scrollHeight, behavior });
  }

  /** Moves the list alone: `scrollIntoView` would move the page around it too. */
  function showMessage(id: string | null | undefined): HTMLElement | null {
    const [box, message] = [area.current, findMessage(area.current, id)];
    if (!box || !message) return null;
    const top = message.offsetTop - (box.clientHeight - message.offsetHeight) / 2;
    const isNear = Math.abs(top - box.scrollTop) < box.clientHeight;
    box.scrollTo({ top, behavior: isNear ? smoothly() : 'instant' });
    // A jump is reported a frame later. Until then a list that grows would go back to its end.
    if (!isNear) onScroll();
    return message;
  }

  useLayoutEffect(() => {
    const [box, newest, before] = [area.current!, messages.at(-1), last.current];
    const isBack = isEmpty.current;
    isEmpty.current = !newest;
    if (!newest) return;
    last.current = newest.id;
    // A busy page reports a scroll only after the list has grown: whoever left the end would go back to it.
    const hasJustLeft =
      !isBack && gap.current < 2 && box.scrollTop < scrolledTo.current && gapBelow(box) >= 2;
    if (!before || (gap.current < 2 && !hasJustLeft)) {
      gap.current = 0;
      scrolledTo.current = jumpToEnd(box);
      return;
    }
    if (isBack) box.scrollTop = scrolledTo.current;
    places.current = keepPlace(box, places.current);
    if (hasJustLeft) {
      gap.current = gapBelow(box);
      scrolledTo.current = box.scrollTop;
    }
    const known = messages.findIndex(({ id }) => id === before);
    const added = known < 0 ? 0 : messages.length - 1 - known;
    if (added === 0) return;
    if (gap.current < nearBottom || newest.is_mine) {
      box.scrollTo({ top: box.scrollHeight, behavior: smoothly() });
    } else setUnseen((count) => count + added);
  }, [messages]);

  // The keyboard, a growing composer or a late card must not push the last message out of sight.
  useEffect(() => {
    const box = area.current!;
    const observer = new ResizeObserver(() => {
      if (isEmpty.current) return;
      if (gap.current < 2) scrolledTo.current = jumpToEnd(box);
      else places.current = keepPlace(box, places.current);
    });
    observer.observe(box);
    observer.observe(box.firstElementChild!);
    return () => observer.disconnect();
  }, []);

  function onScroll(): void {
    if (isEmpty.current) return;
    const box = area.current!;
    // A scroll to the end is reported a frame later, when the list may have grown again.
    const isStillAtEnd = gap.current < 2 && box.scrollTop >= scrolledTo.current;
    scrolledTo.current = box.scrollTop;
    gap.current = isStillAtEnd ? 0 : gapBelow(box);
    places.current = placesInSight(box);
    setAway(gap.current >= nearBottom);
    if (gap.current < nearBottom) setUnseen(0);
  }

  return { area, isAway, unseen, onScroll, scrollToEnd, showMessage };
}
